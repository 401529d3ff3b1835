#include "game/staff/StaffGate.h"

#include <algorithm>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/TrailData.h"
#include "engine/Object.h"
#include "game/staff/AdminSystem.h"

namespace {

constexpr size_t kLongestDetail = 160;
constexpr std::string_view kGrave[] = {"set_role", "restart", "max_level", "self_god"};

std::string DataOf(const Captain& staff, const Deed& deed) {
  return TrailData({{"op", std::string(deed.operation)},
                    {"staffAcc", staff.account},
                    {"staffName", staff.name},
                    {"target", deed.target},
                    {"detail", ActivityLog::Clip(deed.detail, kLongestDetail)}});
}

}  // namespace

void StaffGate::Run(NetworkComponent& component, CommandRule::Right right, const Deed& deed,
                    const std::function<void()>& body) {
  const Captain staff = Captain::Of(component.object());
  const auto* role = component.Sibling<AdminSystem>();
  const bool isAllowed = role && role->HasRight(right);
  if (deed.operation.empty()) {
    if (isAllowed) body();
    return;
  }
  const std::string operation(deed.operation);
  if (!isAllowed) {
    ServerAuditLog::Log("security.staff_denied", AuditSeverity::Alert, staff.account, staff.name,
                        Format("YETKİSİZ yetkili komutu denemesi: {0} (hedef {1})", operation, deed.target),
                        "system", DataOf(staff, deed));
    return;
  }
  const std::string actor = "staff:" + staff.name;
  const Captain target = deed.target > 0 ? Captain::AtSea(deed.target) : staff;
  ServerAuditLog::Log(
      "staff." + operation,
      std::ranges::count(kGrave, deed.operation) ? AuditSeverity::Alert : AuditSeverity::Notice,
      deed.target > 0 ? deed.target : staff.account, target.name,
      Format("{0} (#{1}) → {2}", staff.name, staff.account, operation) +
          (deed.detail.empty() ? "" : ": " + deed.detail),
      actor, DataOf(staff, deed));
  const auto context = ActivityLog::Context("staff", operation, actor);
  body();
}
