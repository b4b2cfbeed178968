#include "game/cards/store/sales/OfferCarousel.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/store/sales/SaleContents.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"

REGISTER(OfferCarouselItemBase)
REGISTER(BattlePassCarouselItem)
REGISTER(SaleOfferCarouselItem)
REGISTER(CinemaOfferCarouselItem)
REGISTER(OfferCarousel)

namespace {

// Shows or removes an offer that has its own template in the menu, and is shown at most once.
template <class T>
void ShowSingleOffer(const Ref<T>& current, bool show, Ref<SceneObject> StandardUIController::* original) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !(menus->*original) || !menus->offerCarousel) return;
  if (show && current && current->object->Active()) return;
  if (current) Destroy(current->object);
  auto* carousel = menus->offerCarousel->GetInChildren<OfferCarousel>(Inactive::Include);
  T* item = (menus->*original)->template GetInChildren<T>(Inactive::Include);
  if (show && carousel && item) carousel->AddOffer(item, /*isPrefab*/ true);
}

}  // namespace

// The season pass

void BattlePassCarouselItem::ShowInCarousel(bool show) {
  ShowSingleOffer(_instance, show, &StandardUIController::battlePassCarouselPrefab);
}
void BattlePassCarouselItem::OnCreate() { _instance = this; }
void BattlePassCarouselItem::OnClick() {
  if (auto* menus = StandardUIController::IfAvailable()) menus->ShowBattlePassPurchasePopup();
}
void BattlePassCarouselItem::OnUpdate() {
  const TimeSpan left{ProjectControl::GetSeasonEndTimeTicks() - GameClock::UtcNowTicks()};
  SetText(countdownText, StandardModule::ExtensionMethods::ToCustomString(left, {.minDays = 1}));
}

// A sale

bool SaleOfferCarouselItem::SetSaleInfo(const Sale& sale) {
  _thisSaleItem = sale;
  if (const auto icon = sale && saleGraphic ? IconOfSale(sale->item) : nullptr) saleGraphic->picture = icon;
  object->SetActive(sale != nullptr);
  return sale != nullptr;
}
void SaleOfferCarouselItem::OnClick() {
  auto* menus = StandardUIController::IfAvailable();
  if (menus && _thisSaleItem && ConnectionCheck()) menus->ShowExistingSalePopup(_thisSaleItem);
}
void SaleOfferCarouselItem::OnUpdate() {
  if (!_thisSaleItem) return;
  const std::string left = _thisSaleItem->GetRemainingTimeString();
  SetText(countdownText, left);
  if (left.empty()) object->SetActive(false);
}

// Rewarded ads

void CinemaOfferCarouselItem::ShowInCarousel(bool show) {
  ShowSingleOffer(_instance, show, &StandardUIController::cinemaCarouselPrefab);
}
void CinemaOfferCarouselItem::OnCreate() { _instance = this; }
void CinemaOfferCarouselItem::OnClick() {
  if (auto* menus = StandardUIController::IfAvailable()) menus->ShowCinemaPopup();
}

// The carousel

void OfferCarousel::AddOffer(OfferCarouselItemBase* item, bool isPrefab) {
  if (!offerChild || !item) return;
  SceneObject* offer = item->object;
  if (isPrefab)
    offer = CopyObject(offer, offerChild.Get());
  else
    offer->SetParent(offerChild.Get(), /*keepWorldPose*/ false);
  offer->SetActive(true);
  SortChildrenByPriority();
}

void OfferCarousel::DisplaySaleOffers(const std::vector<Sale>& sales) {
  if (!offerChild) return;
  for (SceneObject* child : std::vector(offerChild->Children()))
    if (const auto* item = child->Get<OfferCarouselItemBase>(); item && item->CanRemove()) Destroy(child);
  shownGroupSales.clear();
  for (const Sale& sale : sales) AddSaleOffer(sale);
}

void OfferCarousel::AddSaleOffer(const Sale& sale) {
  if (!sale || !offerChild || !saleOfferCarouselItemPrefab) return;
  if (sale->IsGroupedSale() && !shownGroupSales.insert(sale->item.saleGroup).second) return;
  Copy(saleOfferCarouselItemPrefab.Get(), offerChild.Get())->SetSaleInfo(sale);
  SortChildrenByPriority();
}

void OfferCarousel::SortChildrenByPriority() {
  if (!offerChild) return;
  std::vector<OfferCarouselItemBase*> items;
  for (SceneObject* child : offerChild->Children())
    if (auto* item = child->Get<OfferCarouselItemBase>()) items.push_back(item);
  std::ranges::stable_sort(items, std::greater(), &OfferCarouselItemBase::GetPriority);
  for (size_t i = 0; i < items.size(); ++i) items[i]->object->SetSiblingIndex(int(i));
}
