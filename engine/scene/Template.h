#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A sleeping tree from content/templates/PATH.json: its members can be read and set, no handler runs. Copy it into a
// scene. The text of a node:
//   "name" "active" "tag" "layer" "position" "angles" "scale"; "from": another template to start with;
//   "with": {"Component": {"member": value}} adds components or sets their members; a component of the "from"
//   template is replaced by one whose class derives from its own; "children": [node, …];
//   a child with the name of one in the "from" template changes that one, and a new one that is to hold nothing says
//   so by "with": {};
//   "rect": {…} places a part of the interface, see Rect.h;
//   any other key sets the member of that name, whichever component of the node has it.
// A reference is a path from the file's root ("Panel/Resume", "Spots/*"), or "/path" to another template.
class Template {
 public:
  static SceneObject* Load(std::string_view path);  // shared, stays loaded; none, and logged, when missing or broken
  static SceneObject* FromJson(const Json& node, std::string_view name, std::vector<std::string>& faults);
  static std::vector<std::string> Check(std::string_view path);  // all faults; of a scene with "scenes/NAME"
};

// A call of a component's function that content binds to a button, a clip or a moment: "Shop.Buy(Coin)" on the nearest
// ancestor with that component, or "Panel:Shop.Buy(Coin)".
class Operation {
 public:
  explicit operator bool() const { return bool(target); }
  void operator()() const;

  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const { return text; }
  void Remap(const Remapping& remap);

 private:
  std::string text, function;
  Ref<Component> target;
  Json arguments = Json::array();
};

// All that content binds to one moment: an operation, or a list of them.
class Operations {
 public:
  void operator()() const;
  bool Empty() const { return list.empty(); }

  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const;
  void Remap(const Remapping& remap);

 private:
  std::vector<Operation> list;
};

}  // namespace engine
