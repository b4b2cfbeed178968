#pragma once
#include "engine/draw/Texture.h"
#include "game/Game.h"

// Components without behaviour, which mark objects in content.

// The object's texts are never translated.
class IgnoreLocalization : public Component {
 public:
  MEMBERS(IgnoreLocalization, Component)
};
// The object's texts still have to be translated.
class NotYetLocalized : public Component {
 public:
  MEMBERS(NotYetLocalized, Component)
};
// The object's pictures are for comparing compression formats.
class TestCompression : public Component {
 public:
  MEMBERS(TestCompression, Component)
};
// The parts of a bar with the player's level and trophies.
class TopBar : public Component {
 public:
  Ref<SceneObject> ExperienceLevel, TrophyLevel;
  MEMBERS(TopBar, Component, ExperienceLevel, TrophyLevel)
};

// A country with its flag, which is null if there is no picture.
struct WcCountry {
  std::string name;
  std::shared_ptr<Texture> flag;
  explicit WcCountry(const std::string& country);
};
