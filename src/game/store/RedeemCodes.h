// The codes that give something away: those of the operators' file, then those that are built in. As soon as
// the file changes, the log names the dates and goods in it that cannot be read.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/content/Goods.h"
#include "common/operators/LiveConfig.h"
#include "engine/Component.h"

class RedeemCodes : public Component {
 public:
  // By its trimmed text in upper case. Null when there is no such code; good until the file changes.
  static const RedeemCodeDefinition* Find(const std::string& code);
  static bool IsExpired(const RedeemCodeDefinition& definition);

  // What a code gives, and the lines that tell it.
  struct Gifts {
    std::vector<Goods> goods;
    std::string summary;

    void Add(Goods each, std::string_view key, std::string_view turkish, const std::string& name = {});
  };
  static Gifts GiftsOf(const RedeemCodeDefinition& definition);

  void OnStart() override;

 private:
  void CheckFile();

  std::shared_ptr<const LiveConfig::Codes> checked_;
};
