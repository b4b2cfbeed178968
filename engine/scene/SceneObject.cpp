#include "engine/scene/SceneObject.h"

#include "engine/scene/Layers.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SlicedJob.h"

namespace engine {
namespace {

struct DelayedDestroy {
  Ref<Object> target;
  double at;
};
std::vector<DelayedDestroy> delayedDestroys;

}  // namespace

SceneObject::SceneObject(std::string name, SceneObject* parent)
    : SceneObject(std::move(name), parent, parent && parent->asleep, /*isUI*/ false) {
  Lifecycle::Refresh(this);
}

SceneObject::SceneObject(std::string name, SceneObject* parent, bool asleep, bool isUI)
    : name(std::move(name)), parent(parent), asleep(asleep) {
  static const Type* const rect = Type::Named("Rect");
  const bool parentIsUI = parent && parent->transform->GetType().isUI;
  isUI = isUI || parentIsUI;
  if (parent) {
    layer = parent->layer;
    scene = parent->scene;
  } else if (!asleep) {
    scene = Scene::Active();
  }
  if (isUI && !parentIsUI) layer = std::max(Layers::Named("UI"), 0);
  transform = static_cast<Transform*>(Add(isUI && rect ? *rect : Transform::StaticType()));
  Lifecycle::Siblings(this).push_back(this);
}

SceneObject::~SceneObject() {
  for (SceneObject* child : children) {
    SlicedJob::YieldPoint();
    delete child;
  }
}

SceneObject* SceneObject::Root() {
  SceneObject* o = this;
  while (o->parent) o = o->parent;
  return o;
}

void SceneObject::SetParent(SceneObject* newParent, bool keepWorldPose) {
  if (newParent == parent) return;
  for (SceneObject* o = newParent; o; o = o->parent)
    if (o == this) throw std::runtime_error(Path() + " cannot hang below itself");
  const auto worldScaleOf = [](const SceneObject* o) { return o ? o->transform->WorldScale() : vec3(1); };
  const vec3 position = transform->WorldPosition();
  const vec3 oldParentScale = worldScaleOf(parent), newParentScale = worldScaleOf(newParent);
  const quat rotation = transform->WorldRotation();
  std::erase(Lifecycle::Siblings(this), this);
  parent = newParent;
  Scene* const newScene = newParent ? newParent->scene : scene;
  if (newScene != scene) Lifecycle::SetScene(this, newScene);
  Lifecycle::Siblings(this).push_back(this);
  transform->Invalidate();
  if (keepWorldPose) {
    vec3 scale = transform->Scale();
    for (int i = 0; i < 3; ++i)
      if (newParentScale[i] != 0) scale[i] *= oldParentScale[i] / newParentScale[i];
    transform->SetScale(scale);
    transform->SetWorldPose(position, rotation);
  }
  Lifecycle::Refresh(this);
}

SceneObject* SceneObject::Child(std::string_view path) const {
  const SceneObject* o = this;
  while (!path.empty()) {
    const size_t slash = std::min(path.find('/'), path.size());
    const std::string_view step = path.substr(0, slash);
    path.remove_prefix(std::min(slash + 1, path.size()));
    const auto at =
        std::find_if(o->children.begin(), o->children.end(), [&](SceneObject* c) { return c->name == step; });
    if (at == o->children.end()) return nullptr;
    o = *at;
  }
  return const_cast<SceneObject*>(o);
}

int SceneObject::SiblingIndex() const {
  const auto& all = Lifecycle::Siblings(const_cast<SceneObject*>(this));
  return int(std::find(all.begin(), all.end(), this) - all.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  auto& all = Lifecycle::Siblings(this);
  std::erase(all, this);
  all.insert(all.begin() + std::clamp(index, 0, int(all.size())), this);
}

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

void SceneObject::SetLayers(int newLayer) {
  if (newLayer < 0) return LogError("[Scene] {} was to get a layer that content/layers.json does not have", Path());
  Visit([&](SceneObject& o) {
    o.layer = newLayer;
    return true;
  });
}

void SceneObject::SetActive(bool on) {
  if (activeSelf == on) return;
  activeSelf = on;
  Lifecycle::Refresh(this);
}

Component* SceneObject::Add(const Type& type) {
  if (!type.create) throw std::runtime_error(type.name + " cannot be added: it is abstract");
  if (type.isUI && transform && !transform->GetType().isUI)
    throw std::runtime_error(fmt::format("{} cannot be added: {} is not part of an interface", type.name, Path()));
  std::unique_ptr<Object> made(type.create());
  Component* component = dynamic_cast<Component*>(made.get());
  if (!component) throw std::runtime_error(type.name + " is no component");
  made.release();
  components.emplace_back(component);
  component->object = this;
  component->transform = transform ? transform : static_cast<Transform*>(component);
  if (!asleep) Lifecycle::Added(component);
  if (active) Lifecycle::Begin(component);
  return component;
}

void SceneObject::KeepAcrossScenes() {
  SceneObject* root = Root();
  if (!root->asleep && root->Alive()) Lifecycle::Move(root, Scene::Persistent());
}

bool Within(const SceneObject* part, const SceneObject* whole) {
  while (part && part != whole) part = part->Parent();
  return part;
}

void Destroy(Object* target) { Lifecycle::Destroy(target); }

void Destroy(Object* target, float seconds) { delayedDestroys.push_back({target, Time::now + seconds}); }

void Lifecycle::RunDelayedDestroys() {
  for (size_t i = 0; i < delayedDestroys.size(); ++i)
    if (Time::now >= delayedDestroys[i].at) {
      Lifecycle::Destroy(delayedDestroys[i].target.Get());
      delayedDestroys[i].at = INFINITY;  // done
    }
  std::erase_if(delayedDestroys, [](const DelayedDestroy& d) { return std::isinf(d.at) || !d.target; });
}

namespace {

void CopyMembers(const Type& type, const Component& from, Component& to) {
  if (type.base) CopyMembers(*type.base, from, to);
  void* const target = type.self(&to);
  void* const source = type.self(const_cast<Component*>(&from));
  for (const Member& member : type.members)
    if (member.copy) member.copy(member.At(target), member.At(source));
}

using CopyMap = std::unordered_map<const Object*, Object*>;

// `root` is the root of the copy. It is skipped, since the copy may have been added below its own original.
void CopyTree(const SceneObject* original, SceneObject* copy, const SceneObject* root, CopyMap& copies,
              const std::vector<const Type*>& subclasses) {
  // Copies the object's own members. Its name and active flag have been copied by Make().
  copy->tag = original->tag;
  copy->layer = original->layer;
  copies[original] = copy;
  for (const auto& from : original->Components()) {
    if (!from->Alive()) continue;
    const Type* type = &from->GetType();
    for (const Type* subclass : subclasses)
      if (subclass->IsA(*type)) type = subclass;
    Component* to = from.get() == original->transform ? copy->transform : copy->Add(*type);
    CopyMembers(from->GetType(), *from, *to);
    copies[from.get()] = to;
  }
  for (const SceneObject* child : original->Children())
    if (child != root) CopyTree(child, Lifecycle::Make(*child, copy), root, copies, {});
}

// Builds the copy asleep, so that all references point into it before the first handler runs. Fills `copies`.
SceneObject* CopyRemapped(const SceneObject* original, SceneObject* parent, CopyMap& copies,
                          const std::vector<const Type*>& subclasses = {}) {
  SceneObject* copy = Lifecycle::Make(*original, parent);
  CopyTree(original, copy, copy, copies, subclasses);
  const Remapping remap = [&](Object* from) { return LookupOr(copies, from, nullptr); };
  copy->Visit([&](SceneObject& o) {
    for (const auto& c : o.Components())
      for (const Type* type = &c->GetType(); type; type = type->base)
        for (const Member& member : type->members)
          if (member.remap) member.remap(member.At(type->self(c.get())), remap);
    return true;
  });
  return copy;
}

}  // namespace

SceneObject* Lifecycle::CopyAsleep(const SceneObject* original, SceneObject* parent,
                                   const std::vector<const Type*>& subclasses) {
  CopyMap copies;
  return CopyRemapped(original, parent, copies, subclasses);
}

SceneObject* CopyObject(const SceneObject* original, SceneObject* parent) {
  SceneObject* copy = Lifecycle::CopyAsleep(original, parent);
  Lifecycle::WakeTrees({copy});
  return copy;
}

SceneObject* CopyAt(const SceneObject* original, vec3 position, quat rotation, SceneObject* parent) {
  SceneObject* copy = Lifecycle::CopyAsleep(original, parent);
  copy->transform->SetWorldPose(position, rotation);
  Lifecycle::WakeTrees({copy});
  return copy;
}

Component* detail::CopyComponent(const Component* original, SceneObject* parent) {
  CopyMap copies;
  Lifecycle::WakeTrees({CopyRemapped(original->object, parent, copies)});
  return static_cast<Component*>(copies.at(original));
}

}  // namespace engine
