#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// Builds object trees from the JSON of templates and scenes, without running their handlers.
class TemplateReader : public ReadContext {
 public:
  std::vector<SceneObject*> Read(const Json& nodes, Scene* scene);  // a list of nodes

  bool Resolve(std::string_view path, const std::function<bool(Object*)>& accept) override;

 private:
  SceneObject* Build(const Json& json, SceneObject* parent, Scene* scene);  // makes the object of a node
  void Extend(const Json& json, SceneObject* object);  // adds the components and children of a node
  void AddComponents(const Json& with, SceneObject* object);
  void BuildChildren(const Json& children, SceneObject* object);
  void SetMembers(const Json& json);
  void SetKey(SceneObject* object, std::string_view key, const Json& value);  // a key beside "with"
  void Set(Component& component, std::string_view member, const Json& value);

  std::unordered_map<const Json*, SceneObject*> built;  // objects by the JSON of their node
  std::vector<SceneObject*> roots;
  SceneObject* current = nullptr;  // the object whose members are being set
};

}  // namespace engine
