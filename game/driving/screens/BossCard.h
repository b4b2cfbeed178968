#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

struct MissionData;

// Says who a boss is, and what he has to say.
class BossCard : public Component {
 public:
  Ref<Image> face;
  Ref<SceneObject> sign;  // in place of a portrait that is missing
  Ref<Text> bossName, words;

  void Show(const MissionData& mission, const std::string& said);
  static std::string LastWords(const MissionData& lost);
  MEMBERS(BossCard, Component, face, sign, bossName, words)
};
