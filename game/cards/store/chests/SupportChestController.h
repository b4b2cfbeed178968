#pragma once
#include "game/shared/core/Singleton.h"

class CurrentSale;
class GenericPopupMessage;
struct ChestInfo;
struct IAPItem;
namespace services {
struct Product;
}
struct MatchSummary;
enum class MatchResult : int;
enum class MatchType : int;
enum class StandardMenuPage : int;

// Remembers how the last match ended. On the same object as GameController, which is kept across scenes.
class SupportChestHelper : public StrictSingleton<SupportChestHelper> {
 public:
  MatchResult lastResult{};
  MatchType lastMatchType{};
  bool lastMatchIsCustom = false;
  bool redeemed = false;         // the defeat has been counted
  bool shownTipsWindow = false;  // in this run

  SupportChestHelper() { autoFlagDDOL = false; }
  void SetLastMatchData(MatchResult result, MatchType type, bool isCustom);
  void OnCreate() override;
  MEMBERS(SupportChestHelper, Component)

 private:
  void MatchEnded(const MatchSummary& match);
};

// Offers a sale to players who stay on the home page. After a defeat, offers a sale, or a chest for watching an ad.
class SupportChestController : public StrictSingleton<SupportChestController> {
 public:
  using Sale = std::shared_ptr<CurrentSale>;
  static constexpr int consecutiveLossesRequired = 1;
  // In reports: a sale in a popup, even if the player has opened it themselves.
  static constexpr const char* shownToUser = "package_shown_to_user";
  static constexpr const char* firstVisitKey = "firstVisitTicks";  // when the player first saw the menu

  Ref<SceneObject> chestPicture;  // a template, for the window that offers the chest

  SupportChestController() { autoFlagDDOL = false; }
  static bool MayOffer();    // whether a player who stays on the home page may get an offer now
  static void OfferShown();  // call this after showing one in a popup
  void OnReturnToMenu();
  void CheckOfferSale();  // picks a sale, and queues its popup
  bool ShowWindow();      // whether the last match calls for an offer; also counts a defeat, but only once

  // PopupManager calls these when the popup is next in its queue.
  void ShowSupportChestPopup();
  void ShowCurrentSalePopup();
  void ShowMultiSalePopup(const std::vector<Sale>& sales);
  void ShowExistingSalePopup(Sale existingSale);

  void BuySale(Sale overrideSale = {});  // null: the current sale
  void UpdateCurrentSale();              // takes over the shop's current sale

  void OnStart() override;
  MEMBERS(SupportChestController, Component, chestPicture)

 private:
  static bool DetermineShowSupportChest();
  Sale DetermineCurrentSale() const;  // the shop's current sale; null while offers are paused
  std::vector<GenericPopupMessage> SupportChestMessages() const;
  void OnMainTab(StandardMenuPage newPage);  // called for every page
  void OfferWhenIdle();
  void OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&, const services::Product&);
  void ShowRewardedAd();
  static void OnRewardSuccess(ChestInfo* chest);

  ChestInfo* supportChestInfo = nullptr;
  Sale currentSale;
};
