#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A tree of objects from content/templates/PATH.json. Its members can be read and set, but its handlers never run: copy
// it into a scene to use it. A node in the file can have these keys:
//
//   "name", "active", "tag", "layer", "position", "angles", "scale"
//   "from"       the template to start with
//   "with"       {"Component": {"member": value}}: adds components or sets their members. If the class derives from
//                that of a component in the "from" template, it replaces that component.
//   "children"   [node, …]: changes the child of the same name in the "from" template, or adds a new one. If the
//                template has children there, a new one without any components needs "with": {}.
//   "rect"       {…}: the position and size of a UI object, see Rect.h
//
// Any other key sets the member of that name, in whichever component of the node has it. References are paths from the
// root of the file ("Panel/Resume", "Spots/*"), or "/path" for another template.
class Template {
 public:
  static SceneObject* Load(std::string_view path);  // cached; logs an error and returns null if it is missing or broken
  static SceneObject* FromJson(const Json& node, std::string_view name, std::vector<std::string>& errors);
  static std::vector<std::string> Check(std::string_view path);  // returns all errors; "scenes/NAME" checks a scene
};

// A function call that content binds to a button, an animation or an event. "Shop.Buy(Coin)" calls the nearest Shop, on
// the object itself or one of its parents; "Panel:Shop.Buy(Coin)" starts searching at Panel.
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

// Everything that content binds to one event: a single operation or a list of them.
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
