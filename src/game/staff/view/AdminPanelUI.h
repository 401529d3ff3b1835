// The administrators' panel: finds a captain by his number and does things for him or to him. What comes of
// it, the server tells over the sea.
#pragma once

#include <optional>

#include "common/windows/KitWindow.h"
#include "game/staff/view/StaffDesk.h"

class AdminPanelUI : public KitWindow {
 public:
  // With its entry in the menus, which only administrators see.
  static void AddTo(Scene& sea);

  enum class Page { Players, Economy, Inventory, Buffs, Punishments, StaffList };
  void Show(Page page);

 protected:
  TitlePair Title() const override { return {"Yönetici Paneli", "Admin Panel"}; }
  Vec2 Size() const override { return {900, 540}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override;
  void ShowNow() override;

 private:
  void Search();
  // The number in the search field. 0 for none, and the status says so.
  int32_t TypedAccount();
  void TakeSearchResult(const AdminSystem::FoundCaptain& captain);
  void ShowSelected();
  void Say(std::string text) { status_->text = std::move(text); }

  // Sends it for the selected captain.
  template <auto Command, class... Arguments>
  void Order(const Arguments&... arguments) {
    if (const auto& selected = *AdminSelectedPlayer::Instance; selected.HasPlayer())
      OrderStaff<Command>(selected.accountId, arguments...);
    else
      SayWhoIsMissing();
  }
  // For whoever may be ashore, as all are who are banned: with nobody selected, the search field has his
  // number.
  template <auto Command>
  void OrderByNumber() {
    const auto& selected = *AdminSelectedPlayer::Instance;
    if (const int32_t account = selected.HasPlayer() ? selected.accountId : TypedAccount())
      OrderStaff<Command>(account);
  }
  void SayWhoIsMissing();

  // ---- AdminPanelUI.Pages.cpp
  void BuildPage();
  void BuildPlayers(UiRect& page);
  void BuildEconomy(UiRect& page);
  void BuildInventory(UiRect& page);
  void BuildBuffs(UiRect& page);
  void BuildPunishments(UiRect& page);
  void ShowStaff(const std::vector<StaffList::Member>& staff);
  void Rename(UiTextField& name);
  void SaveBonusLimit(UiTextField& limit);
  // ---- AdminPanelUI.Images.cpp: pictures in the place of goods' own
  void BuildImages(UiRect& page);
  Routine UploadItemImages();
  Routine uploading_;
  std::optional<bool> isUploaded_;  // the one that was sent last

  // ---- What pages are made of
  // What the field holds; `otherwise` when it is empty. Nothing for more than fits, and the status says so.
  std::optional<int32_t> Number(const Ref<UiTextField>& field, int32_t otherwise);
  UiTextField& Field(UiRect& page, std::string name, std::string hint, Vec2 place, float width);
  UiButton& Button(UiRect& page, std::string name, std::string text, UiKit::Variant variant, Vec2 place,
                   float width, std::function<void()> act);

  Page page_ = Page::Players;
  std::vector<Ref<UiButton>> tabs_;
  Ref<UiTextField> search_;
  Ref<UiLabel> name_, details_, status_, online_, bonusLimit_, halloween_;
  Ref<UiRect> area_;
};
