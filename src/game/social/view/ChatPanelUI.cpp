#include "game/social/view/ChatPanelUI.h"

#include <algorithm>

#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "common/windows/NewsDot.h"
#include "common/windows/UIAudioManager.h"
#include "common/windows/UiKit.h"
#include "engine/ProgramLocal.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/TopBarDrawers.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/social/SocialNet.h"
#include "game/social/view/ChatLineText.h"
#include "game/social/view/ChatLinkHandler.h"
#include "game/social/view/ChatPanelResizer.h"
#include "game/social/view/ChatTextSelection.h"
#include "render/PaintTexture.h"

namespace {

constexpr float kBarHeight = 32, kInputHeight = 32, kPad = 6, kLineGap = 3;
constexpr Vec2 kChatSize = {460, 252};

struct Arrow {
  SpritePtr sprite = Sprite::Whole(PaintTexture(32, 32, [](float x, float y) {
    const float along = (x - 0.5f) / 31, across = 2 * std::abs((y - 0.5f) / 31 - 0.5f);
    const bool isShaft = across < 0.22f && along > 0.05f && along <= 0.4f;
    const bool isHead = along > 0.35f && across < (1 - along) / 0.65f;
    return Color{1, 1, 1, isShaft || isHead ? 1.0f : 0.0f};
  }));
};
const ProgramLocal<Arrow> arrow;

ChatHistory& History() {
  return ChatHistory::Current();
}

bool HasGuild() {
  const auto* guild = OfOwnShip<PlayerGuildOnline>();
  return guild && guild->guildId > 0;
}

}  // namespace

// ---- Building

ChatPanelUI& ChatPanelUI::AddTo(UiRect& hud) {
  auto& chat = hud.object().Add<ChatPanelUI>();
  chat.Build(hud);
  return chat;
}

void ChatPanelUI::Build(UiRect& hud) {
  UiRect& place = UiRect::Add(hud, "ChatPlace").Put({0, 0}, {0, 0}, {12, 12}, kChatSize);
  root_ = place;
  UiImage& panel = UiKit::Img("ChatPanel", place, "win_bg", true);
  panel.color.a = 0.86f;
  panel.rect().Put({0, 0}, {0, 0}, {}, kChatSize);
  place.object().Add<MovablePanel>("chat", "Sohbet", "Chat", kChatSize).seen = panel.rect();
  BuildHeader(panel.rect());

  UiImage& well = UiKit::Img("MessageContent", panel.rect(), "well");
  well.color.a = 0.55f;
  well.rect().Stretch(kPad, kPad + kInputHeight + 5, kPad, kBarHeight + 4);
  scroll_ = UiKit::Scroll("Lines", well.rect());
  scroll_->rect().Stretch(kPad, 4, 3, 4);
  BuildInput(panel.rect());
  place.object().SetActive(false);

  TopBarDrawers::Offer("ChatButton", {*this, [this] { Toggle(); }}, [this] { return hasNewsForMe_; });
  History().lineAdded.Subscribe(*this, [this](const auto& line, int32_t channel) { OnLine(line, channel); });
  History().changed.Subscribe(*this, [this] { RebuildLines(); });
  SocialNet::Now().WhisperWanted.Subscribe(*this, [this](const std::string& name) { StartWhisper(name); });
  SocialNet::Now().Announced.Subscribe(
      *this, [](const std::string& text) { History().AddSystemMessage(text, "#FF6B5A"); });
  PlayerChatOnline::LineReturned().Subscribe(*this, [this](const std::string& line) {
    if (!input_->text().empty()) return;
    input_->Set(line);
    input_->SelectPart(0, static_cast<int>(line.size()));  // whoever writes on means another one
  });
  PlayerGuildOnline::HelpCalled().Subscribe(*this, [](const std::string& text) {
    History().AddMessage({.name = LocalizationManager::L("GUILD_HELP_CHAT_TAG", "Yardım")}, text,
                         ChatChannel::Guild);
  });
}

