// A named thing in the scene's tree: a ship, an island, a window, a button. It has a place, children, and
// components that do the work.
//
// Build first, activate once: components that are added one by one to an active object are created before
// their siblings exist. Scene::Build and Object::Build take care of that.
//
// What is done to an object after its Destroy does no harm and has no effect: what is added to it, or comes
// below it, is destroyed from the start and never runs.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Vector.h"
#include "engine/Component.h"
#include "engine/Makeup.h"

class Object : public Referable {
 public:
  ~Object();

  Scene& scene() const { return *scene_; }
  const std::string& name() const { return name_; }

  // ---- The tree
  Object* parent() const { return parent_; }
  const std::vector<std::unique_ptr<Object>>& children() const { return children_; }
  Object& AddChild(std::string name);
  // A child that becomes active when `build` has given it all it needs.
  Object& Build(std::string name, const std::function<void(Object&)>& build);
  enum class Keep { LocalPlace, WorldPlace };
  void SetParent(Object* parent, Keep keep = Keep::LocalPlace);
  int SiblingIndex() const;
  void SetSiblingIndex(int index);
  void MoveToFront() { SetSiblingIndex(0); }
  void MoveToEnd() { SetSiblingIndex(INT32_MAX); }
  bool IsBelow(const Object& ancestor) const;
  std::string PathInTree() const;

  // Gone at once: out of the tree and every search. A running method may still finish; memory goes at the
  // frame's end.
  void Destroy();
  void DestroyChildren();
  bool IsDestroyed() const { return IsForgotten(); }

  // ---- Active: an inactive object, and all below it, runs nothing
  void SetActive(bool active);
  bool IsActiveSelf() const { return active_; }
  bool IsActive() const { return activeInTree_; }

  // ---- Place. Position and scale are relative to the parent; rotation is in degrees, counter-clockwise
  Vec3 localPosition() const { return localPosition_; }
  float localRotation() const { return localRotation_; }
  Vec2 localScale() const { return localScale_; }
  void SetLocalPosition(Vec3 position);
  void SetLocalRotation(float degrees);
  void SetLocalScale(Vec2 scale);
  Vec3 position() const { return parent_ ? ToWorld(Vec3{}) : localPosition_; }
  void SetPosition(Vec3 position);
  Vec3 ToWorld(Vec3 local) const;
  Vec3 ToLocal(Vec3 world) const;
  // Rises whenever the object itself is moved, turned or scaled.
  uint32_t moves() const { return moves_; }

  // 0 to 31; physics queries and cameras choose by it. "Default" 0, "Island", "IsoGround" … (see
  // Scene::LayerByName).
  int layer() const { return layer_; }
  void SetLayer(int layer) { layer_ = layer; }

  // ---- Components
  template <class T, class... Arguments>
  T& Add(Arguments&&... arguments) {
    auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
    T& component = *made;
    Insert(std::move(made), ComponentType::Of<T>());
    return component;
  }
  void Remove(Component& component);
  const std::vector<std::unique_ptr<Component>>& components() const { return components_; }

  // The first component of that class, or of one derived from it.
  template <class T>
  T* Get() const {
    const int place = makeup_->PlaceOf<T>([this] { return SearchFor<T>(); });
    return place == Makeup::kNowhere ? nullptr
                                     : CastKnownComponent<T>(components_[static_cast<size_t>(place)].get());
  }
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }
  // On this object or the nearest one above that has it.
  template <class T>
  T* GetUpwards() const {
    for (const Object* at = this; at; at = at->parent_) {
      if (T* found = at->Get<T>()) return found;
    }
    return nullptr;
  }
  enum class Which { ActiveOnly, All };
  // On this object and all below it, parents before their children.
  template <class T>
  std::vector<T*> GetAllBelow(Which which = Which::ActiveOnly) const {
    std::vector<T*> found;
    VisitTree([&](Object& object) {
      if (which == Which::ActiveOnly && !object.IsActive()) return;
      for (const auto& component : object.components_) {
        if (T* cast = CastComponent<T>(component.get())) found.push_back(cast);
      }
    });
    return found;
  }
  template <class T>
  T* GetBelow(Which which = Which::ActiveOnly) const {
    const auto all = GetAllBelow<T>(which);
    return all.empty() ? nullptr : all.front();
  }

  // ---- Finding objects
  // "Name" for a direct child, "A/B/C" for a path below this object; inactive ones included.
  Object* Find(std::string_view path) const;
  // The first with that name anywhere below.
  Object* FindBelow(std::string_view name, Which which = Which::All) const;
  // This object and all below, parents before their children.
  void VisitTree(const std::function<void(Object&)>& visit) const;

 private:
  friend class Scene;
  friend class Physics;
  Object(Scene& scene, std::string name, Object* parent);

  template <class T>
  int SearchFor() const {
    for (size_t place = 0; place < components_.size(); ++place) {
      if (components_[place]->type().Is<T>(*components_[place])) return static_cast<int>(place);
    }
    return Makeup::kNowhere;
  }
  void Insert(std::unique_ptr<Component> component, const ComponentType& type);
  void UpdateActive(bool parentActive);
  void Moved();
  std::vector<std::unique_ptr<Object>>& Siblings() const;

  Scene* scene_;
  std::string name_;
  Object* parent_;
  std::vector<std::unique_ptr<Object>> children_;
  std::vector<std::unique_ptr<Component>> components_;
  Makeup* makeup_;  // of these components
  Vec3 localPosition_;
  Vec2 localScale_ = {1, 1};
  float localRotation_ = 0;
  uint32_t moves_ = 0;
  int layer_ = 0;
  bool active_ = true, activeInTree_ = false;
  bool keptAcrossScenes_ = false;
  bool isSample_ = false;         // of a template: in no search, never active
  bool carriesCollider_ = false;  // on itself or below
  bool isNotedAsMoved_ = false;   // by Physics
};

template <class T>
T* Component::Sibling() const {
  return object_->Get<T>();
}
