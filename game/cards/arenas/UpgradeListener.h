#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class StandardMenuPageToggle;

// A badge with the number of cards that can grow. On the tab of a page it is seen only while the page can be reached.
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
  void PageChanged(bool isLive) { Show(isLive ? val : 0); }
  void Show(int count) const;
  int val = 0;  // cards that can grow
};
