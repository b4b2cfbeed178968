#pragma once
#include <memory>

#include "engine/scene/SceneObject.h"
#include "services/Answers.h"

namespace services {

// Loads advertisements that are shown in the game world. Each is an object, a metre wide, with its picture towards +z.
// The caller places it.
class WorldAdLoader : public std::enable_shared_from_this<WorldAdLoader> {
 public:
  // The ad network's id of the space in which the ad is shown.
  std::string unit;
  engine::ivec2 aspect{6, 5};
  std::vector<engine::Ref<engine::SceneObject>> mayOverlap;  // may be in front of the ad, but don't block taps on it

  engine::Event<engine::SceneObject*> loaded;
  engine::Event<const std::string& /*error*/> failed;
  engine::Event<int64_t /*millionths*/, const std::string& /*currency*/> paid;
  engine::Event<> seen, clicked;

  void Load();
};

// The local version shows pictures of the game, one after the other. To test failures, set the answers of "worldAds".
struct WorldAds {
  static engine::Task<> Start();
};

}  // namespace services
