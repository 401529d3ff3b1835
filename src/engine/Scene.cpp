/*
 * Keeps the trees of objects and calls their components at the right moments. Activate leads to
 * Create and Run, which enters a component into the visit lists and, before its first start, into
 * toStart_; the frame methods empty toStart_ and then walk their list, and Halt takes the
 * component out again. Callbacks may add or destroy things midway, so changes are held back: those
 * of a visited list until Settle, memory until FreeDestroyed, a new scene until LoadPending. Class
 * indexes and visit lists stay sorted, so a binary search finds a component.
 */
#include "engine/Scene.h"

#include <algorithm>

#include "base/Format.h"

// ---- VisitList

void VisitList::Add(Component& component, int group) {
  const Entry entry{group, component.id(), &component};
  if (visiting_) {
    // Inserting now would shift the entries under the running visit.
    arrived_.push_back(entry);
    return;
  }
  entries_.insert(std::upper_bound(entries_.begin(), entries_.end(), entry), entry);
}

// Needs the group that was given to Add, because the binary search looks for the entry by group
// and id.
void VisitList::Remove(Component& component, int group) {
  std::erase_if(arrived_, [&component](const Entry& entry) { return entry.component == &component; });
  const auto found =
      std::lower_bound(entries_.begin(), entries_.end(), Entry{group, component.id(), nullptr});
  if (found == entries_.end() || found->component != &component) return;
  if (visiting_) {
    // A gap keeps the other entries in their places until the visit is over. A component put back
    // during the same visit has both this gap and a new entry in arrived_.
    found->component = nullptr;
    hasGaps_ = true;
  } else {
    entries_.erase(found);
  }
}

// Closes the gaps and merges the arrivals with a single sort. It moves entries, so no visit may be
// under way.
void VisitList::Settle() {
  if (std::exchange(hasGaps_, false))
    std::erase_if(entries_, [](const Entry& entry) { return !entry.component; });
  if (arrived_.empty()) return;
  entries_.insert(entries_.end(), arrived_.begin(), arrived_.end());
  arrived_.clear();
  std::sort(entries_.begin(), entries_.end());
}

// ---- Objects

Scene::~Scene() {
  // Objects are destroyed first and freed afterwards, so callbacks during the destruction still
  // find the memory of the others.
  DestroyAll();
  FreeDestroyed();
}

Object& Scene::Add(std::string name) {
  // While the scene is leaving, a new object goes straight to the destroyed ones. The caller gets
  // a usable reference, but the object stays inactive, and the loop in DestroyAll can't be kept
  // going by callbacks that add roots.
  auto& home = isLeaving_ ? destroyedObjects_ : roots_;
  home.push_back(std::unique_ptr<Object>(new Object(*this, std::move(name), nullptr)));
  Object& object = *home.back();
  if (isLeaving_) {
    object.Forget();
    object.activeInTree_ = false;
  }
  return object;
}

Object& Scene::Build(std::string name, const std::function<void(Object&)>& build, Object* parent) {
  Object& object = parent ? parent->AddChild(std::move(name)) : Add(std::move(name));
  // Run refuses components of an inactive object, so none is switched on before the whole object
  // is put together.
  object.SetActive(false);
  try {
    build(object);
  } catch (...) {
    object.Destroy();  // nobody wants half of it
    throw;
  }
  object.SetActive(true);
  return object;
}

Object* Scene::FindByName(std::string_view name, Object::Which which) const {
  for (const auto& root : roots_) {
    // An inactive root is skipped with its whole tree. Otherwise the search goes depth first, and
    // the first match wins.
    if (which == Object::Which::ActiveOnly && !root->IsActive()) continue;
    if (root->name() == name) return root.get();
    if (Object* found = root->FindBelow(name, which)) return found;
  }
  return nullptr;
}

// ---- Finding components by class

const std::vector<Component*>& Scene::MakeIndex(int number, Matches matches) {
  ClassIndex& index = indexes_[number];
  index.matches = matches;
  // The first who asks may do so in the middle of a battle: each makeup is looked through once.
  std::unordered_map<const Makeup*, std::vector<size_t>> places;
  for (const auto& root : roots_) {
    root->VisitTree([&](Object& object) {
      const auto& components = object.components();
      const auto [found, isNew] = places.try_emplace(object.makeup_);
      // Objects with the same makeup have the same classes in the same places, so only the first
      // of them is tested. For a thousand objects of one makeup with six components, that is six
      // tests instead of six thousand.
      for (size_t place = 0; isNew && place < components.size(); ++place) {
        if (matches(*components[place])) found->second.push_back(place);
      }
      for (const size_t place : found->second) index.components.push_back(components[place].get());
    });
  }
  // The walk yields tree order, but PlaceOf searches by id.
  std::sort(index.components.begin(), index.components.end(),
            [](const Component* a, const Component* b) { return a->id() < b->id(); });
  // The lists remembered for each type don't know the new index yet; IndexesOf fills them again
  // when asked.
  indexesByType_.clear();
  return index.components;
}

