#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "game/shared/ui/QvDialogMono.h"

class CarPurchaseButton;
struct IAPItem;

// Tells the player what is missing ("You are missing 1,200 coins") and offers the smallest purchase that covers it.
// There are separate popups for coins, gems and keys.
class ResourcePopUp : public QvDialogMono {
 public:
  enum class ResourceType { Fuel, Gem, Coins, Keys };
  enum class KeyType { Bronze, Silver, Gold };

  // Set by content; anything may be missing
  Ref<Text> resourceText;
  Colour resourceColor{0, 1, 0, 1};  // colour of the amount
  ResourceType currentResourceType = ResourceType::Coins;
  Ref<CarPurchaseButton> purchaseButton;
  // An icon in the colour of the missing keys, or an image that shows one of these pictures.
  Ref<Image> keyImage;
  std::shared_ptr<Texture> bronzeKeySprite, silverKeySprite, goldKeySprite;
  Ref<Animator> animator;  // hides the popup at the end of its closing state

  std::string closestIAPProductId;  // product to offer; empty if none was found
  KeyType currentKeyType = KeyType::Bronze;
  std::string PurchaseGameMode = "upgrade_pinch";  // for reports: what a purchase made here was needed for

  // Both show how much is missing, the second one only in the popup for keys.
  void SetResourceText(int amount, const std::string& context);
  void SetResourceText(int amount, KeyType keyType);
  // Chooses the product to offer, and returns the amount that it gives; 0 if there is none.
  int FindClosestIAPAmount(ResourceType type, int missingAmount);
  // Returns the smallest product that covers what is missing, or the largest one if none does. Null if no product gives
  // this resource.
  static const IAPItem* ClosestProduct(const std::vector<IAPItem>& products, ResourceType type, KeyType keyType,
                                       int missingAmount);

  void OpenShopForCurrentResource() { OpenShop(currentResourceType); }
  void OpenShop(ResourceType type);
  static int GetShopSection(ResourceType type);
  void OnPressedMoreOffers();
  void OnPressedClose();
  void Hide() { object->SetActive(false); }
  void OnAndroidBackButtonPressed() override { OnPressedClose(); }
  MEMBERS(ResourcePopUp, QvDialogMono, resourceText, resourceColor, currentResourceType, purchaseButton, keyImage,
          bronzeKeySprite, silverKeySprite, goldKeySprite, animator, OpenShopForCurrentResource, OnPressedMoreOffers,
          OnPressedClose, Hide)

 private:
  void ShowMissing(int amount, const std::string& name);
  void UpdatePurchaseButton();
  void Report(const char* type) const;
};
