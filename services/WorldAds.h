#pragma once
#include <memory>

#include "engine/scene/SceneObject.h"
#include "services/Answers.h"

namespace services {

// Asks for advertisements that hang in the world of the game. Each comes as an object, a metre wide, with its picture
// towards +z; the caller puts it in its place.
class WorldAdLoader : public std::enable_shared_from_this<WorldAdLoader> {
 public:
  std::string unit;
  engine::ivec2 aspect{6, 5};
  std::vector<engine::Ref<engine::SceneObject>> mayOverlap;  // without hiding it from taps

  engine::Event<engine::SceneObject*> loaded;
  engine::Event<const std::string& /*error*/> failed;
  engine::Event<int64_t /*millionths*/, const std::string& /*currency*/> paid;
  engine::Event<> seen, clicked;

  void Load();
};

// The local version hangs up pictures of the game, one after the other. The answers of "worldAds" make it fail.
struct WorldAds {
  static engine::Task<> Start();
};

}  // namespace services
