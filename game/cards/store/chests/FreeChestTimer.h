#pragma once
#include "engine/base/DateTime.h"
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// Gives the player a picnic basket, a small chest, for free every few hours. With `vipEnabled` the baskets belong to a
// subscription, which is offered to players who don't have it.
class FreeChestTimer : public Component {
 public:
  static constexpr const char* NOTIFICATION_ID_CHEST_FREE = "ChestFree";

  static constexpr int64_t freeChestEvery = 4 * TimeSpan::perHour;  // ticks

  int minutesToWait = int(freeChestEvery / TimeSpan::perMinute);  // until the notification about the next basket
  // How many free baskets can be ready at once. The timer restarts when one becomes ready, and when the last one is
  // taken.
  int numMaxFreeChests = 1;
  bool vipEnabled = false;
  Ref<Text> timerText;
  Ref<SceneObject> vipEnabledContainer, vipDisabledContainer;
  std::vector<Ref<Image>> rewardImages;  // of the subscription
  Ref<Image> chest1Image, chest2Image;
  Ref<SceneObject> collectNotification;
  Ref<Button> chestButton;
  Colour unavailableRewardTint{0.5f, 0.5f, 0.5f, 1};

  static bool IsChestAvailable();  // whether one can be opened now
  int NumFreeChests() const;
  void SetNumFreeChests(int count);
  static int64_t LastChestOpen();  // ticks
  static void SetLastChestOpen(int64_t ticks);
  void ChestClick();

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(FreeChestTimer, Component, minutesToWait, numMaxFreeChests, vipEnabled, timerText, vipEnabledContainer,
          vipDisabledContainer, rewardImages, chest1Image, chest2Image, collectNotification, chestButton,
          unavailableRewardTint, ChestClick)

 private:
  void IsChestReady();  // adds the next basket when it is due; until then, shows the time left
  void UpdateButtonImage();
};

// Shows a badge on the garage's button to the card game while a free basket can be opened.
class FreeChestDot : public Component {
 public:
  Ref<SceneObject> dot;
  void OnEnable() override { Run(Watch()); }
  MEMBERS(FreeChestDot, Component, dot)

 private:
  Routine Watch();
};