// Remembers for each type which indexes it belongs to. The first component of a type answers for
// all of them, so a match may depend on nothing but the type.
const std::vector<int>& Scene::IndexesOf(const Component& component) {
  const auto [entry, isNew] = indexesByType_.try_emplace(&component.type());
  if (isNew) {
    for (const auto& [number, index] : indexes_) {
      if (index.matches(component)) entry->second.push_back(number);
    }
  }
  return entry->second;
}

namespace {

// Gives the place where the component is or would be inserted, which may be the end or hold
// another one. Whoever removes must therefore compare.
auto PlaceOf(std::vector<Component*>& components, const Component& component) {
  return std::lower_bound(components.begin(), components.end(), component.id(),
                          [](const Component* each, uint64_t id) { return each->id() < id; });
}

}  // namespace

void Scene::AddToIndexes(Component& component) {
  for (const int number : IndexesOf(component)) {
    auto& components = indexes_[number].components;
    components.insert(PlaceOf(components, component), &component);
  }
}

void Scene::RemoveFromIndexes(Component& component) {
  for (const int number : IndexesOf(component)) {
    auto& components = indexes_[number].components;
    const auto found = PlaceOf(components, component);
    if (found != components.end() && *found == &component) components.erase(found);
  }
}

// ---- The life of components

void Scene::Activate(Object& object) {
  // Gathered beforehand as references that can become empty, because the callbacks below may
  // destroy components or change the tree.
  std::vector<Ref<Component>> components;
  object.VisitTree([&](Object& each) {
    if (!each.IsActive()) return;
    for (const auto& component : each.components()) components.emplace_back(*component);
  });
  // Two passes: OnCreate has run for the whole tree before this method switches on the first
  // component, so OnEnable can rely on its neighbours.
  for (const auto& component : components) {
    if (component && component->object().IsActive()) Create(*component);
  }
  for (const auto& component : components) {
    if (component) Run(*component);
  }
}

void Scene::Create(Component& component) {
  // Marked before the call, so OnCreate is not entered again if it leads back here.
  if (std::exchange(component.created_, true)) return;
  Guard(component, "OnCreate", [&component] { component.OnCreate(); });
}

void Scene::Run(Component& component) {
  if (component.running_ || !component.enabled_ || component.IsDestroyed() || !component.object().IsActive())
    return;
  // Switched on by a sibling before its own turn came.
  Create(component);
  // OnCreate may have switched the component on already, destroyed it or made its object inactive.
  if (component.running_ || component.IsDestroyed() || !component.object().IsActive()) return;
  // Set, together with the list entries, before OnEnable: if that switches the component off
  // again, Halt finds everything to undo.
  component.running_ = true;
  const ComponentType& type = component.type();
  if (type.runsEachFrame) frame_.Add(component);
  if (type.runsAfterFrame) afterFrame_.Add(component, type.afterFrameOrder);
  if (type.runsEachStep) fixedStep_.Add(component);
  if (!component.started_) toStart_.emplace_back(component);
  Guard(component, "OnEnable", [&component] { component.OnEnable(); });
}

void Scene::Halt(Component& component) {
  // Cleared before OnDisable, so a nested call returns at once and OnDisable runs once for each
  // time the component was switched on.
  if (!std::exchange(component.running_, false)) return;
  const ComponentType& type = component.type();
  if (type.runsEachFrame) frame_.Remove(component);
  if (type.runsAfterFrame) afterFrame_.Remove(component, type.afterFrameOrder);
  if (type.runsEachStep) fixedStep_.Remove(component);
  Guard(component, "OnDisable", [&component] { component.OnDisable(); });
}

void Scene::StartNew() {
  // OnStart may switch on further components. They are queued in the emptied list and started in
  // the next round, still before the callbacks of this phase.
  while (!toStart_.empty()) {
    for (const auto& component : std::exchange(toStart_, {})) {
      // A component switched off before its start keeps started_ false, and Run queues it again
      // later. If it goes off and on before this point it is queued twice, and the mark lets
      // OnStart run once.
      if (!component || !component->running_ || std::exchange(component->started_, true)) continue;
      Guard(*component, "OnStart", [&component] { component->OnStart(); });
    }
  }
}

// ---- The frame

void Scene::RunFixedStep() {
  StartNew();
  fixedStep_.ForEach([this](Component& component) {
    Guard(component, "OnFixedStep", [&component] { component.OnFixedStep(); });
  });
}

void Scene::RunFrame() {
  StartNew();
  frame_.ForEach(
      [this](Component& component) { Guard(component, "OnFrame", [&component] { component.OnFrame(); }); });
}

void Scene::RunAfterFrame() {
  // A component switched on during RunFrame gets its OnStart here, before its first OnAfterFrame.
  StartNew();
  afterFrame_.ForEach([this](Component& component) {
    Guard(component, "OnAfterFrame", [&component] { component.OnAfterFrame(); });
  });
}

void Scene::FreeDestroyed() {
  destroyedObjects_.clear();
  destroyedComponents_.clear();
}

void Scene::Quit() {
  for (Component* component : All<Component>(Object::Which::All)) {
    // An earlier OnQuit may have destroyed this one.
    if (!component->IsDestroyed()) Guard(*component, "OnQuit", [component] { component->OnQuit(); });
  }
}

