// Events that open, close and change parts of the menu.
#include "game/cards/guides/GuideEvent.h"
#include "game/cards/guides/TutorialDDOL.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/store/shop/ShopController.h"

namespace {

void SetUsername(const GuideEvent& e) {
  if (!e.menu || !e.menu->playerProfileForm) return;
  e.guide.profileInstance = CopyObject(e.menu->playerProfileForm.Get(), e.menu->contentContainer.Get());
  e.AddCleanUp(&MenuTutorial::DestroyProfileInstance);
}

void DisplayPopup(const GuideEvent& e) {
  if (e.menu) e.menu->ShowGenericPopup({.title = e.Words(0, 0), .message = e.Words(1, 1), .ok = e.Words(2, 2)});
}

void FlagTutorialDDOL(const GuideEvent&) { TutorialDDOL::DDOLFlagged = true; }

void AddCustomQuest(const GuideEvent& e) {
  if (!e.Needs(13)) return;
  QuestManager::AddCustomQuest(e.ReadInt(0), e.ReadInt(1), e.Text(2), e.Text(3), e.ReadInt(4), e.ReadInt(5), e.Text(6),
                               e.ReadInt(7), e.ReadInt(8), e.Text(9), e.Text(10), e.ReadBool(11), e.ReadBool(12));
}

void CloseArenaRoad(const GuideEvent& e) {
  if (e.menu) e.menu->CloseArenaRoad();
}

void CloseBattlePass(const GuideEvent& e) {
  if (e.menu) e.menu->CloseBattlePass();
}

void CloseWindow(const GuideEvent& e) {
  if (!e.Needs(1)) return;
  for (QvWindow* window : FindAll<QvWindow>())
    if (window->object->name == e.Text(0)) return window->CloseWindow();
}

void ClosePopups(const GuideEvent& e) { e.controller.InvokeClosePopupListener(); }

void SkipTutorials(const GuideEvent& e) { e.controller.SkipAllTutorials(); }

void Rate(const GuideEvent&) {
  if (PopupManager* popups = PopupManager::IfAvailable()) popups->Rate();
}

void ShowTab(const GuideEvent& e) {
  if (!e.Needs(1)) return;
  for (StandardMenuPageToggle* toggle : FindAll<StandardMenuPageToggle>())
    if (int(toggle->toPage) == e.ReadInt(0)) return toggle->ChangePage(true);
}

void ScrollShop(const GuideEvent& e) {
  static_assert(int(ShopSectionType::DailyDeals) == 1, "tools/cards/data/guides.py names it by this number");
  if (e.menu && e.menu->shopController)
    e.menu->shopController->ScrollToSection(ShopSectionType(e.ReadInt(0)), e.ReadBool(1));
}

void ControlUIElements(const GuideEvent& e) {
  if (!e.menu || !e.Needs(5)) return;
  e.menu->SetCoopBattleButtonActive(e.ReadBool(0));
  e.menu->SetFreeButtonsActive(e.ReadBool(1));
  e.menu->SetArenaDisplayActive(e.ReadBool(2));
  e.menu->SetQuestButtonActive(e.ReadBool(3));
  e.menu->ControlMainMenuTopBar(e.ReadBool(4));
}

void SetTutorialBar(const GuideEvent& e) {
  if (e.menu && e.Needs(4)) e.menu->SetTutorialBarProgress(e.ReadFloat(0), e.ReadFloat(1), e.Text(2), e.Text(3));
}

void PostTutorialPopup(const GuideEvent& e) {
  if (e.menu) e.menu->ShowPostTutorialChestWindow();
}

void DailyCheckIn(const GuideEvent& e) {
  if (e.menu) e.menu->OpenDailyCheckInPopup();
}

void OverrideMenuCanvasContent(const GuideEvent& e) {
  // The first parameters say which pages are available, by StandardMenuPage. The next one is the page that opens first,
  // as an index among the remaining tabs.
  constexpr size_t startingPageParam = CountUpTo<StandardMenuPage::Social>();
  if (!e.Needs(startingPageParam + 1)) return;
  std::vector<bool> availablePages;  // one entry for each parameter, but only the first ones stand for pages
  for (size_t i = 0; i < e.event.eventParams.size(); ++i) availablePages.push_back(e.ReadBool(i));
  e.controller.SetOverrideMenuCanvasContent(availablePages, e.ReadInt(startingPageParam));
}

void FlagAsVisual(const GuideEvent& e) {
  if (e.Needs(1)) e.guide.isVisual = e.ReadBool(0);
}

}  // namespace

std::span<const GuideEvent::Handler> GuideEvent::Menus() {
  static const Handler handlers[] = {{Type::SetUsername, ::SetUsername},
                                     {Type::DisplayPopup, ::DisplayPopup},
                                     {Type::FlagTutorialDDOL, ::FlagTutorialDDOL},
                                     {Type::AddCustomQuest, ::AddCustomQuest},
                                     {Type::CloseArenaRoad, ::CloseArenaRoad},
                                     {Type::CloseBattlePass, ::CloseBattlePass},
                                     {Type::CloseWindow, ::CloseWindow},
                                     {Type::ClosePopups, ::ClosePopups},
                                     {Type::SkipTutorials, ::SkipTutorials},
                                     {Type::Rate, ::Rate},
                                     {Type::ShowTab, ::ShowTab},
                                     {Type::ScrollShop, ::ScrollShop},
                                     {Type::ControlUIElements, ::ControlUIElements},
                                     {Type::SetTutorialBar, ::SetTutorialBar},
                                     {Type::PostTutorialPopup, ::PostTutorialPopup},
                                     {Type::DailyCheckIn, ::DailyCheckIn},
                                     {Type::OverrideMenuCanvasContent, ::OverrideMenuCanvasContent},
                                     {Type::FlagAsVisual, ::FlagAsVisual}};
  return handlers;
}
