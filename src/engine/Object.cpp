#include "engine/Object.h"

#include <algorithm>

#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"

Object::Object(Scene& scene, std::string name, Object* parent)
    : scene_(&scene), name_(std::move(name)), parent_(parent), makeup_(&scene.noComponents_) {
  isSample_ = parent && parent->isSample_;
  activeInTree_ = !isSample_ && (!parent || parent->activeInTree_);
  if (parent && parent->IsDestroyed()) Forget();
}

Object::~Object() = default;

// ---- The tree

std::vector<std::unique_ptr<Object>>& Object::Siblings() const {
  return parent_ ? parent_->children_ : scene_->roots_;
}

Object& Object::AddChild(std::string name) {
  children_.push_back(std::unique_ptr<Object>(new Object(*scene_, std::move(name), this)));
  return *children_.back();
}

Object& Object::Build(std::string name, const std::function<void(Object&)>& build) {
  return scene_->Build(std::move(name), build, this);
}

void Object::SetParent(Object* parent, Keep keep) {
  if (IsDestroyed() || parent == parent_ || parent == this || (parent && parent->IsBelow(*this))) return;
  if (parent && parent->IsDestroyed()) return Destroy();
  const Vec3 place = position();
  auto& from = Siblings();
  const auto found =
      std::find_if(from.begin(), from.end(), [this](const auto& each) { return each.get() == this; });
  auto self = std::move(*found);
  from.erase(found);
  parent_ = parent;
  Siblings().push_back(std::move(self));
  if (keep == Keep::WorldPlace)
    SetPosition(place);
  else
    Moved();
  UpdateActive(!parent || parent->activeInTree_);
}

int Object::SiblingIndex() const {
  const auto& siblings = Siblings();
  return static_cast<int>(std::find_if(siblings.begin(), siblings.end(),
                                       [this](const auto& each) { return each.get() == this; }) -
                          siblings.begin());
}

void Object::SetSiblingIndex(int index) {
  if (IsDestroyed()) return;
  auto& siblings = Siblings();
  const int from = SiblingIndex(), to = std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
  const auto at = siblings.begin();
  if (from < to)
    std::rotate(at + from, at + from + 1, at + to + 1);
  else
    std::rotate(at + to, at + from, at + from + 1);
}

bool Object::IsBelow(const Object& ancestor) const {
  for (const Object* at = parent_; at; at = at->parent_) {
    if (at == &ancestor) return true;
  }
  return false;
}

std::string Object::PathInTree() const {
  return parent_ ? parent_->PathInTree() + '/' + name_ : name_;
}

void Object::Destroy() {
  if (IsDestroyed()) return;
  auto& siblings = Siblings();
  const auto found = std::find_if(siblings.rbegin(), siblings.rend(),
                                  [this](const auto& each) { return each.get() == this; });
  auto self = std::move(*found);
  siblings.erase(std::next(found).base());

  std::vector<Component*> components;
  VisitTree([&](Object& object) {
    object.Forget();
    object.activeInTree_ = false;
    for (const auto& component : object.components_) {
      scene_->RemoveFromIndexes(*component);
      component->Forget();
      components.push_back(component.get());
    }
  });
  for (Component* component : components) {
    component->StopAllRoutines();
    scene_->Halt(*component);
  }
  for (Component* component : components) {
    if (component->created_) scene_->Guard(*component, "OnDestroy", [component] { component->OnDestroy(); });
  }
  scene_->destroyedObjects_.push_back(std::move(self));
}

void Object::DestroyChildren() {
  std::vector<Ref<Object>> children;  // they may take each other along
  for (const auto& child : children_) children.emplace_back(*child);
  for (const auto& child : children) {
    if (child) child->Destroy();
  }
}

// ---- Active

void Object::SetActive(bool active) {
  if (active_ == active || IsDestroyed()) return;
  active_ = active;
  UpdateActive(!parent_ || parent_->activeInTree_);
}

