#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

// Tells a player who has coins to spare what they would do for his car.
class UpgradePrompt : public Component {
 public:
  Ref<Text> words;
  void OnEnable() override;
  MEMBERS(UpgradePrompt, Component, words)
};

// A mark where a star can be paid for. On the map it asks a new player whether he wants it.
class UpgradeBadge : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<SceneObject> badgeImage, upgradeArrow;  // may be missing
  bool showInGarage = false;                  // it follows the car that is chosen there
  bool isUpgradeable = false;

  static void DontAskToday();
  void UpdateBadge();

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnLateUpdate() override;
  MEMBERS(UpgradeBadge, Component, badgeImage, upgradeArrow, showInGarage)

 private:
  int BadgeCar() const;  // −1: none
  bool ShouldAsk(int carId) const;
  bool shownThisSession = false;
  int lastGarageCarId = std::numeric_limits<int>::min();
};
