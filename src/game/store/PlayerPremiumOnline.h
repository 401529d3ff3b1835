// Until when a captain is a premium member.
#pragma once

#include "common/saving/PlayerModule.h"
#include "engine/Clock.h"

struct Goods;
struct Shelf;

class PlayerPremiumOnline : public PlayerModule {
 public:
  Synced<int64_t> premiumExpireUnix{this};

  bool IsPremium() const { return RemainingSeconds() > 0; }
  int64_t RemainingSeconds() const;
  // A membership that ends at `end`, in Unix seconds, with so many days more; one that has lapsed begins now.
  static int64_t ExtendedBy(int64_t days, int64_t end);
  // Server. The captain is told. Nothing below 1.
  void AddPremiumDays(int32_t days);

  // What there is room for, at sea and ashore. For Delivery.
  Shelf ShelfFor(const Goods& goods);
  static Shelf ShelfAshore(int32_t accountId, const Goods& goods);

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
