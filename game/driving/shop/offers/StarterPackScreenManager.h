#pragma once
#include "engine/base/DateTime.h"
#include "engine/motion/Animator.h"
#include "game/driving/shop/CarPurchaseButton.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/core/Singleton.h"
#include "game/shared/ui/QvDialogMono.h"

class CratesFTUE;

std::string OfferTimeText(TimeSpan left);  // "06d 21h 14m"

// Reminds the player of a starter pack, a discounted package for new players.
class StarterPackScreen : public QvDialogMono {
 public:
  Ref<Text> starterPackTimerText;
  Ref<Animator> animator;  // its clip "Quest_Window_Close" ends by deactivating the object

  void Show(TimeSpan timeRemaining);
  void Hide();                                 // with its closing animation
  void Vanish() { object->SetActive(false); }  // at once
  void OnEnable() override;
  void OnUpdate() override;
  void OnAndroidBackButtonPressed() override { Hide(); }
  MEMBERS(StarterPackScreen, QvDialogMono, starterPackTimerText, animator, Hide, Vanish)

 private:
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                       const services::Product& product);
  bool offerExpired = false;  // the offer has ended while the window was open
};

// Offers two starter packs to new players, the second one after the first has been bought. Each offer starts when its
// popup first opens in the garage, and lasts a week. The popup opens again to remind the player, but not more than once
// a day.
class StarterPackScreenManager : public StrictSingleton<StarterPackScreenManager>, public Tandrel::IEventNotifiable {
 public:
  static constexpr TimeSpan STARTER_PACK_1_TIMEOUT{7 * TimeSpan::perDay}, STARTER_PACK_2_TIMEOUT{7 * TimeSpan::perDay};
  Ref<CratesFTUE> cratesFTUE;
  Ref<StarterPackScreen> starterPack1Screen, starterPack2Screen;

  static int GetCurrentStarterPack();  // 1 or 2; −1 = none is on offer
  static TimeSpan GetCurrentStarterPackTimeRemaining();
  void TryShowStarterPack1();
  void TryShowStarterPack2();

  void OnStart() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(StarterPackScreenManager, Component, cratesFTUE, starterPack1Screen, starterPack2Screen)

 private:
  void RemindWhenFree();
  static void Remind(int number, StarterPackScreen* screen);
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                       const services::Product& product);
};
