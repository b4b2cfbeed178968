#pragma once
#include "engine/interface/Image.h"
#include "engine/motion/Animator.h"
#include "game/ui/QvDialogMono.h"

class CarPurchaseButton;

// "You need 1,200 more": what is missing, and the smallest purchase that covers it.
class ResourcePopUp : public QvDialogMono {
 public:
  enum class ResourceType { Fuel, Gem, Coins, Keys };
  enum class KeyType { Bronze, Silver, Gold };

  void SetResourceText(int amount, const std::string& context);
  void SetResourceText(int amount, KeyType keyType);
  void OpenShopForCurrentResource();
  void OnPressedMoreOffers();
  void OnPressedClose();
  void OnAndroidBackButtonPressed() override;
  MEMBERS(ResourcePopUp, QvDialogMono, OpenShopForCurrentResource, OnPressedMoreOffers, OnPressedClose)
};