void ChatPanelUI::BuildHeader(UiRect& panel) {
  UiRect& bar = UiKit::Img("ChatBar", panel, "win_title").rect();
  bar.anchorMin = {0, 1};
  bar.anchorMax = {1, 1};
  bar.SetOffsets({1, -kBarHeight}, {-1, -1});

  const struct {
    int32_t channel;
    std::string label;
    float width;
  } tabs[] = {{ChatChannel::Global, "GLOBAL", 78},
              {ChatChannel::General, "TR CHAT", 82},
              {ChatChannel::FleetSearch, HudUi::L("FİLO ARAMA", "FLEET SEARCH"), 120},
              {ChatChannel::Guild, HudUi::L("FİLO", "FLEET"), 64}};
  constexpr float kMiddle = -16.5f;
  // Into the gaps, and a little over the edge.
  constexpr std::array kAroundTabs = {-2.0f, -4.0f, -2.0f, -10.0f};
  float x = kPad;
  for (const auto& [channel, label, width] : tabs) {
    UiButton& tab = UiKit::Tab("Tab" + std::to_string(channel), panel, label,
                               {*this, [this, channel = channel] { SetChannel(channel); }}, 12.5f);
    tab.rect().Put({0, 1}, {0, 0.5f}, {x, kMiddle}, {width, 24});
    tab.target->pointerMargins = kAroundTabs;
    NewsDot::AddTo(tab.rect(), [this, channel = channel] { return unread_[static_cast<size_t>(channel)]; });
    tabs_[static_cast<size_t>(channel)] = tab;
    x += width + 4;
  }
  UiButton& close = UiKit::Btn("Close", panel, "", UiKit::Variant::Normal, {*this, [this] { Hide(); }});
  UiKit::Set(close.object().Get<UiImage>(), "close", false);
  close.rect().Put({1, 1}, {1, 0.5f}, {-kPad, kMiddle}, {22, 22});
  close.target->pointerMargins = {-6, -6, -6, -10};
  UiRect& resizer = *ChatPanelResizer::AddTo(panel, panel).Sibling<UiRect>();
  resizer.Put({1, 1}, {1, 0.5f}, {-40, kMiddle}, {22, 22});
  resizer.object().Get<UiImage>()->pointerMargins = {-12, -6, -6, -10};
}

void ChatPanelUI::BuildInput(UiRect& panel) {
  UiTextField& field = UiTextField::Add(panel, "Input");
  input_ = field;
  UiKit::StyleInput(&field);
  field.rect().Stretch(kPad, kPad, 52, 0);
  field.rect().anchorMax.y = 0;
  field.rect().SetOffsets({kPad, kPad}, {-52, kPad + kInputHeight});
  field.limit = static_cast<int>(PlayerChatOnline::MaxMessageLength);
  ShowHowToSend();
  LiveText::Track(*field.placeholder);
  MobileControls::ModeChanged().Subscribe(*this, [this] { ShowHowToSend(); });
  field.onSubmit.Subscribe(*this, [this](const std::string& text) { SendMessageFromInput(text); });
  field.object().Find("Area")->Get<UiRect>()->Stretch(32, 3, 10, 3);
  UiImage& icon = HudUi::Img("ChatIcon", field.rect(), "Icons/icon_chat", {0.62f, 0.72f, 0.86f, 0.9f});
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {9, 0}, {16, 16});

  UiButton& send = UiKit::Btn("SendButton", panel, "", UiKit::Variant::Coin,
                              {*this, [this] { SendMessageFromInput(input_->text()); }});
  send.rect().Put({1, 0}, {1, 0}, {-kPad, kPad}, {42, kInputHeight});
  send.target->pointerMargins = {-4, -8, -8, -6};  // for fingers
  UiImage& sign = UiKit::Img("Arrow", send.rect());
  sign.sprite = arrow->sprite;
  sign.color = {0.16f, 0.1f, 0.03f, 1};
  sign.keepsAspect = true;
  sign.rect().Stretch(11, 7, 11, 7);
}

void ChatPanelUI::ShowHowToSend() {
  input_->placeholder->text = MobileControls::Enabled() ? HudUi::L("Mesaj yaz…", "Type a message…")
                                                        : HudUi::L("Mesaj yaz… (Enter ile gönder)",
                                                                   "Type a message… (Enter to send)");
}

// ---- Opening, closing, choosing a tab

bool ChatPanelUI::IsOpen() const {
  return root_->object().IsActiveSelf();
}

void ChatPanelUI::Toggle() {
  const bool wasCovered = Uncover();
  IsOpen() && !wasCovered ? Hide() : Show();
}

bool ChatPanelUI::Uncover() const {
  return KitWindow::CloseAt(scroll_->rect().ScreenArea().Center());
}

void ChatPanelUI::Show() {
  if (!IsOpen()) UIAudioManager::PlayOpen();
  root_->object().SetActive(true);
  SetChannel(History().currentChannel);
}

void ChatPanelUI::Hide() {
  root_->object().SetActive(false);
  UIAudioManager::PlayClose();
}

void ChatPanelUI::SetChannel(int32_t channel) {
  ShowChannel(channel);
  Focus();
}

void ChatPanelUI::ShowChannel(int32_t channel) {
  History().currentChannel = channel;
  unread_[static_cast<size_t>(channel)] = false;
  hasNewsForMe_ = false;
  for (int32_t each = 0; each < ChatChannel::Count; ++each)
    UiKit::Choose(tabs_[static_cast<size_t>(each)].Get(), each == channel);
  RebuildLines();
}

void ChatPanelUI::Focus() {
  if (!MobileControls::Enabled()) input_->Activate();
}

