#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

struct MissionData;

// Shows a boss's portrait and name, and a line that the boss says.
class BossCard : public Component {
 public:
  Ref<Image> face;
  Ref<SceneObject> sign;  // a symbol that is shown if there is no portrait
  Ref<Text> bossName, words;

  void Show(const MissionData& mission, const std::string& line);
  // What the boss says after losing to the player.
  static std::string LastWords(const MissionData& mission);
  MEMBERS(BossCard, Component, face, sign, bossName, words)
};
