#include "common/maps/navigation/SeaGridNav.h"

#include <array>
#include <cmath>
#include <optional>

#include "base/Numbers.h"
#include "common/maps/navigation/Gallop.h"
#include "common/maps/navigation/Lattice.h"
#include "common/maps/navigation/SeaNavGrid.h"

namespace {

constexpr int kFineSearchBudget = 250'000;
constexpr float kFreeSearchRadius = 8;
constexpr float kPocketRadius = 4;

// Free points diagonally around a ship that no collider separates from it, the nearest first.
std::vector<Vec2> FreeDiagonalCandidates(const RouteRequest& request, size_t most, float radius) {
  std::vector<Vec2> found;
  for (float r = SeaGridNav::HalfCell; r <= radius; r += SeaGridNav::HalfCell) {
    for (const Vec2i diagonal : kDiagonals) {
      const Vec2 point = request.from + Vec2(diagonal) * r;
      if (Blocked(request.isBlocked, point)) continue;
      if (SeaGridNav::SegmentHitsSolid(request.from, point, request.isSolid)) continue;
      found.push_back(point);
      if (found.size() == most) return found;
    }
  }
  return found;
}

// A search over the nodes of the world's lattice, for what lies close by.
class CoarseSearch {
 public:
  explicit CoarseSearch(const RouteRequest& request) : isBlocked_(request.isBlocked) {
    const Vec2i low = SeaGridNav::WorldToNode(request.searchBounds.min);
    const Vec2i high = SeaGridNav::WorldToNode(request.searchBounds.max);
    constexpr Vec2i kMargin = {2, 2};
    low_ = low - kMargin;
    high_ = high + kMargin;
    budget_ = std::clamp(request.maxSearchNodes, 1000, 1500);
  }

  bool Find(Vec2 from, Vec2 to, Legs& path) {
    path.clear();
    const auto goal = NearestFree(StartingNode(to));
    const auto start = NearestFree(StartingNode(from));
    if (!goal || !start) return false;
    if (*start == *goal) {
      path = {SeaGridNav::NodeToWorld(*goal)};
      return true;
    }
    for (const Vec2i node : Search(*start, *goal)) path.push_back(SeaGridNav::NodeToWorld(node));
    return !path.empty() && Join(from, path);
  }

 private:
  bool IsInside(Vec2i node) const {
    return node.x >= low_.x && node.y >= low_.y && node.x <= high_.x && node.y <= high_.y;
  }
  bool IsBlocked(Vec2i node) const { return Blocked(isBlocked_, SeaGridNav::NodeToWorld(node)); }

  Vec2i StartingNode(Vec2 world) const {
    const Vec2i cell = SeaGridNav::WorldToCell(world);
    return {std::clamp(2 * cell.x, low_.x, high_.x), std::clamp(2 * cell.y, low_.y, high_.y)};
  }

  std::optional<Vec2i> NearestFree(Vec2i node) const {
    if (!IsBlocked(node)) return node;
    return FirstOnSquares(node, 120, [this](Vec2i candidate) {
      return IsInside(candidate) && ((candidate.x + candidate.y) & 1) == 0 && !IsBlocked(candidate);
    });
  }

  std::vector<Vec2i> Search(Vec2i start, Vec2i goal) const {
    return FindLatticePath(
        start, goal, kDiagonals, budget_,
        [goal](Vec2i at) { return 10 * std::max(std::abs(at.x - goal.x), std::abs(at.y - goal.y)); },
        [](const PathNode& from, Vec2i step) { return step == from.cameFrom ? 11 : 10; },
        [this](Vec2i from, Vec2i to) {
          if (!IsInside(to) || IsBlocked(to)) return false;
          if (IsBlocked({to.x, from.y}) && IsBlocked({from.x, to.y})) return false;
          return !Blocked(isBlocked_, (SeaGridNav::NodeToWorld(from) + SeaGridNav::NodeToWorld(to)) * 0.5f);
        });
  }

  // Leads the ship to the first node, in line with what follows.
  bool Join(Vec2 from, Legs& path) const {
    const Vec2 first = path[0];
    Legs joint;
    if (!SeaGridNav::TryAppendExact45(from, first, joint, isBlocked_,
                                      path.size() > 1 ? path[1] - first : first - from, false)) {
      if (SeaGridNav::IsSegmentClear(from, first, isBlocked_)) return true;
      path.clear();
      return false;
    }
    if (joint.size() == 2) path.insert(path.begin(), joint[0]);
    if (path.size() > 2 && SeaGridNav::IsSameDirection(path[1] - path[0], path[2] - path[1])) {
      path.erase(path.begin() + 1);
    }
    return true;
  }

