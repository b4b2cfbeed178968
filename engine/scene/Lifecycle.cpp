#include "engine/scene/Lifecycle.h"

#include <unordered_set>

#include "engine/scene/Scene.h"
#include "engine/scene/SlicedJob.h"

namespace engine {
namespace {

using CallOrder = Lifecycle::CallOrder;

// Stores the call order beside the component. A city enables tens of thousands of components at once, and looking up
// their order for each comparison would take a whole frame.
struct Entry {
  CallOrder order;
  Component* component;
  auto operator<=>(const Entry& other) const { return order <=> other.order; }
};

// Sorts components into call order. Returns references, because a handler may destroy components that come after it.
std::vector<Ref<Component>> SortedRefs(std::vector<Entry> entries) {
  std::sort(entries.begin(), entries.end());
  std::vector<Ref<Component>> components;
  for (const Entry& entry : entries) components.push_back(entry.component);
  return components;
}

// Sliced work may be suspended between two handlers, but not inside one.
template <class Components, class F>
void HandleEach(const Components& components, F&& call) {
  for (const auto& component : components) {
    SlicedJob::YieldPoint();
    const SlicedJob::Uninterrupted handler;
    if (component) call(&*component);
  }
}

// The components that are called in one phase, in call order. Merge() adds new ones, after their OnStart.
struct PhaseList {
  std::vector<Entry> entries, added;
  bool hasGaps = false;  // removed components are null until the next Merge()

