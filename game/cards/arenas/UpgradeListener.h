#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class StandardMenuPageToggle;

// A badge with the number of cards that can be upgraded. On the tab of a page, it is hidden while that page is locked.
class UpgradeListener : public Component {
 public:
  Ref<StandardMenuPageToggle> PageToggle;
  Ref<SceneObject> upgradenotificationObject;
  Ref<Text> upgradeText;

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(UpgradeListener, Component, PageToggle, upgradenotificationObject, upgradeText)

 private:
  void CountChanged(int count);
  void PageChanged(bool isLive) { Show(isLive ? upgradableCards : 0); }
  void Show(int count) const;
  int upgradableCards = 0;
};
