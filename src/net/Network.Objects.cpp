// The server's objects: who sees them, and what of them leaves at the end of a tick.
#include <algorithm>
#include <cstring>

#include "NetworkProtocol.h"
#include "base/Fetch.h"
#include "engine/Scene.h"
#include "net/Network.h"

namespace {

// The predicate refers to the connection and must not outlive it.
auto IsBy(const Connection& connection) {
  return [&connection](const Observer& observer) { return observer.connection == &connection; };
}

// The order of seats means nothing, so the last one fills the gap and nothing is shifted. The seat
// must be in the list; Show, Hide and SetPace see to that by changing it together with the
// object's observers.
void Remove(std::vector<uint32_t>& seats, uint32_t seat) {
  const auto found = std::find(seats.begin(), seats.end(), seat);
  *found = seats.back();
  seats.pop_back();
}

}  // namespace

// ---- Objects come and go

void Network::Spawn(Object& object, Connection* owner) {
  auto* identity = object.Get<NetworkIdentity>();
  if (!identity) throw std::logic_error(object.name() + " has no NetworkIdentity");
  // A second spawn, an inactive object or a process that is no server is passed over without an
  // error; only a missing identity throws.
  if (!isServer_ || identity->IsSpawned() || !object.IsActive()) return;
  // Counted up before use, since zero stands for an object that is not spawned, and ReadSpawn
  // refuses it.
  identity->netId_ = ++lastNetId_;
  spawned_.emplace(identity->netId_, identity);
  GiveSeat(*identity);
  identity->owner_ = owner;
  identity->SetOnServer(true);
  identity->visibleHere_ = false;
  // The host's own client gets no spawn message, so what ReadSpawn would set is set here.
  if (owner && owner->IsHost()) {
    identity->ownedHere_ = true;
    if (owner->player() == identity) localPlayer_ = identity;
  }
  // Whoever sees the object from here on gets its whole state with the spawn, so what was set
  // before is no longer news.
  for (NetworkComponent* component : identity->components_) component->ForgetChanges();
  identity->changedComponents_.clear();
  identity->ForgetSmoothed();
  identity->ReportStrays();
  for (NetworkComponent* component : identity->components_) {
    if (!isClient_ && component->IsOwnersHand()) component->SetEnabled(false);
    call_detail::Guard(component->TypeName(), "OnServerStart", [component] { component->OnServerStart(); });
    // A start may have unspawned the object, and then it must get neither observers nor further
    // starts.
    if (!identity->IsSpawned()) return;
  }
  // After the starts, so that the spawn messages carry what these have set. The host's client
  // start comes last, when it is settled whether the object is visible here.
  RebuildObservers(*identity);
  if (isClient_) StartOnClient(*identity);
}

// A seat is an index into seats_ and objectOfSeat_, which therefore grow together. Seats are used
// again, unlike the numbers of objects, so the lists stay as short as the most objects there were
// at one time.
void Network::GiveSeat(NetworkIdentity& object) {
  if (freeSeats_.empty()) {
    freeSeats_.push_back(static_cast<uint32_t>(seats_.size()));
    seats_.emplace_back();
    objectOfSeat_.push_back(nullptr);
  }
  object.seat_ = freeSeats_.back();
  freeSeats_.pop_back();
  // Zero is older than any tick, so CopySmoothed does not send what the seat's last object left
  // there.
  seats_[object.seat_].changedAt = 0;
  objectOfSeat_[object.seat_] = &object;
}

void Network::SpawnPlayer(Connection& connection, Object& object) {
  auto* identity = object.Get<NetworkIdentity>();
  // Before Spawn, because Show compares the object with the connection's player to tell the client
  // that it is his.
  connection.player_ = identity;
  if (!identity || !identity->IsSpawned()) return Spawn(object, &connection);
  // A player comes back to an object that has stayed: the client gets it anew, as its own.
  SetObserved(*identity, connection, false);
  identity->owner_ = &connection;
  // The connection was hidden from the object above, so it counts as newly arrived here and is
  // sent a spawn with the new ownership. Had it stayed among the observers, nothing would go out.
  RebuildObservers(*identity);
}

