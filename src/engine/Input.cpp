#include "engine/Input.h"

#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

// What belongs to one frame is forgotten with the frame's last event.
struct ProgramInput : Input {
  ProgramInput() {
    Program::Current().networkOut.SubscribeForever([this] { EndFrame(); });
  }
};
const ProgramLocal<ProgramInput> inputs;

}  // namespace

Input& Input::Current() {
  return *inputs;
}

bool Input::IsControlHeld() const {
  return IsHeld("LeftControl") || IsHeld("RightControl") || IsHeld("LeftCommand") || IsHeld("RightCommand");
}

std::string Input::ClipboardText() const {
  std::string text = readClipboard ? readClipboard() : clipboard_;
  // Editors copy a line with its end, which would become a blank at the end of a password.
  text.erase(text.find_last_not_of("\r\n") + 1);
  return text;
}

void Input::SetClipboardText(std::string text) {
  if (writeClipboard) writeClipboard(text);
  clipboard_ = std::move(text);
}

void Input::PressKey(std::string_view key, bool isRepeat) {
  keyStrokes_.push_back({std::string(key), {}, IsShiftHeld(), IsControlHeld()});
  if (isRepeat || IsHeld(key)) return;
  held_.emplace(key);
  wentDown_.emplace(key);
}

void Input::Type(std::string_view text) {
  if (keyStrokes_.empty()) keyStrokes_.emplace_back();
  keyStrokes_.back().text += text;
}

void Input::ReleaseKey(std::string_view key) {
  if (const auto held = held_.find(key); held != held_.end()) held_.erase(held);
}

void Input::PressButton(int button) {
  buttonsHeld_ |= 1u << button;
  buttonsDown_ |= 1u << button;
}

void Input::ReleaseButton(int button) {
  buttonsHeld_ &= ~(1u << button);
  buttonsUp_ |= 1u << button;
}

void Input::ReleaseAll() {
  held_.clear();
  buttonsUp_ |= buttonsHeld_;
  buttonsHeld_ = 0;
}

void Input::EndFrame() {
  wentDown_.clear();
  keyStrokes_.clear();
  wheel = 0;
  buttonsDown_ = buttonsUp_ = 0;
  std::erase_if(fingers, [](const Finger& finger) { return finger.wentUp; });
  for (Finger& finger : fingers) finger.wentDown = false;
}