  const SeaTest& isBlocked_;
  Vec2i low_, high_;
  int budget_;
};

// One move order. The cheap ways are tried before the dear ones.
class RouteSearch {
 public:
  RouteSearch(const RouteRequest& request, Vec2 destination) : request_(request), destination_(destination) {}

  bool Run(Legs& route) {
    const Vec2 ship = request_.from;
    const bool startIsFree = !Blocked(request_.isBlocked, ship);
    if (!startIsFree) starts_ = FreeDiagonalCandidates(request_, 4, kFreeSearchRadius);
    if (starts_.empty()) starts_.push_back(ship);

    for (size_t i = 0; i < starts_.size(); ++i) {
      const Vec2 start = starts_[i];
      const bool mayEscape = i == 0 && startIsFree;
      if (!FindWay(start, mayEscape)) continue;
      route.clear();
      if (start != ship) route.push_back(start);
      route.insert(route.end(), way_.begin(), way_.end());
      if (reached_ && !Blocked(request_.isBlocked, destination_)) {
        SeaGridNav::AppendFinalApproach(route, ship, destination_, request_.isBlocked);
      }
      return true;
    }
    return false;
  }

 private:
  bool FindWay(Vec2 start, bool mayEscape) {
    reached_ = true;
    return FindDirectWay(start) ||
           (request_.preferAnyAngle ? FindWayAroundIslands(start) : FindShortestWay(start)) ||
           FindCoarseWay(start) || FindFineWay(start, mayEscape);
  }

  // An order to where the ship is already has no legs.
  bool BuildGridPath(Vec2 start) {
    return SeaGridNav::BuildGridPath(start, destination_, request_.isBlocked, way_,
                                     request_.zigzagTightness) &&
           !way_.empty();
  }

  bool FindDirectWay(Vec2 start) {
    const bool tryRun =
        !request_.preferAnyAngle || SeaGridNav::IsSegmentClear(start, destination_, request_.isBlocked);
    return (tryRun && BuildGridPath(start)) ||
           SeaGridNav::BuildLinePath(start, destination_, request_.isBlocked, way_, request_.zigzagTightness);
  }

  bool FindWayAroundIslands(Vec2 start) {
    return (request_.grid &&
            SeaGridNav::TryAnyAngleRoute(*request_.grid, start, destination_, request_.isBlocked,
                                         request_.zigzagTightness, way_)) ||
           BuildGridPath(start);
  }

  // Off the shore the corners of land lead to the goal sooner than any search over points.
  bool FindShortestWay(Vec2 start) {
    const SeaNavGrid* grid = request_.grid;
    std::vector<int32_t> nodes;
    if (!grid || !grid->FindPathAnyAngle(grid->PickSafeNode(start, request_.isBlocked),
                                         grid->PickSafeNode(destination_, request_.isBlocked), nodes,
                                         SeaNavGrid::ClearanceSafe)) {
      return false;
    }
    SmoothGridPath(*grid, nodes, start);
    return true;
  }

  bool FindCoarseWay(Vec2 start) {
    Legs path;
    if (!CoarseSearch(request_).Find(start, destination_, path)) return false;
    SeaGridNav::SmoothPolyline(start, path, request_.isBlocked, request_.zigzagTightness, way_);
    return true;
  }

  bool FindFineWay(Vec2 start, bool mayEscape) {
    const SeaNavGrid* grid = request_.grid;
    if (!grid) return false;
    const int32_t from = grid->PickNode(start, request_.isBlocked, -1);
    int32_t goal = -1;
    if (from >= 0) {
      goal = grid->PickNode(destination_, request_.isBlocked, grid->ParityOf(from));
      if (!grid->SameComponent(from, goal)) {
        goal = grid->ClosestReachableNode(destination_, from);
        reached_ = false;
      }
    }
    if (goal < 0 || (!reached_ && goal == from)) {
      if (mayEscape) AddPocketEscapes(*grid, from);
      return false;
    }
    std::vector<int32_t> nodes;
    if (!grid->FindPath(from, goal, kFineSearchBudget, nodes)) return false;
    SmoothGridPath(*grid, nodes, start);
    return true;
  }

