#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

struct MissionData;

// Says who a boss is, and what he has to say.
class BossCard : public Component {
 public:
  Ref<SceneObject> face, sign;  // only the boss of the first steps has a portrait
  Ref<Text> bossName, words;

  void Show(const MissionData& mission, const std::string& said);
  MEMBERS(BossCard, Component, face, sign, bossName, words)
};
