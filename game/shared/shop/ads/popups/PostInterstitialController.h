#pragma once
#include "game/shared/core/Singleton.h"
#include "services/Store.h"

struct IAPItem;

namespace Assets::standardmodules::Analytics::Ads {

// For games that offer something after a number of advertisements: a subclass says after which, and hears of purchases.
class PostInterstitialController : public StrictSingleton<PostInterstitialController> {
 public:
  void OnAdSdkInit();  // the ad manager has woken up
  void OnDisable() override;
  MEMBERS(PostInterstitialController, Component)

 protected:
  virtual void OnPurchaseSuccess(const IAPItem& item, int index, const std::string& payload,
                                 const std::string& receiptID, const services::Product& product) = 0;
  virtual void OnPurchaseFailed(const std::string& failMsg, const std::string& id) = 0;
  virtual void CheckForDismissedInterstitialCondition(int totalInterstitialsWatched) = 0;

 private:
  static bool CanShowPostInterstitialPopups();
  void OnInterstitialDismissed();
};

}  // namespace Assets::standardmodules::Analytics::Ads
