#pragma once
#include "engine/base/DateTime.h"
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// A basket that is free every few hours. With `vipEnabled` the baskets belong to a subscription, and players without
// it are shown its offer.
class FreeChestTimer : public Component {
 public:
  static constexpr const char* NOTIFICATION_ID_CHEST_FREE = "ChestFree";

  static constexpr int64_t freeChestEvery = 4 * TimeSpan::perHour;  // ticks; tools/cards/data/fortnight.py reads it

  int minutesToWait = int(freeChestEvery / TimeSpan::perMinute);  // until the message that the next one is there
  // That wait at once. The time to the next one begins anew only when the last of them is taken.
  int numMaxFreeChests = 1;
  bool vipEnabled = false;
  Ref<Text> timerText;
  Ref<SceneObject> vipEnabledContainer, vipDisabledContainer;
  std::vector<Ref<Image>> rewardImages;  // of the subscription
  Ref<Image> chest1Image, chest2Image;
  Ref<SceneObject> collectNotification;
  Ref<Button> chestButton;
  Colour unavailableRewardTint{0.5f, 0.5f, 0.5f, 1};

  static bool Waits();  // one can be opened now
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
  void IsChestReady();  // adds the next one when it is due; until then, writes how long that takes
  void UpdateButtonImage();
};

// The dot on the garage's door to the card game, while a free basket waits behind it.
class FreeChestDot : public Component {
 public:
  Ref<SceneObject> dot;
  void OnEnable() override { Run(Watch()); }
  MEMBERS(FreeChestDot, Component, dot)

 private:
  Routine Watch();
};
