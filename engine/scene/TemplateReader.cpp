#include "engine/scene/TemplateReader.h"

#include "engine/scene/Layers.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SlicedJob.h"
#include "engine/scene/Template.h"

namespace engine {
namespace {

const Json* Value(const Json& json, const char* key) {
  const auto found = json.find(key);
  return found == json.end() ? nullptr : &*found;
}

std::string NodeName(const Json& json) {
  if (const Json* name = Value(json, "name")) return name->get<std::string>();
  const Json* from = Value(json, "from");
  const std::string path = from ? from->get<std::string>() : "Object";
  return path.substr(path.rfind('/') + 1);
}

constexpr std::string_view structureKeys[] = {"name", "from", "children", "with"};

std::vector<const Type*> ComponentTypes(const Json& json) {
  std::vector<const Type*> types;
  if (const Json* with = Value(json, "with"))
    for (const auto& [name, members] : with->items())
      if (const Type* type = Type::Named(name); type && type->create) types.push_back(type);
  return types;
}

// Whether a node has UI components and so needs a Rect. Objects below a UI object always get one.
bool NeedsRect(const Json& json) {
  return std::ranges::any_of(ComponentTypes(json), [](const Type* type) { return type->isUI; });
}

// Whether a node can be a new object. If neither it nor anything below it has "from" or "with", it must be meant to
// change an object of the template, but no object there has that name.
bool CanBeNewObject(const Json& json) {
  if (json.contains("from") || json.contains("with")) return true;
  const Json* children = Value(json, "children");
  return children && std::any_of(children->begin(), children->end(), CanBeNewObject);
}

// The component that "with" means by the name of its class.
Component* ComponentOf(const SceneObject& object, const Type& type) {
  for (const auto& component : object.Components())
    if (component->GetType().IsA(type)) return component.get();
  return nullptr;
}

}  // namespace

std::vector<SceneObject*> TemplateReader::Read(const Json& nodes, Scene* scene) {
  roots.clear();
  built.clear();
  for (const Json& json : nodes) roots.push_back(Build(json, nullptr, scene));
  for (const Json& json : nodes) SetMembers(json);
  return roots;
}

SceneObject* TemplateReader::Build(const Json& json, SceneObject* parent, Scene* scene) {
  SlicedJob::YieldPoint();
  SceneObject* object = nullptr;
  if (const Json* from = Value(json, "from")) {
    const SceneObject* original = Template::Load(from->get<std::string>());
    if (original) {
      object = Lifecycle::CopyAsleep(original, parent, ComponentTypes(json));
      object->name = NodeName(json);
    } else
      Error("no template " + from->dump());
  }
  if (!object) object = Lifecycle::Make(NodeName(json), parent, NeedsRect(json));
  if (!parent && scene) Lifecycle::Move(object, scene);
  Extend(json, object);
  return object;
}

void TemplateReader::Extend(const Json& json, SceneObject* object) {
  built[&json] = object;
  if (const Json* with = Value(json, "with")) AddComponents(*with, object);
  if (const Json* children = Value(json, "children")) BuildChildren(*children, object);
}

void TemplateReader::AddComponents(const Json& with, SceneObject* object) {
  for (const auto& [name, members] : with.items()) {
    const Type* type = Type::Named(name);
    if (!type || !type->create)
      Error(fmt::format("{}: no component {}", object->Path(), name));
    else if (!ComponentOf(*object, *type))
      try {
        object->Add(*type);
      } catch (const std::exception& error) {
        Error(error.what());
      }
  }
}

void TemplateReader::BuildChildren(const Json& children, SceneObject* object) {
  const std::vector<SceneObject*> templateChildren = object->Children();
  for (const Json& child : children) {
    // Change the template's child of that name, or add a new one. A child with "from" is always new.
    const auto existing = std::find_if(templateChildren.begin(), templateChildren.end(), [&](const SceneObject* o) {
      return !child.contains("from") && o->name == NodeName(child);
    });
    if (existing != templateChildren.end()) {
      Extend(child, *existing);
      continue;
    }
    if (!templateChildren.empty() && !CanBeNewObject(child))
      Error(fmt::format("{} has no part {}", object->Path(), NodeName(child)));
    Build(child, object, nullptr);
  }
}

// Sets the members of an object and of everything below it. This comes after building the whole tree, since references
// can point anywhere in it.
void TemplateReader::SetMembers(const Json& json) {
  SlicedJob::YieldPoint();
  current = built.at(&json);
  const Step step(*this, current->name);
  for (const auto& entry : json.items())
    if (!Contains(structureKeys, entry.key()))
      ReadMember(entry.key(), [&] { SetKey(current, entry.key(), entry.value()); });
  if (const Json* with = Value(json, "with"))
    for (const auto& [name, members] : with->items()) {
      const Type* type = Type::Named(name);
      Component* component = type ? ComponentOf(*current, *type) : nullptr;
      if (!component) continue;
      const Step inner(*this, name);
      for (const auto& [member, value] : members.items()) Set(*component, member, value);
    }
  if (const Json* children = Value(json, "children"))
    for (const Json& child : *children) SetMembers(child);
}

void TemplateReader::SetKey(SceneObject* object, std::string_view key, const Json& value) {
  if (key == "active") return object->SetActive(value.get<bool>());
  if (key == "tag") return void(object->tag = value.get<std::string>());
  if (key == "layer") {
    const int layer = Layers::Named(value.get<std::string>());
    if (layer < 0) throw std::runtime_error("no such layer: " + value.dump());
    return object->SetLayers(layer);
  }
  if (key == "rect") {
    for (const auto& [member, inner] : value.items()) Set(*object->transform, member, inner);
    return;
  }
  Component* owner = nullptr;
  for (const auto& component : object->Components()) {
    const Member* member = component->GetType().Find(key);
    if (!member || !member->read) continue;
    if (owner) {
      Error(fmt::format("{} and {} both have it: name the one that is meant, below \"with\"", owner->GetType().name,
                        component->GetType().name));
      break;
    }
    owner = component.get();
    if (owner == object->transform) break;  // "at" and "size" always mean the object's own Rect
  }
  if (!owner) throw std::runtime_error("no component here has this member");
  SetMember(*owner, key, value, *this);
}

void TemplateReader::Set(Component& component, std::string_view member, const Json& value) {
  ReadMember(member, [&] { SetMember(component, member, value, *this); });
}

bool TemplateReader::Resolve(std::string_view path, const std::function<bool(Object*)>& accept) {
  const auto offer = [&](SceneObject* object) {
    if (accept(object)) return;
    for (const auto& component : object->Components())
      if (accept(component.get())) return;
  };
  if (path.starts_with('/')) {
    SceneObject* original = Template::Load(path);
    if (original) offer(original);
    return original;
  }
  if (path == ".") {
    offer(current);
    return true;
  }
  const bool allChildren = path.ends_with("/*");
  if (allChildren) path.remove_suffix(2);
  for (SceneObject* root : roots) {
    SceneObject* found = root->Child(path);
    if (!found && (path == root->name || path.starts_with(root->name + "/")))  // a path may also begin with the root
      found = root->Child(path.substr(std::min(root->name.size() + 1, path.size())));
    if (!found) continue;
    if (allChildren)
      for (SceneObject* child : found->Children()) offer(child);
    else
      offer(found);
    return true;
  }
  return false;
}

}  // namespace engine
