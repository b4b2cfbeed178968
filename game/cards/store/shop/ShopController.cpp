#include "game/cards/store/shop/ShopController.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/shop/PurchaseButton.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/cards/windows/lists/LayoutHelpers.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(ShopSection)
REGISTER(ShopTab)
REGISTER(ShopController)

namespace {

constexpr float readyAfter = 2, mostWaitForSection = 5;  // seconds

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
  const int shown = asked >= 0 ? asked : scrollSnap->GetNearestPage();  // the last pages are never the nearest
  for (const Ref<ShopTab>& tab : tabs) {
    if (!tab) continue;
    const int page = PageOf(tab->shopSectionType);
    tab->object->SetActive(page >= 0);
    tab->chosen = page >= 0 && page == shown;
  }
}

void ShopController::OnStart() {
  if (scrollSnap) scrollSnap->onScrollStarted.Add(this, [this] { asked = -1; });
  for (const Ref<ShopTab>& tab : tabs)
    if (tab) tab->onClick.Add(this, [this, type = tab->shopSectionType] { ScrollToSection(type, false); });
  shopReady = false;
  Run([this]() -> Routine {
    co_await Seconds(readyAfter);
    if (!wasScrolled) ResetLayout();
    shopReady = true;
  });
}

int ShopController::PageOf(ShopSectionType sectionType) const {
  if (!scrollSnap) return -1;
  const auto& pages = scrollSnap->Items();
  for (size_t i = 0; i < pages.size(); ++i)
    if (const auto* section = pages[i] ? pages[i]->object->Get<ShopSection>() : nullptr;
        section && section->shopSectionType == sectionType)
      return int(i);
  return -1;
}

// A page may be missing until the shop is laid out, so it is waited for, but only for a few seconds.
void ShopController::ScrollToSection(ShopSectionType sectionType, bool jump) {
  StopRoutine(scrolling);
  Run(
      [=, this]() -> Routine {
        if (PageOf(sectionType) < 0) LogWarning("Failed to find section of type {}..", NameOf(sectionType));
        co_await Until([=, this] { return PageOf(sectionType) >= 0; }, mostWaitForSection);
        const int page = PageOf(sectionType);
        if (page < 0) co_return;
        wasScrolled = true;
        asked = page;
        if (jump)
          scrollSnap->JumpToPage(page);
        else
          scrollSnap->LerpToPage(page);
      },
      scrolling);
}

void ShopController::ScrollToTop() {
  asked = -1;
  if (scrollSnap) scrollSnap->LerpToPage(0);
  const Canvas* canvas = Get<Canvas>();
  if (!canvas || canvas->Enabled()) return;
  for (const Ref<ScaleableObject>& part : scaleableContainers)
    if (part) part->ScaleObject(true);
}

void ShopController::ResetLayout(SceneObject*) {
  if (!Active()) return;
  StopRoutine(layingOut);
  Run(
      [this]() -> Routine {
        co_await EndOfFrame();
        if (!scrollSnap) co_return;
        asked = -1;
        scrollSnap->startingPage = std::max(scrollSnap->CurrentPage(), 0);  // he stays where he is
        scrollSnap->Setup();
      },
      layingOut);
}

void ShopController::SetInfos() {
  for (const Ref<PurchaseButton>& button : purchaseButtons)
    if (button) button->SetInfo();
  if (dailyDeals) dailyDeals->RefreshDeals(false);
}
