#include "engine/Ref.h"

#include <atomic>

Referable::Referable() {
  static std::atomic<uint64_t> lastId = 0;
  id_ = ++lastId;
}

Referable::Life* Referable::ShareLife() {
  if (!life_) life_ = new Life{id_, 1, !forgotten_};  // the first count is this object's own
  ++life_->refs;
  return life_;
}

void Referable::Forget() {
  forgotten_ = true;
  if (!life_) return;
  life_->alive = false;
  if (--life_->refs == 0) delete life_;
  life_ = nullptr;
}
