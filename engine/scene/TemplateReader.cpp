#include "engine/scene/TemplateReader.h"

#include "engine/scene/Layers.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SlicedJob.h"
#include "engine/scene/Template.h"

namespace engine {
namespace {

const Json* Value(const Json& text, const char* key) {
  const auto found = text.find(key);
  return found == text.end() ? nullptr : &*found;
}

std::string NodeName(const Json& text) {
  if (const Json* name = Value(text, "name")) return name->get<std::string>();
  const Json* from = Value(text, "from");
  const std::string path = from ? from->get<std::string>() : "Object";
  return path.substr(path.rfind('/') + 1);
}

constexpr std::string_view ownKeys[] = {"name", "from", "children", "with"};

std::vector<const Type*> TypesWith(const Json& text) {
  std::vector<const Type*> types;
  if (const Json* with = Value(text, "with"))
    for (const auto& [name, members] : with->items())
      if (const Type* type = Type::Named(name); type && type->create) types.push_back(type);
  return types;
}

// Whether a node has UI components and so needs a Rect. Objects below a UI object always get one.
bool NeedsRect(const Json& text) {
  return std::ranges::any_of(TypesWith(text), [](const Type* type) { return type->isUI; });
}

// Whether a node can be a new object. If neither it nor anything below it has "from" or "with", it must be meant to
// change an object of the template, but no object there has that name.
bool CanBeNewObject(const Json& text) {
  if (text.contains("from") || text.contains("with")) return true;
  const Json* children = Value(text, "children");
  return children && std::any_of(children->begin(), children->end(), CanBeNewObject);
}

}  // namespace

std::vector<SceneObject*> TemplateReader::Read(const Json& nodes, Scene* scene) {
  roots.clear();
  built.clear();
  for (const Json& text : nodes) roots.push_back(Build(text, nullptr, scene));
  for (const Json& text : nodes) Fill(text);
  return roots;
}

SceneObject* TemplateReader::Build(const Json& text, SceneObject* parent, Scene* scene) {
  SlicedJob::YieldPoint();
  SceneObject* object = nullptr;
  if (const Json* from = Value(text, "from")) {
    const SceneObject* original = Template::Load(from->get<std::string>());
    if (original) {
      object = Lifecycle::CopyAsleep(original, parent, TypesWith(text));
      object->name = NodeName(text);
    } else
      Error("no template " + from->dump());
  }
  if (!object) object = Lifecycle::Make(NodeName(text), parent, NeedsRect(text));
  if (!parent && scene) Lifecycle::Move(object, scene);
  BuildInside(text, object);
  return object;
}

void TemplateReader::BuildInside(const Json& text, SceneObject* object) {
  built[&text] = object;
  if (const Json* with = Value(text, "with"))
    for (const auto& [name, members] : with->items()) {
      const Type* type = Type::Named(name);
      const auto known = [&](const auto& component) { return component->GetType().IsA(*type); };
      if (!type || !type->create)
        Error(fmt::format("{}: no component {}", object->Path(), name));
      else if (std::none_of(object->Components().begin(), object->Components().end(), known))
        try {
          object->Add(*type);
        } catch (const std::exception& error) {
          Error(error.what());
        }
    }
  if (const Json* children = Value(text, "children")) {
    const std::vector<SceneObject*> before = object->Children();
    for (const Json& child : *children) {
      // Change the template's child of that name, or add a new one.
      const auto known = std::find_if(before.begin(), before.end(), [&](const SceneObject* o) {
        return !child.contains("from") && o->name == NodeName(child);
      });
      if (known != before.end()) {
        BuildInside(child, *known);
        continue;
      }
      if (!before.empty() && !CanBeNewObject(child))
        Error(fmt::format("{} has no part {}", object->Path(), NodeName(child)));
      Build(child, object, nullptr);
    }
  }
}

// Sets members once the whole tree has been built, since references can point anywhere in it.
void TemplateReader::Fill(const Json& text) {
  SlicedJob::YieldPoint();
  SceneObject* const object = built.at(&text);
  node = object;
  Step step(*this, object->name);
  for (const auto& [key, value] : text.items()) {
    if (Contains(ownKeys, key)) continue;
    Step inner(*this, key);
    try {
      SetMembers(object, key, value);
    } catch (const std::exception& error) {
      Error(error.what());
    }
  }
  if (const Json* with = Value(text, "with"))
    for (const auto& [name, members] : with->items()) {
      const Type* type = Type::Named(name);
      if (!type) continue;
      for (const auto& component : object->Components()) {
        if (!component->GetType().IsA(*type)) continue;
        Step inner(*this, name);
        for (const auto& [member, value] : members.items()) Set(*component, member, value);
        break;
      }
    }
  if (const Json* children = Value(text, "children"))
    for (const Json& child : *children) Fill(child);
}

void TemplateReader::SetMembers(SceneObject* object, std::string_view key, const Json& value) {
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
  Step step(*this, member);
  try {
    SetMember(component, member, value, *this);
  } catch (const std::exception& error) {
    Error(error.what());
  }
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
    offer(node);
    return true;
  }
  const bool all = path.ends_with("/*");
  if (all) path.remove_suffix(2);
  for (SceneObject* root : roots) {
    SceneObject* found = root->Child(path);
    if (!found && (path == root->name || path.starts_with(root->name + "/")))
      found = root->Child(path.substr(std::min(root->name.size() + 1, path.size())));
    if (!found) continue;
    if (all)
      for (SceneObject* child : found->Children()) offer(child);
    else
      offer(found);
    return true;
  }
  return false;
}

}  // namespace engine
