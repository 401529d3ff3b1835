#include "game/content/RecordTexts.h"

#include <set>

#include "base/Text.h"

namespace {

class Collector {
 public:
  // What several records share is listed once.
  void Add(std::string key, const std::string& turkish, const std::string& english) {
    if (!turkish.empty() && keys_.insert(key).second) texts_.push_back({std::move(key), turkish, english});
  }

  template <class Record>
  void AddNames(const Catalogue<Record>& list) {
    for (const Record& record : list) Add(record.nameKey, record.displayName, record.displayNameEnglish);
  }

  std::vector<RecordText> Take() { return std::move(texts_); }

 private:
  std::set<std::string> keys_;
  std::vector<RecordText> texts_;
};

void AddGoods(Collector& texts, const Catalogues& all) {
  texts.AddNames(all.items);
  texts.AddNames(all.ammunition);
  texts.AddNames(all.cannons);
  texts.AddNames(all.harpoons);
  texts.AddNames(all.sails);
  texts.AddNames(all.pirates);
  for (const auto* market : {&all.market, &all.blackMarket, &all.vipMarket}) {
    for (const MarketItemDefinition& offer : *market) {
      if (!offer.nameKey.empty()) texts.Add(offer.nameKey, offer.displayName, offer.displayNameEnglish);
      if (!offer.descriptionKey.empty())
        texts.Add(offer.descriptionKey, offer.description, offer.descriptionEnglish);
    }
  }
}

void AddProgression(Collector& texts, const Catalogues& all) {
  for (const QuestDefinition& quest : all.quests) {
    const std::string id = ToUpper(quest.questId);
    texts.Add("QUEST_NAME_" + id, quest.displayName, quest.displayNameEnglish);
    texts.Add("QUEST_DESC_" + id, quest.description, quest.descriptionEnglish);
  }
  for (const TrophyShelfDefinition& shelf : all.trophyShelves) {
    texts.Add("TROPHY_SHELF_" + shelf.shelfId, shelf.displayName, shelf.displayNameEnglish);
  }
  for (const TrophyDefinition& trophy : all.trophies) {
    texts.Add("TROPHY_NAME_" + trophy.trophyId, trophy.displayName, trophy.displayNameEnglish);
    texts.Add("TROPHY_STAT_" + trophy.statKey, trophy.effectText, trophy.effectTextEnglish);
    for (const TrophyRequirement& requirement : trophy.unlockRequirements) {
      // Hits on a named target share one row, TROPHY_REQ_HIT.
      if (requirement.requirementKey.starts_with("hit:")) continue;
      texts.Add("TROPHY_REQ_" + ToUpper(requirement.requirementKey), requirement.displayText,
                requirement.displayTextEnglish);
    }
  }
  for (const auto& mission : all.dailyMissions->pool) {
    if (!mission.titleKey.empty())
      texts.Add(mission.titleKey, mission.titleFallback, mission.titleFallbackEnglish);
  }
}

}  // namespace

std::vector<RecordText> RecordTexts(const Catalogues& catalogues) {
  Collector texts;
  AddGoods(texts, catalogues);
  AddProgression(texts, catalogues);
  for (const CastleDatabase::Castle& castle : catalogues.castles->castles) {
    texts.Add("CASTLE_NAME_" + ToUpper(castle.id), castle.displayName, castle.displayNameEnglish);
  }
  for (const CastleDatabase::Skill& skill : catalogues.castles->skills) {
    texts.Add("CASTLE_SKILL_" + ToUpper(skill.id), skill.displayName, skill.displayNameEnglish);
    texts.Add("CASTLE_DESC_" + ToUpper(skill.id), skill.description, skill.descriptionEnglish);
  }
  for (const BonusMapDatabase::MapDef& map : catalogues.bonusMaps->maps) {
    texts.Add("BONUSMAP_NAME_" + ToUpper(map.id), map.displayName, map.displayNameEnglish);
  }
  return texts.Take();
}
