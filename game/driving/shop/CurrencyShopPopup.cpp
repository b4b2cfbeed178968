#include "game/driving/shop/CurrencyShopPopup.h"

#include "engine/interface/Button.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/Shop2025CratesHandler.h"
#include "game/driving/shop/ShopSections.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"

REGISTER(CurrencyShopPopup)

namespace {

using ShopPanel = CurrencyShopPopup::ShopPanel;

void TintTab(const SceneObject& tab, Colour face, Colour words) {
  if (Image* image = tab.Get<Image>()) image->colour = face;
  if (Text* text = tab.GetInChildren<Text>(Inactive::Include)) text->colour = words;
}

CurrencyShopPopup::Section SectionOf(ShopPanel panel) {
  switch (panel) {
    case ShopPanel::Diamond:
      return CurrencyShopPopup::DiamondSection;
    case ShopPanel::Coin:
      return CurrencyShopPopup::CoinSection;
    case ShopPanel::NoAds:
      return CurrencyShopPopup::NoAdsSection;
    case ShopPanel::Keys:
      return CurrencyShopPopup::KeysSection;
    case ShopPanel::Offer:
    case ShopPanel::RacePassPremium:
      break;
  }
  return CurrencyShopPopup::OfferSection;
}

SceneObject* At(const std::vector<Ref<SceneObject>>& list, ShopPanel panel) {
  return size_t(panel) < list.size() ? list[size_t(panel)].Get() : nullptr;
}

}  // namespace

void CurrencyShopPopup::OnCreate() {
  for (size_t i = 0; i < Tabs.size(); ++i)
    if (Button* button = Tabs[i]->Get<Button>()) button->onClick.Add(this, [this, i] { ChangeShopTab(ShopPanel(i)); });
}

void CurrencyShopPopup::OnEnable() {
  ShopPopup::OnEnable();
  Purchaser::OnShopOpened();
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &CurrencyShopPopup::OnPurchaseSuccessful);
  if (auto* crates = object->GetInChildren<Shop2025CratesHandler>(Inactive::Include)) crates->UpdateVisibility();
  OnPopupOpened.Raise();
}

void CurrencyShopPopup::OnDisable() {
  ShopPopup::OnDisable();
  OnPopupClosed.Raise();
}

// The new shop stays open, so that the player can buy more.
void CurrencyShopPopup::OnPurchaseSuccessful() {
  if (!Remote().UseNewShop2025) CloseShop();
}

void CurrencyShopPopup::ChangeShopTab(ShopPanel targetPanel) {
  if (newShop) return;
  SceneObject* noAds = At(Tabs, ShopPanel::NoAds);
  if (noAds && !ThisRun().showAds) noAds->SetActive(false);
  for (const auto& tab : Tabs) TintTab(*tab, InactiveTabColor, InactiveTextColor);
  ShowParts(Panels, false);
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (SceneObject* offer = At(Tabs, ShopPanel::Offer)) offer->SetActive(player && !player->SaleSkuToShow().empty());

  constexpr Colour white{1, 1, 1, 1};
  if (SceneObject* tab = At(Tabs, targetPanel)) TintTab(*tab, white, white);
  if (SceneObject* panel = At(Panels, targetPanel)) panel->SetActive(true);
  switch (targetPanel) {
    case ShopPanel::Diamond:
      return SwitchColors(diamondColor);
    case ShopPanel::Coin:
      return SwitchColors(coinColor);
    case ShopPanel::Offer:
      return SwitchColors(offerColor);
    case ShopPanel::NoAds:
      return SwitchColors(noAdsColor);
    case ShopPanel::Keys:
      return SwitchColors(keysColor);
    case ShopPanel::RacePassPremium:
      return;  // its tab is hidden
  }
}

void CurrencyShopPopup::SwitchColors(Colour colour) {
  if (newShop) return;
  constexpr float faint = 0.2f;
  for (size_t i = 0; i < panelColorObjects.size(); ++i)
    panelColorObjects[i]->colour = i == 0 ? Colour{colour.r, colour.g, colour.b, faint} : colour;
}

void CurrencyShopPopup::ScrollToSection(int section) {
  if (auto* sections = object->GetInChildren<ShopSections>(Inactive::Include)) sections->Show(section);
}

void CurrencyShopPopup::ShowPanel(ShopPanel panel) {
  if (newShop) return ScrollToSection(SectionOf(panel));
  ChangeShopTab(panel);
}
