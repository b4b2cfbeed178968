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
  if (Purchaser::instance) Hear(Purchaser::instance->onItemPurchased, &CurrencyShopPopup::OnPurchaseSuccessful);
  if (auto* crates = object->GetInChildren<Shop2025CratesHandler>(Inactive::Include)) crates->UpdateVisibility();
  OnPopupOpened.Raise();
}

void CurrencyShopPopup::OnDisable() {
  ShopPopup::OnDisable();
  OnPopupClosed.Raise();
}

// The newer shop stays open, so that the player can buy more.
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
  const Colour* const colours[] = {&diamondColor, &coinColor, &offerColor, &noAdsColor, &keysColor};
  if (size_t(targetPanel) < std::size(colours)) SwitchColors(*colours[size_t(targetPanel)]);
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
  static const std::map<ShopPanel, Section> sections = {
      {ShopPanel::Diamond, DiamondSection}, {ShopPanel::Coin, CoinSection}, {ShopPanel::Offer, OfferSection},
      {ShopPanel::NoAds, NoAdsSection},     {ShopPanel::Keys, KeysSection}, {ShopPanel::RacePassPremium, OfferSection}};
  if (newShop) return ScrollToSection(sections.at(panel));
  ChangeShopTab(panel);
}
