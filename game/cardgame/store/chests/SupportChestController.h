#pragma once
#include "game/core/Singleton.h"

struct ChestInfo;
class CurrentSale;  // shared by all who show it
enum class MatchResult : int;
enum class MatchType : int;

// Remembers how the last match ended. It lives beside the match controller.
class SupportChestHelper : public StrictSingleton<SupportChestHelper> {
 public:
  MatchResult lastResult{};
  MatchType lastMatchType{};
  bool lastMatchIsCustom = false;
  bool redeemed = false;         // this defeat has been counted
  bool shownTipsWindow = false;  // in this run

  void SetLastMatchData(MatchResult result, MatchType type, bool isCustom);
  MEMBERS(SupportChestHelper, Component)
};

// What the menu offers after a match: a sale, or a chest for who has lost and watches an advertisement.
class SupportChestController : public StrictSingleton<SupportChestController> {
 public:
  static constexpr int consecutiveLossesRequired = 1;

  SupportChestController() { autoFlagDDOL = false; }
  void OnReturnToMenu();
  void CheckOfferSale();

  // Each shows what the popup queue has lined up.
  void ShowSupportChestPopup();
  void ShowCurrentSalePopup();
  void ShowMultiSalePopup(const std::vector<std::shared_ptr<CurrentSale>>& sales);
  void ShowExistingSalePopup(std::shared_ptr<CurrentSale> existingSale);

  void BuySale(std::shared_ptr<CurrentSale> overrideSale = {});
  void UpdateCurrentSale();

  MEMBERS(SupportChestController, Component)
};
