#include "RecordRules.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <regex>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/LocalizationDatabase.h"

namespace {

struct BodyRecipe {
  int32_t number = 0;
  std::string name;
};
JSON_RECORD(BodyRecipe, number, name)

struct BodyRecipes {
  std::vector<BodyRecipe> skins, enemies, monsters;
};
JSON_RECORD(BodyRecipes, skins, enemies, monsters)

class RecordInspector {
 public:
  RecordInspector(const std::vector<LocalizationEntry>& texts, const std::set<std::string>& icons,
                  const std::map<std::string, std::string>& bodies)
      : icons_(icons), bodies_(bodies) {
    for (const LocalizationEntry& entry : texts) {
      if (entry.key.empty())
        phrases_.insert(entry.turkish);
      else
        texts_[entry.key] = &entry;
    }
  }

  template <class Record>
  void Names(const Catalogue<Record>& records) {
    Each(records, [this](const Record& record) { Name(record.nameKey, record); });
  }
  template <class Record>
  void Names(const Catalogue<Record>& records, std::string_view kind) {
    Each(records, [&](const Record& record) {
      Name(std::string(kind) + ToUpper(Catalogue<Record>::IdOf(record)), record);
    });
  }
  template <class Record, class Check>
  void Each(const Catalogue<Record>& records, Check check) {
    for (const Record& record : records) {
      place_ = Format("{0}.json: {1}", records.File(), Catalogue<Record>::IdOf(record));
      check(record);
      Icons(ToJson(record));
    }
  }

  template <class Record>
  void Name(const std::string& key, const Record& record) {
    if constexpr (requires { record.displayNameEnglish; })
      Text(key, record.displayName, record.displayNameEnglish);
    else
      Text(key, record.displayName);
  }
  void Text(const std::string& key, const std::string& turkish, const std::string& english = {}) {
    if (key.empty() || turkish.empty() || !Needs(key)) return;
    Compare(key, turkish, texts_[key]->turkish);
    if (!english.empty()) Compare(key, english, texts_[key]->english);
  }
  bool Needs(const std::string& key) {
    if (texts_.contains(key)) return true;
    Fault(Format("no text has the key {0}", key));
    return false;
  }
  void Phrase(const std::string& turkish) {
    if (!phrases_.contains(turkish)) Fault(Format("{0} has no row in the phrases", JsonString(turkish)));
  }
  void In(std::string_view file, std::string_view id) { place_ = Format("{0}.json: {1}", file, id); }
  // Whatever the record shows: members, defaults and lists of frames alike.
  void Icons(const std::string& json) {
    static const std::regex icon("\"((Icons|Ranks|Chests)/[^\"]+)\"");
    for (std::sregex_iterator found(json.begin(), json.end(), icon), end; found != end; ++found) {
      if (!icons_.contains((*found)[1])) Fault(Format("no recipe paints {0}", (*found)[1].str()));
    }
  }

  // Enemies have the body that stands at their place, so the names tell when the list has shifted.
  void Body(const std::string& picture, const std::string& enemy = {}) {
    const auto body = bodies_.find(picture);
    if (body == bodies_.end()) return Fault(Format("no recipe paints {0}", picture));
    if (enemy.empty() || body->second == enemy) return;
    Fault(
        Format("would look like {0}: new enemies stand at the end of the list, with a recipe of their name, "
               "and none is taken out",
               JsonString(body->second)));
  }

  std::vector<std::string> faults;

 private:
  void Fault(const std::string& reason) { faults.push_back(place_ + ": " + reason); }
  void Compare(const std::string& key, const std::string& own, const std::string& text) {
    if (own != text) Fault(Format("says {0}, its text {1} says {2}", JsonString(own), key, JsonString(text)));
  }

  std::map<std::string_view, const LocalizationEntry*> texts_;
  std::set<std::string_view> phrases_;
  const std::set<std::string>& icons_;
  const std::map<std::string, std::string>& bodies_;
  std::string place_;
};

}  // namespace

std::vector<LocalizationEntry> WrittenTexts(const Resources& resources) {
  auto texts = LocalizationDatabase::Load(resources).entries;
  std::ranges::move(ReadTexts(resources, "texts/phrases"), std::back_inserter(texts));
  return texts;
}

std::set<std::string> PaintedIcons(const Path& contentFolder) {
  std::set<std::string> paths;
  for (const Path& file : ListFiles(contentFolder / "art/icons", ".json")) {
    const JsonValue sheet = JsonValue::Parse(ReadFile(file).value());
    for (const auto& icon : *sheet.Find("icons")->As<JsonValue::Object>())
      paths.insert(*sheet.Find("folder")->As<std::string>() + "/" + icon.first);
  }
  return paths;
}

std::map<std::string, std::string> PaintedBodies(const Path& contentFolder) {
  std::map<std::string, std::string> names;
  for (const char* file : {"art/ships.json", "art/monsters.json"}) {
    const auto painted = FromJson<BodyRecipes>(ReadFile(contentFolder / file).value());
    for (const auto& [path, bodies] : {std::pair("Ships/skin_", &painted.skins),
                                       {"Ships/npc_", &painted.enemies},
                                       {"Monsters/", &painted.monsters}}) {
      for (const BodyRecipe& body : *bodies) names[path + std::to_string(body.number)] = body.name;
    }
  }
  return names;
}