  void Merge() {
    if (hasGaps) std::erase_if(entries, [](const Entry& e) { return !e.component; });
    hasGaps = false;
    if (added.empty()) return;
    std::sort(added.begin(), added.end());
    const size_t middle = entries.size();
    entries.insert(entries.end(), added.begin(), added.end());
    std::inplace_merge(entries.begin(), entries.begin() + long(middle), entries.end());
    added.clear();
  }
  void Remove(CallOrder order) {
    std::erase_if(added, [&](const Entry& e) { return e.order == order; });
    const auto at = std::ranges::lower_bound(entries, order, {}, &Entry::order);
    if (at != entries.end() && at->order == order) {
      at->component = nullptr;
      hasGaps = true;
    }
  }
};

// The handlers that are called every frame or fixed step. Each has its own list of components.
struct Phase {
  Handler handler;
  void (Component::*call)();
};
constexpr Phase phases[] = {{Handler::FixedUpdate, &Component::OnFixedUpdate},
                            {Handler::Update, &Component::OnUpdate},
                            {Handler::LateUpdate, &Component::OnLateUpdate}};

struct World {
  uint64_t componentCount = 0;  // number of components created so far
  // Entries are never removed, since detail::Lists points to them
  std::unordered_map<const Type*, std::vector<Component*>> byType;
  std::vector<const Type*> types;           // in order of first use, so that searches give the same result in every run
  PhaseList phaseLists[std::size(phases)];  // one list for each of `phases`
  std::vector<Entry> starting;              // their OnStart is due
  std::vector<SceneObject*> destroyedObjects;
  std::vector<std::unique_ptr<Component>> destroyedComponents;
  const Scene* heldBack = nullptr;         // see HoldBack()
  std::vector<Component*> heldComponents;  // enabled components of `heldBack`
};
World& TheWorld() {
  static World* world = new World;
  return *world;
}

// To save time, Transforms and Rects get no OnStart and no per-frame calls, and deactivating their object doesn't call
// OnDisable: they make up half of all components in a city.
bool IsTransform(const Component& component) { return &component == component.object->transform; }

}  // namespace

void Lifecycle::Failed(const Component& component, std::string_view what) {
  // Rethrows the current exception, so that Guard() logs it.
  Guard(fmt::format("{} of {} on {}", what, component.GetType().name, component.object->Path()), [] { throw; });
}

void Lifecycle::Added(Component* component) {
  component->sequence = ++TheWorld().componentCount;
  auto& all = TheWorld().byType[&component->GetType()];
  if (all.empty() && !Contains(TheWorld().types, &component->GetType()))
    TheWorld().types.push_back(&component->GetType());
  all.push_back(component);
}

void detail::EachComponent(const std::function<bool(const Type&, const std::vector<Component*>&)>& visit) {
  const World& world = TheWorld();
  for (size_t i = 0; i < world.types.size(); ++i)
    if (!visit(*world.types[i], world.byType.at(world.types[i]))) return;
}

const std::vector<const std::vector<Component*>*>& detail::Lists::Now() {
  const World& world = TheWorld();
  for (; checkedTypes < world.types.size(); ++checkedTypes)
    if (fits(*world.types[checkedTypes])) found.push_back(&world.byType.at(world.types[checkedTypes]));
  return found;
}

void Lifecycle::HoldBack(const Scene* scene) {
  TheWorld().heldBack = scene;
  if (!scene)
    for (Component* component : std::exchange(TheWorld().heldComponents, {})) Join(component);
}

void Lifecycle::Join(Component* component) {
  if (IsTransform(*component)) return;
  if (TheWorld().heldBack && component->object->GetScene() == TheWorld().heldBack)
    return void(TheWorld().heldComponents.push_back(component));
  const CallOrder order = CallOrderOf(*component);
  for (size_t i = 0; i < std::size(phases); ++i)
    if (component->Handles(phases[i].handler)) TheWorld().phaseLists[i].added.push_back({order, component});
  if (!component->started) TheWorld().starting.push_back({order, component});
}

void Lifecycle::Leave(Component* component) {
  if (IsTransform(*component)) return;
  const CallOrder order = CallOrderOf(*component);
  for (size_t i = 0; i < std::size(phases); ++i)
    if (component->Handles(phases[i].handler)) TheWorld().phaseLists[i].Remove(order);
  std::erase_if(TheWorld().starting, [&](const Entry& e) { return e.component == component; });
  std::erase(TheWorld().heldComponents, component);
}

void Lifecycle::Wake(Component* component) {
  if (component->awake || !component->Alive() || !component->Active()) return;
  component->awake = true;
  Join(component);
  Guarded(component, "OnEnable", [&] { component->OnEnable(); });
}

void Lifecycle::Sleep(Component* component) {
  if (!component->awake) return;
  component->awake = false;
  component->subscriptionOwner.reset();
  Leave(component);
  Guarded(component, "OnDisable", [&] { component->OnDisable(); });
}

void Lifecycle::Refresh(const std::vector<SceneObject*>& trees) {
  std::vector<Entry> toWake, toSleep;
  const std::function<void(SceneObject*)> visit = [&](SceneObject* o) {
    const bool wasActive = o->active;
    o->active = o->activeSelf && !o->asleep && (!o->parent || o->parent->active);
    if (!wasActive && !o->active) return;
    for (const auto& c : o->components) {
      if (!c->Alive() || (c->awake && IsTransform(*c))) continue;  // transforms stay awake
      if (!o->active)
        toSleep.push_back({CallOrderOf(*c), c.get()});
      else if (!c->created || (!c->awake && c->enabled))
        toWake.push_back({CallOrderOf(*c), c.get()});
    }
    for (SceneObject* child : o->children) visit(child);
  };
  for (SceneObject* tree : trees) visit(tree);

  // Handlers may activate, deactivate and destroy objects, so each step checks again what still applies.
  const auto sleeping = SortedRefs(std::move(toSleep)), waking = SortedRefs(std::move(toWake));
  for (const auto& c : sleeping) {
    if (!c || c->object->Active()) continue;
    Sleep(c.Get());
    if (c) Routines::Stop(c.Get());
  }
  HandleEach(waking, [](Component* c) {
    if (c->created || !c->object->Active()) return;
    c->created = true;
    Guarded(c, "OnCreate", [&] { c->OnCreate(); });
  });
  HandleEach(waking, Wake);
}

void Lifecycle::Begin(Component* component) {
  const Ref<Component> self = component;
  component->created = true;
  Guarded(component, "OnCreate", [&] { component->OnCreate(); });
  if (self) Wake(component);
}

void Lifecycle::Enabled(Component* component) {
  if (!component->object || !component->object->Active() || !component->created) return;
  if (component->enabled)
    Wake(component);
  else
    Sleep(component);
}

void Lifecycle::RunStarts() {
  while (!TheWorld().starting.empty())
    for (const auto& c : SortedRefs(std::exchange(TheWorld().starting, {})))
      if (c && c->awake && !c->started) {
        c->started = true;
        Guarded(c.Get(), "OnStart", [&] { c->OnStart(); });
      }
  for (PhaseList& list : TheWorld().phaseLists) list.Merge();
}

void Lifecycle::RunPhase(Handler handler) {
  const Phase* const phase = std::ranges::find(phases, handler, &Phase::handler);
  const PhaseList& list = TheWorld().phaseLists[phase - phases];
  for (size_t i = 0, n = list.entries.size(); i < n; ++i) {
    Component* c = list.entries[i].component;
    if (!c || !c->Alive()) continue;
    Guarded(c, NameOf(handler), [&] { (c->*phase->call)(); });
  }
}

std::vector<Component*> Lifecycle::InOrder(Handler handler) {
  std::vector<Component*> found;
  for (const Type* type : TheWorld().types)
    if (type->handlers >> int(handler) & 1)
      for (Component* c : TheWorld().byType[type])
        if (c->created) found.push_back(c);
  std::sort(found.begin(), found.end(), ComesFirst);
  return found;
}

// References become null at once, but OnDisable and OnDestroy only run at the end of the frame.
void Lifecycle::Destroy(Object* target) {
  if (!target || !target->Alive()) return;
  if (SceneObject* object = dynamic_cast<SceneObject*>(target)) {
    object->Visit([](SceneObject& o) {
      for (const auto& c : o.components) {
        Routines::Stop(c.get());
        c->Retire();
      }
      o.Retire();
      return true;
    });
    std::erase(Siblings(object), object);
    TheWorld().destroyedObjects.push_back(object);
  } else if (Component* component = dynamic_cast<Component*>(target)) {
    if (component == component->transform) return LogError("[Scene] a transform goes only with its object");
    Routines::Stop(component);
    component->Retire();
    auto& components = component->object->components;
    const auto at = std::find_if(components.begin(), components.end(), [&](auto& c) { return c.get() == component; });
    TheWorld().destroyedComponents.push_back(std::move(*at));
    components.erase(at);
  }
}

void Lifecycle::FreeDestroyed() {
  World& world = TheWorld();
  while (!world.destroyedObjects.empty() || !world.destroyedComponents.empty()) {
    std::vector<SceneObject*> objects;
    std::vector<std::unique_ptr<Component>> loose;  // destroyed without their objects
    objects.swap(world.destroyedObjects);
    loose.swap(world.destroyedComponents);

    std::vector<Component*> all;
    for (const auto& c : loose) all.push_back(c.get());
    for (SceneObject* tree : objects)
      tree->Visit([&](SceneObject& o) {
        for (const auto& c : o.components) all.push_back(c.get());
        return true;
      });
    std::sort(all.begin(), all.end(), ComesFirst);
    HandleEach(all, Sleep);
    HandleEach(all, [](Component* c) {
      if (c->created) Guarded(c, "OnDestroy", [&] { c->OnDestroy(); });
    });
    // Handlers may have added components to destroyed objects. Remove those, too, without calling their last handlers.
    for (SceneObject* tree : objects)
      tree->Visit([&](SceneObject& o) {
        for (size_t i = 0; i < o.components.size(); ++i) {
          Component* const c = o.components[i].get();
          if (!c->Alive()) continue;
          c->Retire();
          Routines::Stop(c);
          if (std::exchange(c->awake, false)) Leave(c);
          all.push_back(c);
        }
        return true;
      });
    std::set<const Type*> types;
    for (const Component* c : all) types.insert(&c->GetType());
    // Only remove these: other components of the same classes may still be waiting for their OnDestroy.
    const std::unordered_set<const Component*> gone(all.begin(), all.end());
    for (const Type* type : types) std::erase_if(world.byType[type], [&](Component* c) { return gone.contains(c); });
    loose.clear();  // a component never outlives its object
    for (SceneObject* tree : objects) delete tree;
  }
}

void Lifecycle::SetScene(SceneObject* tree, Scene* scene) {
  tree->Visit([&](SceneObject& o) {
    o.scene = scene;
    return true;
  });
}

void Lifecycle::Move(SceneObject* root, Scene* scene) {
  if (root->scene == scene) return;
  std::erase(Siblings(root), root);
  SetScene(root, scene);
  Siblings(root).push_back(root);
}

SceneObject* Lifecycle::Make(std::string name, SceneObject* parent, bool isUI) {
  return new SceneObject(std::move(name), parent, /*asleep*/ true, isUI);
}

SceneObject* Lifecycle::Make(const SceneObject& source, SceneObject* parent) {
  SceneObject* made = Make(source.name, parent, source.transform->GetType().isUI);
  made->activeSelf = source.activeSelf;
  return made;
}

void Lifecycle::WakeTrees(const std::vector<SceneObject*>& trees) {
  for (SceneObject* tree : trees) {
    if (tree->parent && tree->parent->asleep) continue;  // wakes together with its parent
    if (!tree->parent && !tree->scene) Move(tree, Scene::Active());
    tree->Visit([](SceneObject& o) {
      o.asleep = false;
      for (const auto& c : o.components) Added(c.get());
      return true;
    });
  }
  Refresh(trees);
}

std::vector<SceneObject*>& Lifecycle::Siblings(SceneObject* object) {
  static auto& templates = *new std::vector<SceneObject*>;  // never destroyed, and neither are its objects
  if (object->parent) return object->parent->children;
  return object->scene ? object->scene->roots : templates;
}

}  // namespace engine
