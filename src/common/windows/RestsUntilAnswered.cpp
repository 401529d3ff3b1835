#include "common/windows/RestsUntilAnswered.h"

#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "net/Network.h"
#include "ui/UiCanvas.h"

namespace {

constexpr double kDoubleClickSeconds = 0.4;

// It comes to the server behind the order, and back with all that the order has changed.
struct OrderDoneQuestion {
  uint32_t number = 0;
};
struct OrderDoneAnswer {
  uint32_t number = 0;
};

struct Questions {
  uint32_t asked = 0, answered = 0;
};
const ProgramLocal<Questions> questions;

}  // namespace

void RestsUntilAnswered::Listen(Network& network) {
  network.OnMessageFromClient<OrderDoneQuestion>([](Connection& sender, OrderDoneQuestion question) {
    Network::Current().SendTo(sender, OrderDoneAnswer{question.number});
  });
  network.OnMessageFromServer<OrderDoneAnswer>(
      [](OrderDoneAnswer answer) { questions->answered = answer.number; });
}

RestsUntilAnswered& RestsUntilAnswered::AddTo(UiRect& element) {
  element.object().Add<UiFade>();
  auto& rest = element.object().Add<RestsUntilAnswered>();
  rest.SetEnabled(false);
  return rest;
}

UiButton& RestsUntilAnswered::On(UiButton& button) {
  auto& rest = AddTo(button.rect());
  button.onClick.Subscribe(rest, [&rest] { rest.Begin(); });
  return button;
}

void RestsUntilAnswered::Begin() {
  Network& network = Network::Current();
  if (!network.IsConnected()) return;
  pressedAt_ = Clock::Current().UnscaledTime();
  question_ = ++questions->asked;
  Sibling<UiFade>()->acceptsInput = false;
  SetEnabled(true);
  network.SendToServer(OrderDoneQuestion{question_});
}

void RestsUntilAnswered::OnFrame() {
  if (Clock::Current().UnscaledTime() - pressedAt_ < kDoubleClickSeconds) return;
  // However long it takes: a line that is not lost still brings the order.
  if (questions->answered < question_ && Network::Current().IsConnected()) return;
  Sibling<UiFade>()->acceptsInput = true;
  SetEnabled(false);
}