void Object::UpdateActive(bool parentActive) {
  const bool now = parentActive && active_ && !isSample_;
  if (now == activeInTree_) return;
  // The whole tree changes before the first callback sees it.
  std::vector<Object*> changed;
  const std::function<void(Object&)> mark = [&](Object& object) {
    object.activeInTree_ = now;
    changed.push_back(&object);
    for (const auto& child : object.children_) {
      if (child->active_ && child->activeInTree_ != now) mark(*child);
    }
  };
  mark(*this);
  if (now) {
    scene_->Activate(*this);
    return;
  }
  std::vector<Ref<Component>> components;
  for (const Object* object : changed) {
    for (const auto& component : object->components_) components.emplace_back(*component);
  }
  for (const Ref<Component>& component : components) {
    if (!component || component->object().activeInTree_) continue;
    component->StopAllRoutines();
    scene_->Halt(*component);
  }
}

// ---- Place

void Object::Moved() {
  ++moves_;
  if (carriesCollider_) Program::Current().physics.NoteMoved(*this);
}

void Object::SetLocalPosition(Vec3 position) {
  localPosition_ = position;
  Moved();
}

void Object::SetLocalRotation(float degrees) {
  localRotation_ = degrees;
  Moved();
}

void Object::SetLocalScale(Vec2 scale) {
  localScale_ = scale;
  Moved();
}

void Object::SetPosition(Vec3 position) {
  SetLocalPosition(parent_ ? parent_->ToLocal(position) : position);
}

Vec3 Object::ToWorld(Vec3 local) const {
  const Vec2 turned = Rotate(local.Flat() * localScale_, localRotation_);
  const Vec3 outside = localPosition_ + Vec3(turned, local.z);
  return parent_ ? parent_->ToWorld(outside) : outside;
}

Vec3 Object::ToLocal(Vec3 world) const {
  const Vec3 outside = (parent_ ? parent_->ToLocal(world) : world) - localPosition_;
  const Vec2 turned = Rotate(outside.Flat(), -localRotation_);
  return {localScale_.x == 0 ? 0 : turned.x / localScale_.x,
          localScale_.y == 0 ? 0 : turned.y / localScale_.y, outside.z};
}

// ---- Components

void Object::Insert(std::unique_ptr<Component> component, const ComponentType& type) {
  Component& added = *component;
  added.object_ = this;
  added.type_ = &type;
  components_.push_back(std::move(component));
  makeup_ = &makeup_->With(type);
  if (isSample_) return;
  if (IsDestroyed()) return added.Forget();
  scene_->AddToIndexes(added);
  if (!activeInTree_) return;
  scene_->Create(added);
  scene_->Run(added);
}

void Object::Remove(Component& component) {
  if (component.IsDestroyed()) return;
  const auto found = std::find_if(components_.begin(), components_.end(),
                                  [&](const auto& each) { return each.get() == &component; });
  if (found == components_.end()) return;
  auto removed = std::move(*found);
  components_.erase(found);
  makeup_ = &scene_->noComponents_;
  for (const auto& left : components_) makeup_ = &makeup_->With(left->type());
  scene_->RemoveFromIndexes(component);
  component.Forget();
  component.StopAllRoutines();
  scene_->Halt(component);
  if (component.created_) scene_->Guard(component, "OnDestroy", [&component] { component.OnDestroy(); });
  scene_->destroyedComponents_.push_back(std::move(removed));
}

// ---- Finding

void Object::VisitTree(const std::function<void(Object&)>& visit) const {
  visit(const_cast<Object&>(*this));
  for (size_t i = 0; i < children_.size(); ++i) children_[i]->VisitTree(visit);
}

Object* Object::Find(std::string_view path) const {
  const size_t slash = path.find('/');
  const std::string_view first = path.substr(0, slash);
  for (const auto& child : children_) {
    if (child->name_ != first) continue;
    if (slash == path.npos) return child.get();
    if (Object* found = child->Find(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

Object* Object::FindBelow(std::string_view name, Which which) const {
  for (const auto& child : children_) {
    if (which == Which::ActiveOnly && !child->activeInTree_) continue;
    if (child->name_ == name) return child.get();
    if (Object* found = child->FindBelow(name, which)) return found;
  }
  return nullptr;
}