void ChatPanelUI::OnFrame() {
  if (!IsOpen()) return;
  const bool hasGuild = HasGuild();
  tabs_[ChatChannel::Guild]->object().SetActive(hasGuild);
  // What he is writing to his mates is for nobody else. Who fights needs his keys.
  if (!hasGuild && History().currentChannel == ChatChannel::Guild && input_->text().empty())
    ShowChannel(ChatChannel::General);
  if (mustPlace_ || scroll_->content->Size().x != placedWidth_) PlaceLines();

  const Input& input = Input::Current();
  const bool isHidden = !Sibling<UiCanvas>()->IsEnabled();  // for a photo
  if (input.isTyping || isHidden || HudConfigManager::IsConfiguring()) return;
  if (input.WentDown("Enter") || input.WentDown("KeypadEnter")) input_->Activate();
  if (input.IsControlHeld() && input.WentDown("C")) ChatTextSelection::CopyActiveSelectionToClipboard();
}

// ---- Writing

void ChatPanelUI::SendMessageFromInput(const std::string& text) {
  const std::string_view message = Trim(text);
  if (message.empty()) return;  // the keyboard goes back to the ship
  const bool isForMates = History().currentChannel == ChatChannel::Guild && !message.starts_with('/');
  if (isForMates && !HasGuild()) {
    // The line stays, and he may say it elsewhere.
    History().AddSystemMessage(LocalizationManager::L("GUILD_NOT_IN_GUILD", "Bir filoya üye değilsin."));
    return Focus();
  }
  if (auto* chat = OfOwnShip<PlayerChatOnline>())
    chat->SendChatMessage(std::string(message), History().currentChannel);
  input_->Set("");
  Focus();
}

void ChatPanelUI::StartWhisper(const std::string& playerName) {
  if (!IsOpen()) Show();
  input_->Set("/w " + playerName + " ");
  input_->Activate();
  const auto end = static_cast<int>(input_->text().size());
  input_->SelectPart(end, end);
  Uncover();
}

// ---- Lines

void ChatPanelUI::OnLine(const ChatHistory::Line& line, int32_t channel) {
  // Whispers and lines of the game are seen in whichever tab is open.
  const bool isSeenHere = line.kind != ChatHistory::Line::Said || channel == History().currentChannel;
  if (!isSeenHere) unread_[static_cast<size_t>(channel)] = true;
  if (isSeenHere && IsOpen()) AppendLine(line);
  const bool isOfAMate = line.kind == ChatHistory::Line::Said && channel == ChatChannel::Guild &&
                         line.sender.name != Captain::Own().name;
  const bool isForMe = line.kind == ChatHistory::Line::WhisperReceived || isOfAMate;
  if (!IsOpen() && isForMe) hasNewsForMe_ = true;
}

void ChatPanelUI::AppendLine(const ChatHistory::Line& line) {
  UiLabel& label = UiRect::Add(*scroll_->content, "Line").object().Add<UiLabel>();
  label.text = ChatLineText(line);
  label.color = UiKit::Text;
  label.style.align.height = TextHeight::Top;
  label.object().Add<ChatLinkHandler>().startWhisper = [this](const std::string& name) {
    StartWhisper(name);
  };
  // A finger scrolls instead.
  if (!MobileControls::Enabled()) label.object().Add<ChatTextSelection>();
  lines_.push_back(label);
  mustPlace_ = true;
}

void ChatPanelUI::RebuildLines() {
  if (!IsOpen()) return;
  for (const Ref<UiLabel>& line : std::exchange(lines_, {})) line->object().Destroy();
  for (const ChatHistory::Line& line : History().Of(History().currentChannel)) AppendLine(line);
  if (History().IsLocked()) input_->Set("");
  input_->isInteractable = !History().IsLocked();
  PlaceLines();
  scroll_->SetPosition({0, 0});
}

void ChatPanelUI::PlaceLines() {
  mustPlace_ = false;
  UiRect& content = *scroll_->content;
  placedWidth_ = content.Size().x;
  const bool showsLatest = scroll_->Position().y * scroll_->Range().y < 2;
  while (lines_.size() > ChatHistory::MaxMessages) {
    // Who reads older lines keeps them before his eyes.
    content.anchoredPosition.y -= showsLatest ? 0 : lines_.front()->rect().sizeDelta.y + kLineGap;
    lines_.front()->object().Destroy();
    lines_.pop_front();
  }
  float height = 0;
  for (const Ref<UiLabel>& line : lines_) {
    UiRect& rect = line->rect();
    rect.anchorMin = {0, 1};
    rect.anchorMax = {1, 1};
    rect.pivot = {0, 1};
    rect.anchoredPosition = {0, -height};
    rect.sizeDelta = {0, line->PreferredHeight(placedWidth_)};
    height += rect.sizeDelta.y + kLineGap;
  }
  content.sizeDelta.y = height;
  if (showsLatest) scroll_->SetPosition({0, 0});
}
