/*
 * Puts chests and glitter into the world and takes them out again, on the server alone. OnStart
 * makes one field per map entry; OnFrame sweeps the fields at intervals and queues pieces whose
 * presence no longer fits, and Follow settles one queued piece a frame, which spreads the
 * spawning. wasLive tells what the spawner last did, live whether the object still exists; they
 * differ when somebody took the loot. The queue holds raw pointers into fields_ and their pieces,
 * so a vector with queued elements must not grow or shrink.
 */
#include "game/economy/LootSpawnerOnline.h"

#include <algorithm>

#include "base/Random.h"
#include "common/content/Catalogue.h"
#include "common/content/SeaLootDefinitions.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/ChestOnline.h"
#include "game/economy/GlitterPickupOnline.h"
#include "net/Network.h"

void LootSpawnerOnline::OnStart() {
  if (!Network::Current().IsServer()) return SetEnabled(false);
  // Static, because each Field keeps a reference to its Habits.
  static constexpr Habits kChests = {ChestOnline::Template, 5, 4, 10, 20};
  static constexpr Habits kGlitter = {GlitterPickupOnline::Template, 2, 3, 8, 8};
  const LootPlaces& places = ContentOf<LootPlaces>();
  for (const ChestMapEntry& row : places.chests) {
    fields_.push_back({kChests, row.mapNumber, row.mapLayer, row.maxChestCount,
                       [kind = row.chestDefinition] { return kind; }});
  }
  for (const GlitterMapEntry& row : places.glitter) {
    fields_.push_back({kGlitter, row.mapNumber, row.mapLayer, row.totalCount, [row] {
                         const bool isRare = Random::Current().Whole(0, 100) < row.rareChancePercent;
                         return isRare ? row.rareDefinition : row.normalDefinition;
                       }});
  }
}

void LootSpawnerOnline::OnFrame() {
  const double now = Clock::Current().GameTime();
  // A sweep waits until the queue is drained, or the same piece could be queued twice.
  if (now >= nextSweep_ && due_.empty()) {
    nextSweep_ = now + sweepInterval;
    for (Field& field : fields_) Sweep(field, now);
  }
  if (due_.empty()) return;
  const auto [field, piece] = due_.front();
  due_.pop_front();
  Follow(*field, *piece);
}

void LootSpawnerOnline::Sweep(Field& field, double now) {
  if (field.pieces.empty()) {
    if (virtualizePopulation && MapContents::GetPlayersOnMap(field.mapNumber, field.mapLayer).empty()) return;
    for (int32_t i = 0; i < field.count; ++i) {
      Piece piece;
      Place(field, piece);
      field.pieces.push_back(std::move(piece));
    }
  }
  for (Piece& piece : field.pieces) {
    if (piece.wasLive && !piece.live) {  // somebody has it
      piece.wasLive = false;
      piece.backAt = now + Random::Current().Range(field.habits.respawnMin, field.habits.respawnMax);
      // The old place is still among field.pieces here, so the spacing check also refuses spots
      // close to where it was taken.
      Place(field, piece);
    }
    if (now >= piece.backAt && IsWanted(field, piece) != piece.wasLive) due_.emplace_back(&field, &piece);
  }
}

void LootSpawnerOnline::Place(const Field& field, Piece& piece) const {
  constexpr int kTries = 30;
  const MapGridLayout* grid = MapGridLayout::Instance();
  const Rect box =
      grid ? grid->GetMapBounds(field.mapNumber, field.mapLayer) : Rect::FromCenter({}, {100, 100});
  piece.kind = field.drawKind();
  piece.place = WorldBlocker::FindPickupSpot(
      box, field.habits.edgePadding, WorldBlocker::PickupClearance, kTries, [&](Vec2 place) {
        return std::ranges::none_of(field.pieces, [&](const Piece& other) {
          return Distance(other.place, place) < field.habits.spacing;
        });
      });
}

bool LootSpawnerOnline::IsWanted(const Field& field, const Piece& piece) const {
  if (!virtualizePopulation) return true;
  // Two radii stop loot from flickering at the border: with a captain 80 away, a piece that is out
  // stays out (80 > 75) and one that is in stays in (80 <= 95).
  const float reach = piece.wasLive ? despawnRadius : spawnRadius;
  return std::ranges::any_of(MapContents::GetPlayersOnMap(field.mapNumber, field.mapLayer),
                             [&](const MapLocationOnline* captain) {
                               return Distance(captain->object().position().Flat(), piece.place) <= reach;
                             });
}

void LootSpawnerOnline::Follow(const Field& field, Piece& piece) {
  // Frames may have passed since the sweep queued it, and captains may have moved.
  if (IsWanted(field, piece) == piece.wasLive) return;
  if (piece.wasLive) {
    // wasLive stays true, so that a later sweep finds the object gone and starts the respawn
    // delay.
    if (piece.live && piece.live->isTaken) return;  // it goes by itself, and comes back elsewhere
    if (piece.live) piece.live->object().Destroy();
    // Must go with the Destroy, or the next sweep would take the missing object for taken loot and
    // move it.
    piece.wasLive = false;
    return;
  }
  Object& loot = scene().Instantiate(field.habits.prefab, piece.place);
  piece.live = *loot.Get<SeaLoot>();
  piece.live->kind = piece.kind;
  piece.wasLive = true;
  loot.Get<MapLocationOnline>()->mapNumber = field.mapNumber;
  loot.Get<MapLocationOnline>()->mapLayer = field.mapLayer;
  Network::Current().Spawn(loot);
}
