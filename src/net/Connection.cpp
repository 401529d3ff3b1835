#include "net/Connection.h"

#include <algorithm>

#include "engine/Clock.h"
#include "net/Network.h"

void Connection::OpenLoginGate() {
  gateOpen_ = true;
  if (!IsHost()) network_.serverTransport_->KeepPlace(number_);
}

void Connection::Disconnect() {
  if (std::exchange(closing_, true) || IsHost()) return;
  // What is on its way to the client still arrives.
  if (!out_.empty()) network_.serverTransport_->Send(number_, std::exchange(out_, {}));
  network_.serverTransport_->Disconnect(number_);
}

// Strangers can't push out what the log says of captains.
bool Connection::MayWarn(fmt::string_view line) {
  return (gateOpen_ ? network_.aboutCaptains_ : network_.aboutStrangers_).Admits(line, address_);
}

// Whether a command may run now by its rule. Counts what is dropped, because it does not wait.
bool Connection::Use(const CallInfo& command, bool waits) {
  constexpr double kSecondsBetweenReports = 60;
  const double now = Clock::Current().RealTime();
  auto found = std::ranges::find(allowances_, &command, &Allowance::command);
  if (found == allowances_.end()) found = allowances_.insert(found, {&command});
  const double cost = 1 / command.rule.perSecond, atOnce = std::max(0.0, 1 - cost);
  constexpr double kRounding = 1e-6;
  if (found->usedUntil > now + atOnce + kRounding) {
    if (waits) return false;
    ++found->dropped;
    if (dropsReportedAt_ == 0) dropsReportedAt_ = now + kSecondsBetweenReports;
    return false;
  }
  found->usedUntil = std::max(found->usedUntil, now) + cost;
  return true;
}

// One line for all that was dropped.
void Connection::ReportDrops() {
  if (dropsReportedAt_ == 0) return;
  dropsReportedAt_ = 0;
  std::string calls;
  for (Allowance& allowance : allowances_) {
    if (const int dropped = std::exchange(allowance.dropped, 0); dropped > 0)
      calls += fmt::format(" {} ({})", allowance.command->name, dropped);
  }
  Warn("[Network] Connection {} from {} sent commands too often; these were dropped:{}", number_, address_,
       calls);
}