void Network::RemoveOwner(NetworkIdentity& object) {
  if (Connection* owner = object.owner(); owner && owner->player() == &object) owner->player_ = nullptr;
  object.owner_ = nullptr;
}

void Network::Unspawn(NetworkIdentity& object) {
  if (object.onServer_) {
    // While the components stop, the object still has its number, its seat and its observers.
    for (NetworkComponent* component : object.components_)
      call_detail::Guard(component->TypeName(), "OnServerStop", [component] { component->OnServerStop(); });
    while (!object.observers_.empty()) Hide(object, *object.observers_.back().connection, true);
    // The seat is free only after the last Hide, which takes it out of the connections' lists by
    // its number. Left in one, it would show that connection the seat's next object.
    objectOfSeat_[object.seat_] = nullptr;
    freeSeats_.push_back(object.seat_);
  }
  spawned_.erase(object.netId_);
  object.netId_ = 0;
  object.SetOnServer(false);
  object.onClient_ = object.ownedHere_ = false;
}

void Network::StopObjects() {
  while (!spawned_.empty() && isServer_) Unspawn(*spawned_.begin()->second);
}

// ---- Who sees what

void InterestManagement::FillSeen(Connection& connection, std::vector<NetworkIdentity*>& objects) {
  // Asks about every spawned object, and adds to the list without clearing it.
  for (const auto& [netId, object] : Network::Current().spawned()) {
    if (MaySee(*object, connection)) objects.push_back(object);
  }
}

// Works out who should see the object and turns the difference from before into Show, Hide and
// SetPace. An owner sees his object whatever the interest management says, but like everybody else
// only while he is in the scene and not closing.
void Network::RebuildObservers(NetworkIdentity& object) {
  if (!object.onServer_) return;
  std::vector<Observer> seeing;
  if (interest_) {
    interest_->FillObservers(object, seeing);
  } else {
    for (const auto& connection : connections_) seeing.push_back({connection.get()});
  }
  Connection* owner = object.owner();
  if (owner && std::none_of(seeing.begin(), seeing.end(), IsBy(*owner))) seeing.push_back({owner});
  std::erase_if(seeing, [](const Observer& observer) {
    return !observer.connection->IsInScene() || observer.connection->closing_;
  });
  // The walk below needs both lists ordered by connection; Show keeps observers_ in that order.
  if (!std::ranges::is_sorted(seeing, {}, &Observer::connection))
    std::ranges::sort(seeing, {}, &Observer::connection);
  if (seeing == object.observers_) return;
  // One walk through both lists. With A, B and D before and B, C and D now, A is gone, C has
  // arrived, and B and D only get their pace. The differences are gathered first, since Hide and
  // Show change the list that is being walked.
  std::vector<Observer> gone, arrived;
  auto before = object.observers_.begin();
  for (const Observer& observer : seeing) {
    while (before != object.observers_.end() && before->connection < observer.connection)
      gone.push_back(*before++);
    if (before == object.observers_.end() || before->connection != observer.connection)
      arrived.push_back(observer);
    else
      SetPace(object, *before++, observer.pace);
  }
  // Whoever is left behind the last that sees it is gone as well.
  gone.insert(gone.end(), before, object.observers_.end());
  for (const Observer& observer : gone) Hide(object, *observer.connection, true);
  for (const Observer& observer : arrived) Show(object, *observer.connection, observer.pace);
}

void Network::RebuildObserved(Connection& connection, NetworkIdentity& object) {
  SetObserved(object, connection,
              object.owner() == &connection || !interest_ || interest_->MaySee(object, connection));
}

void Network::SetObserved(NetworkIdentity& object, Connection& connection, bool sees) {
  // Without this question Show would enter a connection twice.
  if (!object.onServer_ || object.IsObservedBy(connection) == sees) return;
  if (sees)
    Show(object, connection);
  else
    Hide(object, connection, true);
}

