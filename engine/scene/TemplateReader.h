#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// Builds object trees from the JSON of templates and scenes, without running their handlers.
class TemplateReader : public ReadContext {
 public:
  std::vector<SceneObject*> Read(const Json& nodes, Scene* scene);  // a list of nodes

  bool Resolve(std::string_view path, const std::function<bool(Object*)>& accept) override;
  SceneObject* Node() const { return node; }  // the one whose members are being read

 private:
  SceneObject* Build(const Json& text, SceneObject* parent, Scene* scene);
  void BuildInside(const Json& text, SceneObject* object);
  void Fill(const Json& text);
  void SetMembers(SceneObject* object, std::string_view key, const Json& value);
  void Set(Component& component, std::string_view member, const Json& value);

  std::unordered_map<const Json*, SceneObject*> built;  // objects by the JSON of their node
  std::vector<SceneObject*> roots;
  SceneObject* node = nullptr;
};

}  // namespace engine
