#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

struct MissionData;

// Shows a boss's portrait and name, and something that the boss says.
class BossCard : public Component {
 public:
  Ref<Image> face;
  Ref<SceneObject> sign;  // shown if there is no portrait
  Ref<Text> bossName, words;

  void Show(const MissionData& mission, const std::string& said);
  static std::string LastWords(const MissionData& mission);
  MEMBERS(BossCard, Component, face, sign, bossName, words)
};