void Network::SetPace(const NetworkIdentity& object, Observer& observer, Pace pace) {
  if (observer.pace == pace) return;
  Connection& connection = *observer.connection;
  Remove(connection.observed_[static_cast<size_t>(observer.pace)], object.seat_);
  connection.observed_[static_cast<size_t>(pace)].push_back(object.seat_);
  observer.pace = pace;
  // What the old pace still held back.
  const Seat& seat = seats_[object.seat_];
  // A change younger than the longest pace may not have reached this observer yet. Whether it has
  // is not asked, so the same message may come to him twice.
  if (seat.changedAt + kMostTicksBetween > tick_ && !connection.IsHost())
    connection.out_.insert(connection.out_.end(), seat.message.begin(), seat.message.begin() + seat.size);
}

void Network::Show(NetworkIdentity& object, Connection& connection, Pace pace) {
  if (!connection.inScene_ || connection.closing_) return;
  // Goes to its place by connection, in the order on which RebuildObservers relies.
  object.observers_.insert(
      std::ranges::lower_bound(object.observers_, &connection, {}, &Observer::connection),
      {&connection, pace});
  connection.observed_[static_cast<size_t>(pace)].push_back(object.seat_);
  // The host shares the object itself with the server, so there is nothing to send him.
  if (connection.IsHost()) {
    object.visibleHere_ = true;
    object.visibleHereChanged.Raise(true);
    return;
  }
  Bytes body;
  WireWriter writer(body);
  const bool own = object.owner() == &connection;
  WriteValue(writer, object.netId_);
  WriteValue(writer, static_cast<uint8_t>(own ? (connection.player() == &object ? 2 : 1) : 0));
  const bool isInScene = !object.nameInScene_.empty();
  WriteValue(writer, isInScene);
  WriteValue(writer, isInScene ? object.nameInScene_ : object.object().name());
  WriteValue(writer, object.object().position());
  // The message is appended only after the state is written, so if that throws, no half of a spawn
  // leaves.
  call_detail::Guard(object.object().name(), "Showing it", [&] {
    object.WriteSpawn(writer, own);
    protocol::Append(connection.out_, protocol::ToClient::Spawn, body);
  });
}

void Network::Hide(NetworkIdentity& object, Connection& connection, bool tell) {
  const auto observer = std::find_if(object.observers_.begin(), object.observers_.end(), IsBy(connection));
  if (observer == object.observers_.end()) return;
  // Before the erase, after which the observer and its pace can no longer be read.
  Remove(connection.observed_[static_cast<size_t>(observer->pace)], object.seat_);
  object.observers_.erase(observer);
  if (connection.IsHost()) {
    object.visibleHere_ = false;
    object.visibleHereChanged.Raise(false);
  } else if (tell && !connection.closing_) {
    Bytes body;
    WireWriter(body).Unsigned(object.netId_);
    protocol::Append(connection.out_, protocol::ToClient::Remove, body);
  }
}

// ---- The end of a tick

void Network::EncodeChanges() {
  // Counted up first, so that the changes of this round carry the tick by which CopySmoothed
  // judges them.
  ++tick_;
  // The list is taken away whole. What gets marked during the round goes into a new one, for the
  // next tick.
  const auto changed = std::exchange(changedSeats_, {});
  constexpr size_t kAhead = 4;
  for (size_t i = 0; i < changed.size(); ++i) {
    if (i + kAhead < changed.size()) FetchAhead(objectOfSeat_[changed[i + kAhead]], sizeof(NetworkIdentity));
    NetworkIdentity* object = objectOfSeat_[changed[i]];
    // The seat may have lost its object since it was marked, or its changes may have been dealt
    // with already.
    if (!object || object->changedComponents_.empty()) continue;
    // What they change on their siblings comes behind them.
    for (size_t each = 0; each < object->changedComponents_.size(); ++each) {
      // Found by its index, since the list may grow during the loop and move in memory.
      NetworkComponent& component = *object->changedComponents_[each];
      call_detail::Guard(component.TypeName(), "OnServerChange", [&] { component.OnServerChange(); });
    }
    call_detail::Guard(object->object().name(), "Sending its changes", [&] { EncodeChange(*object); });
    // Only after encoding, which reads the news from the components.
    for (NetworkComponent* component : object->changedComponents_) component->ForgetChanges();
    object->changedComponents_.clear();
  }
  // On a host no message comes to run the hooks, so they run here, after the changes of all
  // objects are encoded.
  if (!isClient_) return;
  for (const uint32_t seat : changed) {
    NetworkIdentity* object = objectOfSeat_[seat];
    if (object && object->onClient_) object->RunHooks();
  }
}

