// The harbour of the first map: three people who look at the captain's quests, ship and supplies, say what
// they advise, and have two services each. They serve ships that lie in the harbour.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>

#include "common/windows/KitWindow.h"

class HarborWindow : public KitWindow {
 public:
  // With its entry in the menus, and with what makes the harbour seen at sea.
  static HarborWindow& AddTo(Scene& scene);
  // Whether the own ship lies there.
  static bool Docked();

 protected:
  TitlePair Title() const override { return {"Liman", "Harbor"}; }
  Vec2 Size() const override { return {1000, 500}; }
  void BuildContent(UiRect& body) override;
  void ShowNow() override;

 private:
  struct Service {
    std::string label;
    std::function<void()> use;
    bool isReady = true;
  };
  struct Counsel {
    std::string words;
    std::array<Service, 2> services;
  };
  struct Person;
  struct Card {
    Ref<UiLabel> words;
    std::array<Ref<UiButton>, 2> services;
  };
  static const std::array<Person, 3> kPeople;

  Card BuildCard(UiRect& well, size_t person);
  Counsel HarborMaster();
  Counsel Shipwright();
  Counsel Merchant();
  // Opens another window in place of this one.
  Service Visit(std::string label, std::string_view menuEntry);
  void Use(size_t person, size_t service);

  Ref<UiLabel> status_;
  std::array<Card, 3> cards_;
};
