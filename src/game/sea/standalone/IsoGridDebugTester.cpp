#include "game/sea/standalone/IsoGridDebugTester.h"

#include "base/Log.h"
#include "common/maps/IsoGridBridge.h"
#include "engine/Input.h"
#include "render/Camera.h"

void IsoGridDebugTester::OnFrame() {
  const Input& input = Input::Current();
  if (!input.ButtonWentDown(0)) return;
  const Camera* view = camera ? camera.Get() : Camera::Main();
  if (!view) return LogWarning("[IsoGridDebugTester] Kamera bulunamadı.");
  IsoGridBridge* tiles = IsoGridBridge::Instance();
  if (!tiles) {
    return LogWarning(
        "[IsoGridDebugTester] IsoGridBridge.Instance yok — sahnede IsoGridBridge kurulu mu, Grid alanı "
        "atanmış mı kontrol et.");
  }
  const Vec2i cell = tiles->WorldToCell(view->ToGround(input.mouse));
  const Vec2 middle = tiles->CellToWorldCenter(cell);
  LogInfo("[IsoGridDebugTester] Hücre {}/{}, merkezi {:.2f}/{:.2f}, {}", cell.x, cell.y, middle.x, middle.y,
          tiles->IsBlocked(cell) ? "engelli" : "boş");
}
