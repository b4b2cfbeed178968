#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class StandardMenuPageToggle;

// A badge with the number of cards that can grow.
class UpgradeListener : public Component {
 public:
  Ref<StandardMenuPageToggle> PageToggle;  // the badge is seen only while this page is one that exists
  Ref<SceneObject> upgradenotificationObject;
  Ref<Text> upgradeText;
  MEMBERS(UpgradeListener, Component, PageToggle, upgradenotificationObject, upgradeText)
};
