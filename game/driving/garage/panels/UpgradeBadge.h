#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

// Tells players with coins to spare how upgrades would improve their car.
class UpgradePrompt : public Component {
 public:
  Ref<Text> words;
  void OnEnable() override;
  MEMBERS(UpgradePrompt, Component, words)
};

// Marks the way to the upgrades while the player can afford one. On the map, it also reminds new players to buy one.
class UpgradeBadge : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<SceneObject> badgeImage, upgradeArrow;  // may be missing
  bool showInGarage = false;                  // shows the badge for the car selected in the garage
  bool isUpgradeable = false;

  static void DontAskToday();
  void UpdateBadge();

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnLateUpdate() override;
  MEMBERS(UpgradeBadge, Component, badgeImage, upgradeArrow, showInGarage)

 private:
  int BadgeCar() const;             // id of the car that the badge is about; −1 = none
  bool ShouldAsk(int carId) const;  // whether to show the UpgradePrompt
  bool shownThisSession = false;    // the prompt, not the badge
  int lastGarageCarId = std::numeric_limits<int>::min();
};
