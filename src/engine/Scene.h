// All objects of a running program, in one tree, and what runs on them each frame.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/OrderedMap.h"
#include "engine/Event.h"
#include "engine/Object.h"

// The running components that want one of the per-frame callbacks, in their order.
class VisitList {
 public:
  void Add(Component& component, int group = 0);
  void Remove(Component& component, int group = 0);
  // Those that come during a visit are visited from the next one on.
  template <class Visit>
  void ForEach(Visit visit) {
    visiting_ = true;
    for (size_t i = 0; i < entries_.size(); ++i) {
      if (entries_[i].component) visit(*entries_[i].component);
    }
    visiting_ = false;
    Settle();
  }

 private:
  struct Entry {
    int group;
    uint64_t id;
    Component* component;  // null once it has left during a visit
    bool operator<(const Entry& other) const {
      return std::pair(group, id) < std::pair(other.group, other.id);
    }
  };
  void Settle();

  std::vector<Entry> entries_, arrived_;
  bool visiting_ = false, hasGaps_ = false;
};

class Scene {
 public:
  Scene() = default;
  ~Scene();
  Scene(const Scene&) = delete;
  static Scene& Current();

  // ---- Objects
  const std::vector<std::unique_ptr<Object>>& roots() const { return roots_; }
  Object& Add(std::string name);
  // An object that becomes active when `build` has given it all it needs.
  Object& Build(std::string name, const std::function<void(Object&)>& build, Object* parent = nullptr);
  // The first object with that name anywhere; active ones only, unless said otherwise.
  Object* FindByName(std::string_view name, Object::Which which = Object::Which::ActiveOnly) const;

  // All components of a class and those derived from it, in the order of their creation.
  template <class T>
  std::vector<T*> All(Object::Which which = Object::Which::ActiveOnly) {
    std::vector<T*> found;
    for (Component* component : Index<T>()) {
      if (which == Object::Which::All || component->object().IsActive())
        found.push_back(CastComponent<T>(component));
    }
    return found;
  }
  // The first of them: most managers and windows exist once.
  template <class T>
  T* First(Object::Which which = Object::Which::ActiveOnly) {
    for (Component* component : Index<T>()) {
      if (which == Object::Which::All || component->object().IsActive()) return CastComponent<T>(component);
    }
    return nullptr;
  }

  // ---- Templates: named builders. A copy runs the builder again; nothing clones live objects.
  using Builder = std::function<void(Object&)>;
  void RegisterTemplate(std::string name, Builder build);
  bool HasTemplate(std::string_view name) const { return templates_.Contains(name); }
  std::vector<std::string> TemplateNames() const;
  // The copy has its place before its components are created, and the template's name. `prepare` may give its
  // components values before they run.
  Object& Instantiate(std::string_view name, Vec3 position = {}, Object* parent = nullptr,
                      const Builder& prepare = {});
  // Gives an object everything that a template has: for templates that add to another.
  void BuildFrom(std::string_view name, Object& object);
  // One inactive copy that never runs, to ask what a template has.
  const Object& TemplateSample(std::string_view name);

  // ---- Scenes: what the program shows now, "Login" or the play screen
  void RegisterScene(std::string name, std::function<void(Scene&)> build);
  bool HasScene(std::string_view name) const { return scenes_.Contains(name); }
  // Happens between frames: everything goes that is not kept, the new scene's objects are built, then
  // sceneLoaded.
  void Load(std::string name);
  const std::string& currentName() const { return currentName_; }
  void KeepAcrossScenes(Object& object);
  // A new object with this component that is there as long as the program.
  template <class T>
  T& AddLasting(std::string name) {
    Object& object = Add(std::move(name));
    KeepAcrossScenes(object);
    return object.Add<T>();
  }
  // What is made while a scene goes, such as the loot of its ships, goes with it.
  Event<const std::string&> sceneLoaded;
  // After everyone has heard of the new scene: its networked objects start.
  Event<> sceneStarted;

  // ---- Layers
  static int LayerByName(std::string_view name);

  // The tree as text: names, places, states, and what components say of themselves.
  std::string Describe(const Object* below = nullptr) const;

  // ---- For the frame loop
  void RunFixedStep();
  void RunFrame();
  void RunAfterFrame();
  void LoadPending();
  void FreeDestroyed();
  void Quit();
  void DestroyAll();

 private:
  friend class Object;
  friend class Component;

  template <class T>
  const std::vector<Component*>& Index() {
    const int number = ClassNumber<T>();
    const auto found = indexes_.find(number);
    if (found != indexes_.end()) return found->second.components;
    return MakeIndex(number, [](const Component& component) { return component.type().Is<T>(component); });
  }
  using Matches = bool (*)(const Component&);
  const std::vector<Component*>& MakeIndex(int number, Matches matches);
  void AddToIndexes(Component& component);
  void RemoveFromIndexes(Component& component);
  const std::vector<int>& IndexesOf(const Component& component);

  void Activate(Object& object);
  void Create(Component& component);
  void Run(Component& component);
  void Halt(Component& component);
  void StartNew();
  // A component that throws is logged; the frame goes on.
  template <class Call>
  void Guard(const Component& component, std::string_view callback, Call call) {
    try {
      call();
    } catch (const std::exception& error) {
      LogError("[{}] {} failed: {}", component.TypeName(), callback, error.what());
    }
  }

  struct ClassIndex {
    Matches matches;
    std::vector<Component*> components;  // by id, which is the order of creation
  };
  struct Template {
    Builder build;
    std::unique_ptr<Object> sample;
  };

  Makeup noComponents_;  // and from there all others; the objects below point to them
  std::vector<std::unique_ptr<Object>> roots_;
  std::vector<std::unique_ptr<Object>> destroyedObjects_;
  std::vector<std::unique_ptr<Component>> destroyedComponents_;
  std::unordered_map<int, ClassIndex> indexes_;
  std::unordered_map<const ComponentType*, std::vector<int>> indexesByType_;
  VisitList frame_, afterFrame_, fixedStep_;
  std::vector<Ref<Component>> toStart_;
  OrderedMap<std::string, std::shared_ptr<Template>> templates_;
  OrderedMap<std::string, std::function<void(Scene&)>> scenes_;
  std::string currentName_, pendingScene_;
  bool isLeaving_ = false;
};
