#pragma once
#include "engine/draw/Texture.h"
#include "game/Game.h"

// Components without a behaviour: content marks its objects with them.

// Its texts stay as they are in every language.
class IgnoreLocalization : public Component {
 public:
  MEMBERS(IgnoreLocalization, Component)
};
// Its texts still wait for their translation.
class NotYetLocalized : public Component {
 public:
  MEMBERS(NotYetLocalized, Component)
};
// Its pictures are there to compare ways of packing them.
class TestCompression : public Component {
 public:
  MEMBERS(TestCompression, Component)
};
// Names the parts of a bar with the player's level and trophies.
class TopBar : public Component {
 public:
  Ref<SceneObject> ExperienceLevel, TrophyLevel;
  MEMBERS(TopBar, Component, ExperienceLevel, TrophyLevel)
};

// A country with its flag; none where there is no picture of it.
struct WcCountry {
  std::string name;
  std::shared_ptr<Texture> flag;
  explicit WcCountry(const std::string& country);
};
