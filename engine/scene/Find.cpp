#include "engine/scene/Scene.h"

namespace engine {
namespace {

template <class F>  // visit gives true to end the search
void EachActive(F&& visit) {
  bool over = false;
  const auto walk = [&](SceneObject& o) {
    if (over || !o.Active()) return false;
    over = visit(o);
    return !over;
  };
  const auto scene = [&](const Scene& s) {
    for (size_t i = 0; i < s.Roots().size() && !over; ++i) s.Roots()[i]->Visit(walk);
  };
  for (const auto& s : Scene::All()) scene(*s);
  scene(*Scene::Kept());
}

}  // namespace

SceneObject* FindByTag(std::string_view tag) {
  SceneObject* found = nullptr;
  EachActive([&](SceneObject& o) { return o.tag == tag ? (found = &o, true) : false; });
  return found;
}

std::vector<SceneObject*> FindAllByTag(std::string_view tag) {
  std::vector<SceneObject*> found;
  EachActive([&](SceneObject& o) {
    if (o.tag == tag) found.push_back(&o);
    return false;
  });
  return found;
}

SceneObject* FindByName(std::string_view name) {
  SceneObject* found = nullptr;
  EachActive([&](SceneObject& o) { return o.name == name ? (found = &o, true) : false; });
  return found;
}

}  // namespace engine
