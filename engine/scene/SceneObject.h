#pragma once
#include <memory>

#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace engine {

class Scene;
enum class Inactive { Skip, Include };

// Casts a component to one of its classes or interfaces. Returns null if it isn't one.
template <class T>
T* As(Component* component) {
  if constexpr (std::is_base_of_v<Component, T>) {
    if (!component->GetType().IsA(T::StaticType())) return nullptr;
    if constexpr (std::is_same_v<typename T::Self, T>) return static_cast<T*>(component);  // T has its own MEMBERS
  }
  return dynamic_cast<T*>(component);
}
template <class T>
const T* As(const Component* component) {
  return As<T>(const_cast<Component*>(component));
}

// An object in a scene: a name, a transform, children, and the components that give it its behaviour.
class SceneObject final : public Object {
 public:
  // Without a parent, it becomes a root of the active scene.
  explicit SceneObject(std::string name = "Object", SceneObject* parent = nullptr);
  ~SceneObject() override;

  // A new member here must also be copied by CopyTree() in SceneObject.cpp and, if content sets it, read by
  // TemplateReader::SetKey().
  std::string name;
  std::string tag;
  int layer = 0;                   // see Layers
  Transform* transform = nullptr;  // never null; a Rect in the UI

  Scene* GetScene() const { return scene; }
  SceneObject* Parent() const { return parent; }
  SceneObject* Root();
  void SetParent(SceneObject* newParent, bool keepWorldPose = true);
  const std::vector<SceneObject*>& Children() const { return children; }
  SceneObject* Child(std::string_view path) const;  // "Panel/Resume"; null if there is none
  int SiblingIndex() const;
  void SetSiblingIndex(int index);
  std::string Path() const;   // from the root, with slashes
  void SetLayers(int layer);  // of this object and everything below it

  bool ActiveSelf() const { return activeSelf; }
  bool Active() const { return active; }  // whether this object and all its parents are active
  void SetActive(bool on);

  template <class T>
  T* Add() {
    static_assert(std::is_same_v<typename T::Self, T>, "without its own MEMBERS an object of its base would be made");
    return static_cast<T*>(Add(T::StaticType()));
  }
  Component* Add(const Type& type);
  template <class T>  // T may be a base class or an interface
  T* Get() const {
    for (const auto& component : components)
      if (component->Alive())
        if (T* found = As<T>(component.get())) return found;
    return nullptr;
  }
  template <class T>
  T* GetOrAdd() {  // adds the component if it is missing
    T* found = Get<T>();
    return found ? found : Add<T>();
  }
  template <class T>
  T* GetInParents(Inactive inactive = Inactive::Skip) const {
    for (const SceneObject* o = this; o; o = o->parent)
      if (o->active || inactive == Inactive::Include)
        if (T* found = o->Get<T>()) return found;
    return nullptr;
  }
  template <class T>
  T* GetInChildren(Inactive inactive = Inactive::Skip) const {
    if (!active && inactive == Inactive::Skip) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const SceneObject* child : children)
      if (T* found = child->GetInChildren<T>(inactive)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> AllInChildren(Inactive inactive = Inactive::Skip) const {
    std::vector<T*> found;
    Visit([&](SceneObject& o) {
      if (!o.active && inactive == Inactive::Skip) return false;
      for (const auto& component : o.components)
        if (T* t = component->Alive() ? As<T>(component.get()) : nullptr) found.push_back(t);
      return true;
    });
    return found;
  }
  const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
  // Visits this object and everything below it, parents first. `visit` returns whether to continue with the children.
  template <class F>
  void Visit(F&& visit) const {
    if (!visit(const_cast<SceneObject&>(*this))) return;
    for (size_t i = 0; i < children.size(); ++i) children[i]->Visit(visit);
  }

  void KeepAcrossScenes();  // applies to the whole tree that the object belongs to

 private:
  friend struct Lifecycle;
  SceneObject(std::string name, SceneObject* parent, bool asleep, bool isUI);
  Scene* scene = nullptr;
  SceneObject* parent = nullptr;
  std::vector<SceneObject*> children;  // owned
  std::vector<std::unique_ptr<Component>> components;
  bool activeSelf = true, active = false;
  bool asleep = false;  // part of a template, or of a tree that is still being built: its handlers don't run
};

// Whether `part` is `whole`, or somewhere below it.
bool Within(const SceneObject* part, const SceneObject* whole);

// Destroys an object with everything below it, or a component. All references to them become null at once; OnDisable
// and OnDestroy run at the end of the frame.
void Destroy(Object* objectOrComponent);
void Destroy(Object* objectOrComponent, float seconds);  // after this much game time

// Copies a template or a live object, with everything below it, to `parent` or into the active scene. Copies all
// members that MEMBERS lists; references within the tree then point into the copy. Unless the copy is inactive, its
// OnCreate and OnEnable have run when this returns.
SceneObject* CopyObject(const SceneObject* original, SceneObject* parent = nullptr);
// The same for an object or a component. For a component, copies its whole object and returns the component's copy.
template <class T>
T* Copy(const T* original, SceneObject* parent = nullptr);
// Adds active copies or destroys some, until there are `count` of them.
template <class T>
void KeepCopies(std::vector<Ref<T>>& copies, size_t count, const T* original, SceneObject* parent) {
  for (; copies.size() > count; copies.pop_back()) Destroy(copies.back()->object);
  while (copies.size() < count) {
    copies.emplace_back(Copy(original, parent));
    copies.back()->object->SetActive(true);
  }
}
// Shows one row for each item: a copy of `original`, set up by `fill(row, item)`.
template <class T, class Items, class F>
void ShowRows(std::vector<Ref<T>>& rows, const Items& items, const T* original, SceneObject* parent, F&& fill) {
  KeepCopies(rows, std::size(items), original, parent);
  size_t i = 0;
  for (const auto& item : items) fill(*rows[i++], item);
}
SceneObject* CopyAt(const SceneObject* original, vec3 position, quat rotation = {1, 0, 0, 0},
                    SceneObject* parent = nullptr);

// Activates or deactivates an object, or the object of a component. Null references are ignored, since content may
// leave parts out.
inline void ShowPart(const Ref<SceneObject>& part, bool on) {
  if (part) part->SetActive(on);
}
template <class T>
void ShowPart(const Ref<T>& component, bool on) {
  if (component) component->object->SetActive(on);
}
template <class T>
void ShowParts(const std::vector<Ref<T>>& parts, bool on) {
  for (const auto& part : parts) ShowPart(part, on);
}

namespace detail {
void EachComponent(const std::function<bool(const Type&, const std::vector<Component*>&)>& visit);
// The component lists of all classes that fit. Caches them, because games search for the same few classes every frame.
class Lists {
 public:
  explicit Lists(std::function<bool(const Type&)> fits) : fits(std::move(fits)) {}
  explicit Lists(Handler handler) : Lists([handler](const Type& type) { return type.handlers >> int(handler) & 1; }) {}
  const std::vector<const std::vector<Component*>*>& Now();