std::vector<std::string> FindRecordFaults(const Catalogues& content,
                                          const std::vector<LocalizationEntry>& texts,
                                          const std::set<std::string>& icons,
                                          const std::map<std::string, std::string>& bodies) {
  RecordInspector inspector(texts, icons, bodies);
  inspector.Names(content.sails);
  inspector.Names(content.pirates);
  inspector.Names(content.ammunition);
  inspector.Names(content.cannons);
  inspector.Names(content.harpoons);
  inspector.Names(content.items);
  inspector.Names(content.auction);
  for (const auto* market : {&content.market, &content.blackMarket, &content.vipMarket}) {
    inspector.Each(*market, [&](const MarketItemDefinition& offer) {
      inspector.Name(offer.nameKey, offer);
      inspector.Text(offer.descriptionKey, offer.description, offer.descriptionEnglish);
    });
  }
  inspector.Names(content.chests, "CHEST_NAME_");
  inspector.Each(content.quests, [&](const QuestDefinition& quest) {
    inspector.Name("QUEST_NAME_" + ToUpper(quest.questId), quest);
    inspector.Text("QUEST_DESC_" + ToUpper(quest.questId), quest.description, quest.descriptionEnglish);
  });
  inspector.Each(content.trophyShelves, [&](const TrophyShelfDefinition& shelf) {
    inspector.Name("TROPHY_SHELF_" + shelf.shelfId, shelf);
  });
  inspector.Each(content.trophies, [&](const TrophyDefinition& trophy) {
    inspector.Name("TROPHY_NAME_" + trophy.trophyId, trophy);
    inspector.Needs("TROPHY_STAT_" + std::string(EnumName(trophy.statKey)));
    for (const TrophyRequirement& requirement : trophy.unlockRequirements) {
      if (!requirement.requirementKey.starts_with("hit:"))
        inspector.Text("TROPHY_REQ_" + ToUpper(requirement.requirementKey), requirement.displayText,
                       requirement.displayTextEnglish);
    }
  });
  inspector.Each(content.battleRanks, [&](const BattleRankDefinition& rank) {
    inspector.Text("BATTLE_RANK_NAME_" + std::to_string(rank.rankId), rank.rankName);
  });
  inspector.Each(content.ranks, [&](const RankDefinition& rank) {
    inspector.Text("RANK_NAME_" + std::to_string(rank.rankId), rank.rankName);
  });
  inspector.Each(content.skins, [&](const ShipSkinDefinition& skin) { inspector.Body(skin.model3D); });
  inspector.Each(content.npcs, [&](const NpcTemplate& npc) { inspector.Body(npc.picture, npc.displayName); });
  inspector.Each(content.monsters, [&](const MonsterTemplate& monster) {
    inspector.Body(monster.picture, monster.monsterName);
  });
  const auto onlyIcons = [](const auto&) {};
  inspector.Each(content.decks, onlyIcons);
  inspector.Each(content.starterPacks, onlyIcons);
  inspector.Each(content.premiums, onlyIcons);
  inspector.Each(content.coinPackages, onlyIcons);
  inspector.Each(content.contracts,
                 [&](const WeeklyContract& contract) { inspector.Phrase(contract.title); });
  inspector.Each(content.workshop, [&](const WorkshopRecipe& recipe) { inspector.Phrase(recipe.title); });
  inspector.In(content.dailyMissions.file, "missions");
  inspector.Icons(ToJson(*content.dailyMissions));
  for (const auto& mission : content.dailyMissions->pool) {
    inspector.In(content.dailyMissions.file, mission.id);
    if (!mission.titleKey.empty() && inspector.Needs(mission.titleKey))
      inspector.Text(mission.titleKey, mission.titleFallback, mission.titleFallbackEnglish);
  }

  for (const auto& castle : content.castles->castles) {
    inspector.In(content.castles.file, castle.id);
    inspector.Name("CASTLE_NAME_" + ToUpper(castle.id), castle);
  }
  for (const auto& skill : content.castles->skills) {
    inspector.In(content.castles.file, skill.id);
    inspector.Name("CASTLE_SKILL_" + ToUpper(skill.id), skill);
    inspector.Text("CASTLE_DESC_" + ToUpper(skill.id), skill.description, skill.descriptionEnglish);
    inspector.Icons(ToJson(skill));
  }
  for (const auto& map : content.bonusMaps->maps) {
    inspector.In(content.bonusMaps.file, map.id);
    inspector.Name("BONUSMAP_NAME_" + ToUpper(map.id), map);
    inspector.Icons(ToJson(map));
  }
  return inspector.faults;
}

std::vector<std::string> FindForgottenUses(const Catalogues& content, const Path& contentFolder) {
  std::vector<std::string> faults;
  const std::string file = content.items.File() + ".json";
  const JsonValue rows = JsonValue::Parse(ReadFile(contentFolder / file).value());
  for (const JsonValue& row : *rows.As<JsonValue::Array>()) {
    const std::string& id = *row.Find("itemId")->As<std::string>();
    if (UseOf(*content.items.Find(id), *content.bonusMaps) == ItemUse::Speed && !row.Find("speedMultiplier"))
      faults.push_back(Format("{0}: {1}: does not say what it does, nor its speedMultiplier", file, id));
  }
  return faults;
}
