// fuzz_frames <corpus folder> <seconds> [seed]: throws damaged frames at a running server and at a client.
// Nothing may crash, and a well-behaved player must not notice. Frames of real sessions, recorded with
// "record" in place of the seconds, are the corpus.
#include <chrono>
#include <iostream>

#include "base/Numbers.h"
#include "net/Boat.h"
#include "support/World.h"

namespace {

// Hands on what passes, and keeps a copy.
class Recorder : public ClientTransport {
 public:
  Recorder(std::unique_ptr<ClientTransport> line, Path folder)
      : line_(std::move(line)), folder_(std::move(folder)) {}
  void Poll(std::vector<TransportEvent>& events) override {
    // The line fills events first, and then all that the list holds is kept. What arrives here is
    // what a client receives, hence the name "client".
    line_->Poll(events);
    for (const TransportEvent& event : events) Keep("client", event.data);
  }
  void Send(Bytes frame) override {
    // The copy is made before the frame is moved on, as nothing can be read from it afterwards.
    Keep("server", frame);
    line_->Send(std::move(frame));
  }
  void Disconnect() override { line_->Disconnect(); }

 private:
  void Keep(const char* receiver, const Bytes& frame) {
    // An empty frame is skipped before the counter moves, so it uses up no number. Both directions
    // share the limit of 60, and so no two files get the same number.
    if (frame.empty() || ++count_ > 60) return;
    WriteFile(folder_ / (std::string(receiver) + "-" + std::to_string(count_)),
              {reinterpret_cast<const char*>(frame.data()), frame.size()});
  }
  std::unique_ptr<ClientTransport> line_;
  Path folder_;
  int count_ = 0;
};

void Play(Program& client) {
  In(client, [] {
    NetworkIdentity* player = Network::Current().localPlayer();
    // In the first rounds the player may not have joined yet; such a round does nothing.
    if (!player) return;
    auto* boat = player->object().Get<Boat>();
    boat->ToServer<&Boat::CmdSail>(Vec2{3, 4}, 2.0f);
    // One shot for each call. main() counts on that when it expects the witness to have fired
    // exactly once.
    boat->ToServer<&Boat::CmdFire>();
  });
}

void Record(const Path& folder) {
  World world(PrepareBoats);
  Program& client = world.AddProgram("client");
  In(client,
     [&] { Network::Current().StartClient(std::make_unique<Recorder>(world.network.Connect(), folder)); });
  world.AddClient("other");
  for (int i = 0; i < 5; ++i) {
    world.Run(300ms);
    Play(client);
  }
}

// The frame is taken by value, so the corpus stays whole and each damaged frame starts from a
// recorded one.
Bytes Damage(Bytes frame, const std::vector<Bytes>& corpus, Random& random) {
  // Whole must leave out its upper bound here: with 10 bytes the places are 0 to 9, and 10 would
  // lie past the end.
  const auto place = [&] { return static_cast<size_t>(random.Whole(0, static_cast<int32_t>(frame.size()))); };
  // One to four changes. The loop ends early once the frame is empty, because place() then has no
  // byte to point at.
  for (int changes = random.Whole(1, 5); changes > 0 && !frame.empty(); --changes) {
    switch (random.Whole(0, 6)) {
      case 0:
        frame[place()] = static_cast<uint8_t>(random.Whole(0, 256));
        break;
      case 1:
        // Turns over a single bit: with 3 drawn the mask is 8, and 0x05 becomes 0x0D.
        frame[place()] ^= static_cast<uint8_t>(1 << random.Whole(0, 8));
        break;
      case 2:
        frame.erase(frame.begin() + static_cast<ptrdiff_t>(place()));
        break;
      case 3:
        frame.insert(frame.begin() + static_cast<ptrdiff_t>(place()), random.Chance(0.5f) ? 0xFF : 0x00);
        break;
      case 4:
        // Keeps between none and all but one of the bytes. Cut to nothing, the frame is sent
        // empty.
        frame.resize(place());
        break;
      case 5: {
        const Bytes& other =
            corpus[static_cast<size_t>(random.Whole(0, static_cast<int32_t>(corpus.size())))];
        frame.insert(frame.end(), other.begin(), other.end());
      }
    }
  }
  return frame;
}

}  // namespace

int main(int count, char** words) {
  // 2 means wrong use or no corpus, 1 that the witness did not join or was disturbed, 0 that all
  // went well.
  if (count < 3) return 2;
  const Path folder = words[1];
  if (std::string_view(words[2]) == "record") {
    Record(folder);
    return 0;
  }
  const double seconds = ParseDouble(words[2]).value_or(10);
  // The same seed draws the same numbers again, but the time allowed decides how far the run gets.
  Random random(count > 3 ? static_cast<uint64_t>(ParseInt64(words[3]).value_or(1)) : 1);

  std::vector<Bytes> toServer, toClient;
  for (const Path& file : ListFiles(folder)) {
    // The start of the file name sorts the frames: "server" goes to toServer, and any other name
    // counts as a frame for a client.
    const std::string content = *ReadFile(file);
    (file.filename().native().starts_with("server") ? toServer : toClient)
        .emplace_back(content.begin(), content.end());
  }
  if (toServer.empty() || toClient.empty()) {
    std::cerr << "no corpus in " << folder << '\n';
    return 2;
  }

  World world(PrepareBoats);
  Program& witness = world.AddClient("witness");
  // The witness has to be aboard before the damage begins, as the check at the end follows
  // localPlayer without asking whether it is there.
  if (!world.RunUntil(
          [&] { return In(witness, [] { return Network::Current().localPlayer() != nullptr; }); }))
    return 1;
  int frames = 0;
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  while (std::chrono::steady_clock::now() < end) {
    // A player who goes mad after joining.
    auto client = world.network.Connect();
    world.Run(34ms);
    client->Send({1, 2});
    // Each round of the outer loop sends ten frames, five each way. The time is looked at only
    // between rounds, so a run goes a little over.
    for (int i = 0; i < 5; ++i, ++frames) {
      client->Send(
          Damage(toServer[static_cast<size_t>(random.Whole(0, static_cast<int32_t>(toServer.size())))],
                 toServer, random));
      world.Run(17ms);
    }
    // A server that does.
    MemoryNetwork other;
    auto server = other.Listen();
    Program& victim = world.AddProgram("victim");
    In(victim, [&] { Network::Current().StartClient(other.Connect()); });
    world.Run(17ms);
    for (int i = 0; i < 5; ++i, ++frames) {
      server->Send(
          1, Damage(toClient[static_cast<size_t>(random.Whole(0, static_cast<int32_t>(toClient.size())))],
                    toClient, random));
      world.Run(17ms);
    }
    // The victim must go before this round ends, because its connection came from the network
    // "other", which ends with the round.
    world.Drop(victim);
  }
  Play(witness);
  world.Run(100ms);
  // The witness fires for the first time just above. A count of 1 shows that his order still
  // reaches the server and the answer reaches him, and that no damaged frame fired his guns.
  const bool well =
      In(witness, [] { return Network::Current().localPlayer()->object().Get<Boat>()->shots == 1; });
  std::cout << frames << " damaged frames; the witness " << (well ? "sails on" : "was disturbed") << '\n';
  return well ? 0 : 1;
}
