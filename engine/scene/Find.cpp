#include "engine/scene/Scene.h"

namespace engine {
namespace {

template <class F>  // `visit` returns true to end the search
void EachActive(F&& visit) {
  bool ended = false;
  const auto walk = [&](SceneObject& o) {
    if (ended || !o.Active()) return false;
    ended = visit(o);
    return !ended;
  };
  const auto searchScene = [&](const Scene& s) {
    for (size_t i = 0; i < s.Roots().size() && !ended; ++i) s.Roots()[i]->Visit(walk);
  };
  for (const auto& s : Scene::All()) searchScene(*s);
  searchScene(*Scene::Persistent());
}

template <class F>
SceneObject* FirstActive(F&& fits) {
  SceneObject* found = nullptr;
  EachActive([&](SceneObject& o) {
    if (fits(o)) found = &o;
    return found != nullptr;
  });
  return found;
}

}  // namespace

SceneObject* FindByTag(std::string_view tag) {
  return FirstActive([&](const SceneObject& o) { return o.tag == tag; });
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
  return FirstActive([&](const SceneObject& o) { return o.name == name; });
}

}  // namespace engine