  // A ship in a pocket of the grid that the goal cannot be reached from may start from water beside it.
  void AddPocketEscapes(const SeaNavGrid& grid, int32_t pocket) {
    int left = 4;
    for (const Vec2 candidate : FreeDiagonalCandidates(request_, 12, kPocketRadius)) {
      const int32_t node = grid.PickNode(candidate, request_.isBlocked, -1);
      if (node < 0 || grid.SameComponent(node, pocket)) continue;
      starts_.push_back(candidate);
      if (--left == 0) return;
    }
  }

  void SmoothGridPath(const SeaNavGrid& grid, const std::vector<int32_t>& nodes, Vec2 start) {
    const SeaTest unsafe = [&](Vec2 point) { return !grid.IsSafeWorld(point); };
    const int32_t tightness = request_.zigzagTightness;
    GallopAlong(
        start, static_cast<int>(nodes.size()),
        [&](int i) { return grid.NodeToWorld(nodes[static_cast<size_t>(i)]); },
        [&](Vec2 from, Vec2 to, Legs& joined) {
          return SeaGridNav::TryConnect(from, to, unsafe, tightness, joined);
        },
        [&](Vec2 from, Vec2 to, Legs& joined) {
          if (!SeaGridNav::TryConnect(from, to, request_.isBlocked, tightness, joined)) joined = {to};
        },
        way_);
  }

  const RouteRequest& request_;
  Vec2 destination_;
  std::vector<Vec2> starts_;
  Legs way_;
  bool reached_ = true;
};

}  // namespace

bool SeaGridNav::BuildRoute(const RouteRequest& request, Legs& route) {
  route.clear();
  Vec2 destination = request.destination;
  if (request.clampBlockedDestinationToNearestFree) {
    TryFindNearestFreeWorld(request.destination, request.isBlocked, destination, kFreeSearchRadius);
  }
  return RouteSearch(request, destination).Run(route);
}

bool SeaGridNav::TryFindNearestFreeWorld(Vec2 start, const SeaTest& isBlocked, Vec2& result,
                                         float maxRadius) {
  result = start;
  if (!Blocked(isBlocked, start)) return true;
  constexpr float kFullTurn = 6.2832f, kSampleStep = 0.27375f;
  for (float radius = HalfCell; radius <= maxRadius; radius += HalfCell) {
    const int count = std::max(8, ToWhole(std::ceil(radius * kFullTurn / kSampleStep)));
    for (int i = 0; i < count; ++i) {
      const float angle = static_cast<float>(i) * kFullTurn / static_cast<float>(count);
      const Vec2 point = start + Vec2{std::cos(angle), std::sin(angle)} * radius;
      if (isBlocked(point)) continue;
      result = point;
      return true;
    }
  }
  return false;
}

void SeaGridNav::AppendFinalApproach(Legs& route, Vec2 ship, Vec2 target, const SeaTest& isBlocked) {
  if (route.empty()) {
    TryAppendExact45(ship, target, route, isBlocked, target - ship, true);
    return;
  }
  if (Distance(route.back(), target) <= 0.005f) {
    route.back() = target;
    return;
  }
  // Leaves the route at one of its points and goes to the target from there.
  const auto leaveAt = [&](size_t at, bool mayTurnBack) {
    const Vec2 anchor = route[at], incoming = anchor - (at == 0 ? ship : route[at - 1]);
    Legs approach;
    if (!TryAppendExact45(anchor, target, approach, isBlocked, incoming, true) || approach.empty())
      return false;
    const Vec2 outgoing = approach[0] - anchor;
    const bool bothCount = incoming.SquaredLength() > 1e-8f && outgoing.SquaredLength() > 1e-8f;
    if (!mayTurnBack && bothCount && Dot(incoming.Normalized(), outgoing.Normalized()) < 0) return false;
    route.resize(at + 1);
    if (at > 0 && IsSameDirection(incoming, outgoing)) route.pop_back();
    route.insert(route.end(), approach.begin(), approach.end());
    return true;
  };
  const size_t last = route.size() - 1;
  if (last > 0 && leaveAt(last - 1, false)) return;
  leaveAt(last, true);
}
