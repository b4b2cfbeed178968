#pragma once
#include "engine/base/DateTime.h"
#include "engine/base/OrderedMap.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/shop/ads/popups/CinemaReward.h"

// The cinema of the card game: a path of rewards, each for watching an ad. Not used so far.
struct AdCinemaCatalog {
  enum class CinemaTheme { None, Generic, Attack, Economy, Support };
  struct CinemaPath {};
  using CinemaEntry = CinemaReward;
  static constexpr const char* DefaultId = "DefaultEntryIgnore";
  static inline const CinemaEntry DefaultEntry{"", DefaultId};

  static inline OrderedMap<int, std::vector<CinemaPath>> paths;
  static inline bool cinemaEnabled = true, requireCompletionToRefresh = true;
  static inline float cinemaMinTrophies = 600;
  static inline int refreshDaysNonpayer = 7, refreshDaysPayer = 30, refreshCountNonpayer = 2, refreshCountPayer = 1;
  static inline DateTime cycleStart{2024, 1, 29, 5};
  static inline std::vector<int> themeCyclePayer, themeCycleNonpayer;
  static inline OrderedMap<int, int> revealCost, totalPathWeight;
};

// The cinema's tile in the shop, with a different look for each theme.
class ShopCardAdCinema : public Component {
 public:
  Ref<SceneObject> genericCinema, attackCinema, supportCinema, economyCinema;
  std::vector<Ref<LocalizedText>> resetTimers;
  bool disabled = false;
  float timerUpdateDelay = 0;

  void UpdateDisplay(AdCinemaCatalog::CinemaTheme theme);
  void OpenAdCinema();

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(ShopCardAdCinema, Component, genericCinema, attackCinema, supportCinema, economyCinema, resetTimers, disabled,
          timerUpdateDelay, UpdateDisplay, OpenAdCinema)
};

class CinemaToastButton : public Component {
 public:
  void ShowCinemaPopup();
  MEMBERS(CinemaToastButton, Component, ShowCinemaPopup)
};