 private:
  std::function<bool(const Type&)> fits;
  std::vector<const std::vector<Component*>*> found;
  size_t checkedTypes = 0;  // number of classes checked so far
};
Component* CopyComponent(const Component* original, SceneObject* parent);
}  // namespace detail
// Find and FindAll search everything that is loaded, except templates.
template <class T>
T* Find(Inactive inactive = Inactive::Skip);
template <class T>
std::vector<T*> FindAll(Inactive inactive = Inactive::Skip);
template <class T>  // for calls in every frame: reuses the vector
void FindAll(std::vector<T*>& found, Inactive inactive = Inactive::Skip);
// These three only find active objects.
SceneObject* FindByTag(std::string_view tag);
std::vector<SceneObject*> FindAllByTag(std::string_view tag);
SceneObject* FindByName(std::string_view name);

// ---

template <class T>
T* Component::Get() const {
  return object->Get<T>();
}

template <class T>
T* Copy(const T* original, SceneObject* parent) {
  if constexpr (std::is_same_v<T, SceneObject>)
    return CopyObject(original, parent);
  else
    return static_cast<T*>(detail::CopyComponent(original, parent));
}

namespace detail {
template <class T, class F>
void EachOfType(F&& visit) {  // `visit` returns whether to continue
  const auto as = [](Component* component) {
    if constexpr (std::is_base_of_v<Component, T>)
      return static_cast<T*>(component);
    else
      return dynamic_cast<T*>(component);
  };
  const auto visitAll = [&](const std::vector<Component*>& all) {
    for (Component* component : all)
      if (!visit(component, as(component))) return false;
    return true;
  };
  if constexpr (std::is_base_of_v<Component, T>) {
    static_assert(std::is_same_v<typename T::Self, T>, "without its own MEMBERS objects of its base would be found");
    static Lists lists([](const Type& type) { return type.IsA(T::StaticType()); });
    for (size_t i = 0; i < lists.Now().size(); ++i)  // a visit may create components of a new class
      if (!visitAll(*lists.Now()[i])) return;
  } else
    EachComponent([&](const Type&, const std::vector<Component*>& all) {
      const bool fits = !all.empty() && dynamic_cast<T*>(all.front());  // all are of the same class
      return !fits || visitAll(all);
    });
}
}  // namespace detail

template <class T>
T* Find(Inactive inactive) {
  T* found = nullptr;
  detail::EachOfType<T>([&](Component* component, T* t) {
    if (!component->Alive() || (inactive == Inactive::Skip && !component->object->Active())) return true;
    found = t;
    return false;
  });
  return found;
}

template <class T>
void FindAll(std::vector<T*>& found, Inactive inactive) {
  found.clear();
  detail::EachOfType<T>([&](Component* component, T* t) {
    if (component->Alive() && (inactive == Inactive::Include || component->object->Active())) found.push_back(t);
    return true;
  });
}

template <class T>
std::vector<T*> FindAll(Inactive inactive) {
  std::vector<T*> found;
  FindAll(found, inactive);
  return found;
}

}  // namespace engine
