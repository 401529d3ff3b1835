#include "game/sea/water/SeaWaterStyle.h"

#include <algorithm>
#include <map>

#include "base/Log.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/sea/water/MapEdgeWall.h"
#include "render/Material.h"

namespace {

struct Style {
  const char *name, *material;
};
constexpr Style kStyles[] = {{"Orijinal", ""},
                             {"Okyanus Mavisi", "Su_1_OkyanusMavisi"},
                             {"Tropik Lagün", "Su_2_TropikLagun"},
                             {"Derin Okyanus", "Su_3_DerinOkyanus"},
                             {"Açık Deniz", "Su_4_AcikDeniz"},
                             {"Mavi Deniz", "Su_5_Mavi"},
                             {"Kelvara", "Su_6_Kelvara"},
                             {"Açık Deniz Mavi", "Su_7_AcikDenizMavi"},
                             {"Gerçekçi", "Su_8_Gercekci"}};
constexpr int kStyleCount = std::size(kStyles);
constexpr float kSmallestSea = 60;

struct Record {
  int current = -1;
  bool hasSea = false;
  int layer = 0, order = 0;
  float z = 0;
  std::map<Ref<SpriteRenderer>, MaterialPtr> originals;
  Event<> applied;
};
const ProgramLocal<Record> record;

bool AreAlike(const SpriteRenderer& a, const SpriteRenderer& b) {
  const auto squared = [](float difference) { return difference * difference; };
  const float colors = squared(a.color.r - b.color.r) + squared(a.color.g - b.color.g) +
                       squared(a.color.b - b.color.b) + squared(a.color.a - b.color.a);
  const Rect first = a.Bounds(), second = b.Bounds();
  return a.sprite == b.sprite && a.material == b.material && a.sortingLayer == b.sortingLayer &&
         a.sortingOrder == b.sortingOrder && colors < 1e-10f &&
         Distance(first.Center(), second.Center()) < 0.5f && Distance(first.Size(), second.Size()) < 0.5f;
}

}  // namespace

void SeaWaterStyle::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.sceneLoaded.SubscribeForever([](const std::string&) { Apply(DefaultStyle, true); });
  Apply(DefaultStyle, false);
}

void SeaWaterStyle::Apply(int style, bool force) {
  Record& now = *record;
  style = std::clamp(style, 0, kStyleCount - 1);
  if (!force && style == now.current) return;
  const MaterialPtr material = GetMaterial(style);
  now.hasSea = false;
  std::erase_if(now.originals, [](const auto& entry) { return !entry.first; });
  for (SpriteRenderer* sea : FindSeaRenderers()) {
    const auto original = now.originals.try_emplace(sea, sea->material).first;
    sea->material = material ? material : original->second;
    const bool isHigher = std::pair(sea->sortingLayer, sea->sortingOrder) > std::pair(now.layer, now.order);
    if (!now.hasSea || isHigher) {
      now.layer = sea->sortingLayer;
      now.order = sea->sortingOrder;
      now.z = sea->object().position().z;
    }
    now.hasSea = true;
  }
  now.current = style;
  HideDuplicateSeas();
  now.applied.Raise();
}

void SeaWaterStyle::Cycle() {
  const int next = (Saved() + 1) % kStyleCount;
  SetSaved(next);
  Apply(next, false);
  LogInfo("[SeaWaterStyle] Su stili: {} - {}", next, kStyles[next].name);
}

int SeaWaterStyle::Current() {
  return record->current;
}

MaterialPtr SeaWaterStyle::GetMaterial(int style) {
  const std::string_view name = kStyles[style].material;
  return name.empty() ? nullptr : Materials::Load(fmt::format("SeaWater/{}", name));
}

void SeaWaterStyle::SetSaved(int style) {
  Program::Current().preferences.SetInt(PrefKey, style);
}

bool SeaWaterStyle::HasSea() {
  return record->hasSea;
}
int SeaWaterStyle::SeaSortingLayerID() {
  return record->layer;
}
int SeaWaterStyle::SeaSortingOrder() {
  return record->order;
}
float SeaWaterStyle::SeaZ() {
  return record->z;
}
Event<>& SeaWaterStyle::Applied() {
  return record->applied;
}

std::vector<SpriteRenderer*> SeaWaterStyle::FindSeaRenderers() {
  auto renderers = Scene::Current().All<SpriteRenderer>(Object::Which::All);
  std::erase_if(renderers, [](const SpriteRenderer* renderer) {
    const Vec2 size = renderer->LocalBounds().Size();
    return !renderer->sprite || renderer->mode != SpriteMode::Tiled || size.x < kSmallestSea ||
           size.y < kSmallestSea || MapEdgeWall::IsClone(*renderer);
  });
  return renderers;
}

void SeaWaterStyle::HideDuplicateSeas() {
  for (SpriteRenderer* sea : FindSeaRenderers()) {
    const Object* above = sea->object().parent();
    const SpriteRenderer* parent = above ? above->Get<SpriteRenderer>() : nullptr;
    sea->isDrawingSuppressed =
        parent && parent->IsRunning() && !parent->isDrawingSuppressed && AreAlike(*sea, *parent);
  }
}
