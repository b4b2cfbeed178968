#include "game/cards/store/shop/ShopController.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/shop/PurchaseButton.h"
#include "game/cards/windows/layout/ScaleableObject.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(ShopSection)
REGISTER(ShopTab)
REGISTER(ShopController)

namespace {

constexpr float readyDelay = 2, maxSectionWait = 5;  // seconds

}  // namespace

void ShopSection::DisableSection() {
  object->SetActive(false);
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->shopController) menus->shopController->ResetLayout(object);
}

void ShopController::OnCreate() {
  auto* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  menus->shopController = this;
  menus->OnPageChanged.Add(this, [](StandardMenuPage page) {
    if (page == StandardMenuPage::Shop) Purchaser::OnShopOpened();
  });
}

void ShopController::OnUpdate() {
  if (!scrollSnap || !scrollSnap->DidInit()) return;
  // The last pages can never be the nearest, because the list can't scroll that far. So a requested page takes
  // precedence.
  const int shown = requestedPage >= 0 ? requestedPage : scrollSnap->GetNearestPage();
  for (const Ref<ShopTab>& tab : tabs) {
    if (!tab) continue;
    const int page = PageIndex(tab->shopSectionType);
    tab->object->SetActive(page >= 0);
    tab->chosen = page >= 0 && page == shown;
  }
}

void ShopController::OnStart() {
  if (scrollSnap) scrollSnap->onScrollStarted.Add(this, [this] { requestedPage = -1; });
  for (const Ref<ShopTab>& tab : tabs)
    if (tab) tab->onClick.Add(this, [this, type = tab->shopSectionType] { ScrollToSection(type, false); });
  shopReady = false;
  Run([this]() -> Routine {
    co_await Seconds(readyDelay);
    if (!wasScrolled) ResetLayout();  // a new layout would stop the scrolling
    shopReady = true;
  });
}

int ShopController::PageIndex(ShopSectionType sectionType) const {
  if (!scrollSnap) return -1;
  const auto& pages = scrollSnap->Items();
  for (size_t i = 0; i < pages.size(); ++i)
    if (const auto* section = pages[i] ? pages[i]->object->Get<ShopSection>() : nullptr;
        section && section->shopSectionType == sectionType)
      return int(i);
  return -1;
}

// The page may be missing until the shop has been laid out, so wait for it for a few seconds.
void ShopController::ScrollToSection(ShopSectionType sectionType, bool jump) {
  StopRoutine(scrolling);
  Run(
      [=, this]() -> Routine {
        if (PageIndex(sectionType) < 0) LogWarning("Failed to find section of type {}..", NameOf(sectionType));
        co_await Until([=, this] { return PageIndex(sectionType) >= 0; }, maxSectionWait);
        const int page = PageIndex(sectionType);
        if (page < 0) co_return;
        wasScrolled = true;
        requestedPage = page;
        if (jump)
          scrollSnap->JumpToPage(page);
        else
          scrollSnap->LerpToPage(page);
      },
      scrolling);
}

void ShopController::ScrollToTop() {
  requestedPage = -1;
  if (scrollSnap) scrollSnap->LerpToPage(0);
  const Canvas* canvas = Get<Canvas>();
  if (!canvas || canvas->Enabled()) return;
  for (const Ref<ScaleableObject>& container : scaleableContainers)
    if (container) container->ScaleObject(/*scaleIn*/ true);
}

void ShopController::ResetLayout(SceneObject*) {
  if (!Active()) return;
  StopRoutine(layingOut);
  Run(
      [this]() -> Routine {
        co_await EndOfFrame();
        if (!scrollSnap) co_return;
        requestedPage = -1;
        scrollSnap->startingPage = std::max(scrollSnap->CurrentPage(), 0);  // stay on the current page
        scrollSnap->Setup();
      },
      layingOut);
}

void ShopController::SetInfos() {
  for (const Ref<PurchaseButton>& button : purchaseButtons)
    if (button) button->SetInfo();
  if (dailyDeals) dailyDeals->RefreshDeals(/*forceRefresh*/ false);
}
