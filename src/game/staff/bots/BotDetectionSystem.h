// Watches how captains play, and tells staff who plays like a program. It only looks: what follows is for
// people to decide. Every session leaves a line in <data>/bot_features, from which operators train a better
// model.
#pragma once

#include <map>
#include <set>

#include "base/Json.h"
#include "engine/LineWriter.h"
#include "engine/Routine.h"
#include "game/staff/bots/BotBehaviorProfile.h"
#include "game/staff/bots/BotScoreModel.h"

class BotDetectionSystem : public Component {
 public:
  // What captains order. The running service hears it of their ships by itself.
  static void ReportMove(int32_t accountId, std::string_view name, Vec2 destination);
  static void ReportAttack(int32_t accountId, std::string_view name);
  static void ReportChat(int32_t accountId, std::string_view name);
  static void ReportItem(int32_t accountId, std::string_view name);
  static void ReportThrottle(int32_t accountId, std::string_view name);
  static void ReportSessionEnd(int32_t accountId);

  // 0 to 100; −1 for an account that has no score yet.
  static float ScoreFor(int32_t accountId);
  struct Suspect {
    int32_t acc = 0;
    std::string name;
    double score = 0, sessionMin = 0;
    int32_t moves = 0, attacks = 0, throttles = 0;
    std::vector<std::string> reasons;
  };
  // All who have a score, the most suspicious first.
  static std::vector<Suspect> Suspects();
  static std::string ModelJson();
  // Captains who play while as many as can be watched already are.
  static size_t UnwatchedCount();

  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  struct Watched {
    BotBehaviorProfile profile;
    std::optional<float> score;
    std::vector<std::string> reasons;
    double nextFlag = 0;  // not before this time
  };

  Routine Start();
  template <class Report>
  static void Tell(int32_t accountId, std::string_view name, Report report);
  BotBehaviorProfile* ProfileOf(int32_t accountId, std::string_view name, double now);
  void Score(Watched& captain, double now);
  void ExportFeatures(const BotBehaviorProfile& profile, std::string_view reason);

  bool isRunning_ = false;
  BotScoreModel model_;
  std::map<int32_t, Watched> watched_;  // by account
  std::set<int32_t> unwatched_;
  double nextPass_ = 0;
  std::vector<int32_t> toScore_;  // the rest of this pass
  LineWriter sessions_;
};
JSON_RECORD(BotDetectionSystem::Suspect, acc, name, score, sessionMin, moves, attacks, throttles, reasons)