// What cannot wait goes to all observers at once. Smoothed fields lie on the object's seat until each
// observer's turn comes: a receiver judges by them where the ship is now, so they come at an even age.
void Network::EncodeChange(NetworkIdentity& object) {
  // News is public or for the owner alone, by its component. One urgent component makes all
  // smoothed fields leave at once together with the news.
  bool isPublic = false, isPrivate = false, takesSmoothed = false;
  for (const NetworkComponent* component : object.changedComponents_) {
    if (component->News() != 0) (component->IsForOwnerOnly() ? isPrivate : isPublic) = true;
    takesSmoothed |= component->urgent_ != 0;
  }
  const auto encode = [&](bool withNews, bool withSmoothed, bool forOwner, Bytes& message) {
    body_.clear();
    message.clear();
    WireWriter writer(body_);
    writer.Unsigned(object.netId_);
    if (withNews) object.WriteNews(writer, forOwner);
    if (withSmoothed) object.WriteSmoothed(writer, tick_);
    protocol::Append(message, protocol::ToClient::Change, body_);
  };
  Seat& seat = seats_[object.seat_];
  // Smoothed fields that are not urgent are encoded alone and laid on the seat, to be fetched by
  // CopySmoothed. If they do not fit there, they leave at once like news.
  if (!takesSmoothed && object.HasSmoothedChange()) {
    encode(false, true, false, message_);
    takesSmoothed = message_.size() > seat.message.size();
    isPublic |= takesSmoothed;
    if (!takesSmoothed) {
      std::copy(message_.begin(), message_.end(), seat.message.begin());
      seat.size = static_cast<uint32_t>(message_.size());
      seat.changedAt = tick_;
    }
  }
  // Smoothed fields on the seat are no reason to send anything here.
  if (!isPublic && !isPrivate) return;
  if (isPublic) encode(true, takesSmoothed, false, message_);
  // The owner gets this in place of the public message, not in addition to it.
  if (isPrivate && object.owner()) encode(true, takesSmoothed, true, ownersMessage_);
  for (const Observer& observer : object.observers_) {
    Connection& connection = *observer.connection;
    const bool isOwners = isPrivate && object.owner() == &connection;
    // With private news alone, the observers other than the owner get nothing.
    if (!(isPublic || isOwners) || connection.IsHost() || connection.closing_) continue;
    const Bytes& message = isOwners ? ownersMessage_ : message_;
    connection.out_.insert(connection.out_.end(), message.begin(), message.end());
  }
  if (!takesSmoothed) return;
  // What lies on the seat is older than what has just left, and must not come behind it.
  seat.changedAt = 0;
  object.ForgetSmoothed();
}

// Where a port is crowded, half of its captains at a time.
std::vector<Connection*> Network::WhoIsToldNow() const {
  std::vector<Connection*> told;
  told.reserve(connections_.size());
  for (size_t i = 0; i < connections_.size(); ++i) {
    constexpr size_t kAhead = 8;
    if (i + kAhead < connections_.size()) FetchAhead(connections_[i + kAhead].get());
    Connection& connection = *connections_[i];
    // In tick 10 it is the turn of connections 2 and 4, in tick 11 that of 3 and 5. Whose frames
    // are not gathered is told every tick.
    const bool isEvenTurn = (tick_ + static_cast<uint32_t>(connection.number())) % 2 == 0;
    if (!connection.IsHost() && !connection.closing_ &&
        (isEvenTurn || !serverTransport_->GathersFrames(connection.number())))
      told.push_back(&connection);
  }
  return told;
}

