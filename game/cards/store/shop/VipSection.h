#pragma once
#include <optional>

#include "engine/base/DateTime.h"
#include "engine/interface/Text.h"
#include "game/shared/shop/IAPItem.h"

class PurchaseButton;

struct VipInfo {
  IAPItem item;
  int iapIndex = -1;
  bool purchased = false;
  DateTime endTime;
};

// The saved data of the old subscription, which is no longer sold.
class VipSectionHelper {
 public:
  static VipSectionHelper& Instance();
  std::optional<VipInfo> LoadVipInfo() const;
  void Reset();
};

// The shop's page for the season pass. Players who still have the old subscription see how long it lasts.
class VipSection : public Component {
 public:
  static inline Ref<VipSection> Instance;
  static constexpr bool vipEnabled = true;  // false: the page is hidden
  Ref<SceneObject> inactiveVipSection, activeVipSection;
  Ref<Text> remainingText;
  std::vector<std::string> vipDescription;  // text tags
  Ref<PurchaseButton> proxyPurchaseButton;

  void VIPInactiveInfo();                             // describes the season pass, and offers it
  void VIPActiveInfo();                               // shows how long the old subscription lasts
  void HideDailySale() { object->SetActive(false); }  // hides this page
  void OnCreate() override { Instance = this; }
  void OnStart() override;
  void OnUpdate() override { SetVipSection(); }
  MEMBERS(VipSection, Component, inactiveVipSection, activeVipSection, remainingText, vipDescription,
          proxyPurchaseButton, VIPInactiveInfo, VIPActiveInfo)

 private:
  void SetVipSection();
  std::string TimeLeft() const;
  std::optional<VipInfo> currentVipInfo;
};