void Scene::DestroyAll() {
  // Stays set, unlike in LoadPending: no new root can take hold after this.
  isLeaving_ = true;
  while (!roots_.empty()) roots_.back()->Destroy();
}

// ---- Templates

void Scene::RegisterTemplate(std::string name, Builder build) {
  // The sample is left empty; TemplateSample builds it when first asked.
  templates_.Set(name, std::make_shared<Template>(Template{std::move(build), nullptr}));
}

std::vector<std::string> Scene::TemplateNames() const {
  std::vector<std::string> names;
  for (const auto& [name, entry] : templates_) names.push_back(name);
  return names;
}

void Scene::BuildFrom(std::string_view name, Object& object) {
  const auto* found = templates_.Find(name);
  if (!found) throw std::invalid_argument("no template is named " + std::string(name));
  const std::shared_ptr<Template> source = *found;  // the builder may register others
  source->build(object);
}

// The builder already finds the position set, and prepare comes last but before activation, so
// OnCreate sees what it changed. An unknown name throws inside Build, which destroys the empty
// object again.
Object& Scene::Instantiate(std::string_view name, Vec3 position, Object* parent, const Builder& prepare) {
  return Build(
      std::string(name),
      [&](Object& object) {
        object.SetLocalPosition(position);
        BuildFrom(name, object);
        if (prepare) prepare(object);
      },
      parent);
}

const Object& Scene::TemplateSample(std::string_view name) {
  const auto* found = templates_.Find(name);
  if (!found) throw std::invalid_argument("no template is named " + std::string(name));
  const std::shared_ptr<Template> source = *found;
  if (!source->sample) {
    // The sample stands outside roots_, so FindByName does not meet it. It is marked inactive
    // before the builder runs, so Run refuses its components.
    source->sample.reset(new Object(*this, std::string(name), nullptr));
    source->sample->isSample_ = true;
    source->sample->activeInTree_ = false;
    source->build(*source->sample);
  }
  return *source->sample;
}

// ---- Scenes

void Scene::RegisterScene(std::string name, std::function<void(Scene&)> build) {
  scenes_.Set(name, std::move(build));
}

// An empty name takes back what would be loaded after this frame.
void Scene::Load(std::string name) {
  // Checked here so that the error reaches whoever asked for the scene; an earlier request then
  // stays in force.
  if (!name.empty() && !scenes_.Contains(name)) throw std::invalid_argument("no scene is named " + name);
  pendingScene_ = std::move(name);
}

void Scene::KeepAcrossScenes(Object& object) {
  // LoadPending reads the mark on roots only: a marked child still goes with its unmarked root.
  object.keptAcrossScenes_ = true;
}

void Scene::LoadPending() {
  if (pendingScene_.empty()) return;
  // Destroying changes roots_, and one root may take another with it, so the leaving ones are
  // gathered first as references that can become empty.
  std::vector<Ref<Object>> leaving;
  for (const auto& root : roots_) {
    if (!root->keptAcrossScenes_) leaving.emplace_back(*root);
  }
  isLeaving_ = true;
  for (const auto& object : leaving) {
    if (object) object->Destroy();
  }
  // Must be reset before the scene is built, or its new roots would count as destroyed.
  isLeaving_ = false;
  // Emptied before the builder runs, so that a Load from the builder or a listener is kept for the
  // next call.
  currentName_ = std::exchange(pendingScene_, {});
  (*scenes_.Find(currentName_))(*this);
  sceneLoaded.Raise(currentName_);
  sceneStarted.Raise();
}

int Scene::LayerByName(std::string_view name) {
  // The place in this list is the layer's number, so the order matters: "Ship" gives 3.
  constexpr std::string_view kLayers[] = {"Default", "Island", "IsoGround", "Ship", "UI"};
  for (int i = 0; i < static_cast<int>(std::size(kLayers)); ++i) {
    if (kLayers[i] == name) return i;
  }
  throw std::invalid_argument("no layer is named " + std::string(name));
}

// ---- As text

std::string Scene::Describe(const Object* below) const {
  // Writes a line for each object, parents before children, indented by two spaces a level. The
  // "[off]" after the place tells of the object's own switch, not of an inactive parent; after a
  // component's name it means that component.
  std::string text;
  const std::function<void(const Object&, int)> describe = [&](const Object& object, int depth) {
    // Components first: one that decides on the object's place may only now do so.
    std::string components;
    for (const auto& component : object.components()) {
      components += ' ' + std::string(component->TypeName());
      if (!component->IsEnabled()) components += "[off]";
      if (const std::string more = component->Describe(); !more.empty()) components += '{' + more + '}';
    }
    const Vec3 place = object.localPosition();
    text += std::string(static_cast<size_t>(depth) * 2, ' ') + object.name() +
            Format(" ({0:0.##}, {1:0.##})", place.x, place.y) + (object.IsActiveSelf() ? "" : " [off]") +
            components + '\n';
    for (const auto& child : object.children()) describe(*child, depth + 1);
  };
  if (below) {
    describe(*below, 0);
  } else {
    for (const auto& root : roots_) describe(*root, 0);
  }
  return text;
}