void Network::SendToClients() {
  constexpr size_t kUsual = 2 << 10;
  Bytes frame;  // one for all: it stays in the processor's cache
  const std::vector<Connection*> told = WhoIsToldNow();
  for (size_t i = 0; i < told.size(); ++i) {
    // Fetched in two steps: six places ahead the connection's lists, three ahead what they point
    // to, which cannot be found before the lists are there.
    constexpr size_t kAhead = 3;
    if (i + 2 * kAhead < told.size())
      FetchAhead(&told[i + 2 * kAhead]->out_, sizeof(Connection::out_) + sizeof(Connection::observed_));
    if (i + kAhead < told.size()) {
      const Connection& next = *told[i + kAhead];
      FetchAhead(next.out_.data());
      for (const auto& seats : DueSeats(next)) FetchAhead(seats.data(), seats.size() * sizeof(uint32_t));
    }
    Connection& connection = *told[i];
    const Bytes& calls = connection.out_;
    // Counts every seat observed at its full size, due or not, because CopySmoothed writes whole
    // messages even where it keeps nothing of them.
    size_t room = calls.size();
    for (const auto& seats : connection.observed_) room += seats.size() * sizeof(Seat::message);
    if (frame.size() < room) frame.resize(room);
    // The calls go first: a spawn among them must arrive before smoothed changes of the same
    // object, which ReadChange passes over while it does not know the object.
    std::copy(calls.begin(), calls.end(), frame.begin());
    const size_t size = calls.size() + CopySmoothed(connection, frame.data() + calls.size());
    Empty(connection.out_, kUsual);
    // Set after CopySmoothed has read the old value, and also when there was nothing to send, for
    // then nothing was missed either.
    connection.toldAt_ = tick_;
    if (size == 0) continue;
    traffic.bytesOut += size;
    serverTransport_->Send(connection.number(), {frame.data(), size});
  }
  if (serverTransport_) serverTransport_->Flush();
}

// The paces of a connection fall on the same ticks, so that it gets few datagrams.
std::span<const std::vector<uint32_t>> Network::DueSeats(const Connection& connection) const {
  // The connection's number shifts its turn, so that not all get their slow paces in the same
  // tick. Counting stops at the first pace that is not due, so a slower one comes only along with
  // all quicker ones. Were they 1, 2 and 4 ticks, turn 6 would bring the first two and turn 8 all
  // three.
  const uint32_t turn = tick_ + static_cast<uint32_t>(connection.number());
  size_t paces = 0;
  while (paces < kPaces && turn % TicksBetween(static_cast<Pace>(paces)) == 0) ++paces;
  return std::span(connection.observed_).first(paces);
}

// Which ships have moved is chance to the processor, and a wrong guess costs it more than a copy. So there is
// no question: everything is copied, and what has not changed is overwritten by the next.
size_t Network::CopySmoothed(const Connection& connection, uint8_t* to) const {
  const uint8_t* const start = to;
  const auto due = DueSeats(connection);
  for (size_t pace = 0; pace < due.size(); ++pace) {
    const uint32_t ticks = TicksBetween(static_cast<Pace>(pace));
    // In tick 12, a pace of 4 ticks asks for what changed after tick 8, even if the connection was
    // told in 11. A pace of 2 would ask from 10, but if the connection was last told in 9, it asks
    // from there.
    const uint32_t since = std::min(tick_ - ticks, connection.toldAt_);  // it may have left a tick out
    for (const uint32_t number : due[pace]) {
      const Seat& seat = seats_[number];
      std::memcpy(to, seat.message.data(), sizeof seat.message);
      // Without a change the place does not move on, and the next message covers this one. A seat
      // with zero never counts as changed.
      to += seat.changedAt > since ? seat.size : 0;
    }
  }
  return static_cast<size_t>(to - start);
}
