#pragma once
#include "game/shared/core/Singleton.h"
#include "services/Store.h"

struct IAPItem;

namespace Assets::standardmodules::Analytics::Ads {

// Base class for offers that are shown once the player has watched a certain number of interstitials. A subclass
// chooses this number, and handles purchases. There are no subclasses so far.
class PostInterstitialController : public StrictSingleton<PostInterstitialController> {
 public:
  void OnAdSdkInit();  // called when the ad manager starts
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
