#include "game/cards/menus/quests/QuestsWindow.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/text/Say.h"

REGISTER(QuestsWindow)
REGISTER(CardQuestsButton)

namespace {

std::string NewQuestsIn(const std::string& time) { return SayTagged("txtNewQuestsIn", "New quests in {0}", time); }

}  // namespace

bool QuestsWindow::QuestContainer::Holds(QuestCategory category) const { return Contains(questCategories, category); }

void QuestsWindow::QuestContainer::UpdateQuestRefreshTimer() {
  using enum QuestCategory;
  const auto countdown = [](QuestTime time) {
    if (!GameClock::IsTrusted()) return Renewal::WhenOnline();
    time.timeRemaining = time.Left();
    return NewQuestsIn(time.DisplayTimeRemaining(true, true, true, true, false, false));  // days, hours, minutes
  };
  if (Holds(Main)) return SetText(questRefreshTimer, "");  // main quests don't end, whatever else the tab contains
  if (Holds(WeekOne) || Holds(WeekTwo) || Holds(WeekThree) || Holds(WeekFour)) {
    const TimeSpan season{ProjectControl::GetSeasonEndTimeTicks() - GameClock::UtcNowTicks()};
    return SetText(questRefreshTimer, NewQuestsIn(StandardModule::ExtensionMethods::ToCustomString(season)));
  }
  if (Holds(Daily)) return SetText(questRefreshTimer, countdown(QuestManager::questTracker.nextDailyQuest));
  if (Holds(Weekly)) SetText(questRefreshTimer, countdown(QuestManager::questTracker.nextWeeklyQuest));
}

void QuestsWindow::QuestContainer::Lock(bool locked) {
  if (!lockObject) return;
  ShowPart(lockObject, locked);
  if (containerToggle) containerToggle->SetEnabled(!locked);
}

void QuestsWindow::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(QuestManager::QuestsUpdated, &QuestsWindow::RefreshRows);
  Subscribe(QuestManager::RefreshDisplay, &QuestsWindow::RebuildActiveQuests);
  for (QuestContainer& tab : questContainers)
    if (tab.containerToggle) Subscribe(tab.containerToggle->onChanged, &QuestsWindow::TabToggleChanged);
}

void QuestsWindow::OnStart() {
  QvWindow::OnStart();
  QuestManager::CheckQuests(false);
  QuestManager::MarkAsSeen();
  PopulateActiveQuests();
  OpenFirstTab();
  for (QuestContainer& tab : questContainers)
    for (const auto& row : tab.displayedQuests) row->FillBar();
  CardReport::Send("Tutorial Complete", {.counter = "menu", .type = "quests"});
}

QuestsWindow::QuestContainer* QuestsWindow::TabOf(QuestCategory category) {
  const auto tab =
      std::ranges::find_if(questContainers, [&](const QuestContainer& each) { return each.Holds(category); });
  return tab == questContainers.end() ? nullptr : &*tab;
}

void QuestsWindow::PopulateActiveQuests() {
  std::vector<std::vector<ActiveQuest>> lists(questContainers.size());
  for (ActiveQuest& quest : QuestManager::questTracker.activeQuests) {
    if (!QuestManager::IsListed(quest)) continue;
    if (const QuestContainer* tab = TabOf(quest.questCategory))
      lists[tab - questContainers.data()].push_back(quest);
    else
      LogWarning("No container setup for {} quests", NameOf(quest.questCategory));
  }
  for (size_t i = 0; i < lists.size(); ++i) {
    QuestContainer& tab = questContainers[i];
    if (!tab.categoryContainer) {
      LogWarning("Missing parent container for Quest Display container");
      continue;
    }
    ShowRows(tab.displayedQuests, lists[i], questPrefab.Get(), tab.categoryContainer.Get(),
             [](QuestDisplayPrefab& row, const ActiveQuest& quest) { row.SetQuestDisplay(quest); });
    tab.questCount = int(lists[i].size());
  }
  CheckNotificationStatus();
  CheckLockStatus();
  CheckVisibleStatus();
  TabToggleChanged();
}

void QuestsWindow::RefreshRows() {
  for (QuestContainer& tab : questContainers)
    for (const auto& row : tab.displayedQuests) {
      const ActiveQuest quest = QuestManager::GetActiveQuest(row->quest.questID);
      const bool isReplaced = quest.trackingID != row->quest.trackingID;
      if (quest.trackingID) row->SetQuestDisplay(quest, isReplaced);
    }
  CheckNotificationStatus();
}

void QuestsWindow::RebuildActiveQuests() {
  constexpr float rebuildDelay = 0.41f;  // seconds
  Run([this]() -> Routine {
    co_await RealSeconds(rebuildDelay);
    PopulateActiveQuests();
    SelectCorrectTab();
  });
}

// Opens the daily quests, or the weekly ones if nothing is left to do today.
void QuestsWindow::OpenFirstTab() {
  const QuestTracker& quests = QuestManager::questTracker;
  const QuestContainer* weekly = TabOf(QuestCategory::Weekly);
  const bool onlyWeeklyLeft =
      weekly && weekly->questCount > 0 && quests.dailiesRedeemed() && !quests.weekliesRedeemed();
  OpenTab(onlyWeeklyLeft ? weekly : TabOf(QuestCategory::Daily));
}

void QuestsWindow::OpenTab(const QuestContainer* open) {
  for (const QuestContainer& tab : questContainers)
    if (tab.containerToggle) tab.containerToggle->SetOn(&tab == open);
  TabToggleChanged();
}

void QuestsWindow::SelectCorrectTab() {
  for (const QuestContainer& tab : questContainers)
    if (tab.containerToggle && tab.containerToggle->On() && tab.questCount > 0) return;
  for (const QuestContainer& tab : questContainers)
    if (tab.containerToggle && tab.questCount > 0) return OpenTab(&tab);
}

void QuestsWindow::TabToggleChanged() {
  for (const QuestContainer& tab : questContainers) {
    const bool on = tab.containerToggle && tab.containerToggle->On();
    ShowPart(tab.categoryScrollSnap, on);
    ShowPart(tab.questRefreshTimer, on);
  }
}

void QuestsWindow::CheckVisibleStatus() {
  for (const QuestContainer& tab : questContainers) ShowPart(tab.containerToggle, tab.questCount > 0);
}

void QuestsWindow::CheckNotificationStatus() {
  bool any = false;
  for (QuestContainer& tab : questContainers) {
    const bool toCollect =
        std::ranges::any_of(tab.displayedQuests, [](const auto& row) { return row->CanBeCollected(); });
    tab.Notify(toCollect);
    any |= toCollect;
  }
  if (StandardUIController* menu = StandardUIController::IfAvailable()) {
    menu->SetNotification(NotifyOption::QuestRedeemable, any);
    menu->SetNotification(NotifyOption::Quests, any);
  }
}

void QuestsWindow::CheckLockStatus() {
  for (QuestContainer& tab : questContainers)
    tab.Lock(tab.questCount > 0 &&
             std::ranges::all_of(tab.displayedQuests, [](const auto& row) { return row->Locked(); }));
}

void QuestsWindow::CollectOthers() {
  constexpr const char* collecting = "collecting";
  constexpr float interval = 0.35f;  // seconds
  StopRoutine(collecting);
  Run(
      [this]() -> Routine {
        for (;;) {
          co_await RealSeconds(interval);
          if (!IsTopModal()) co_return;  // a card was won; let the player look at it first
          QuestDisplayPrefab* next = nullptr;
          for (const QuestContainer& tab : questContainers)
            for (const auto& row : tab.displayedQuests)
              if (!next && row && row->object->Active() && row->CanBeCollected() && row->FitsDailyLimit())
                next = row.Get();
          const bool collected = next && next->RequestQuestRedeem();
          if (!collected) co_return;
        }
      },
      collecting);
}

void QuestsWindow::ToastQuestUnlockTime(int week) {
  ToastInMenu(SayTagged("txtMoreQuestsIn", "More quests in {0}!", QuestManager::GetTimeUntilWeeklyQuest(week)));
}

void QuestsWindow::OnUpdate() {
  for (QuestContainer& tab : questContainers)
    if (tab.categoryContainer && tab.categoryContainer->Active()) tab.UpdateQuestRefreshTimer();
  CheckForNewQuests();
  HandleTutorial();
  QvWindow::OnUpdate();
}

// The countdown may end while the window is open.
void QuestsWindow::CheckForNewQuests() {
  if (!QuestManager::PeriodIsOver()) return;
  QuestManager::CheckQuests(true);
  PopulateActiveQuests();
}

void QuestsWindow::SetFTUEParameters(vec2 messagePosition, const std::string& text, vec2 sizeFactors, int index) {
  questMessagePos = messagePosition;
  questMessageText = text;
  questOverlayMod = sizeFactors;
  questIndex = index;
}

void QuestsWindow::HandleTutorial() {
  MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!guides || !menu || questContainers.empty()) return;
  if (!std::exchange(tutorialChecked, true)) guides->CheckContinueAction(MenuTutorialStep::QuestWindowOpened, {this});
  if (!guides->questHighlightActive) return;
  const QuestContainer& tab = questContainers[std::clamp(questIndex, 0, int(questContainers.size()) - 1)];
  if (tab.displayedQuests.empty() || !tab.displayedQuests[0]->redeemQuestButton) return;
  Rect* button = tab.displayedQuests[0]->redeemQuestButton->Get<Rect>();
  menu->HighlightUIElement(true, button, vec2(0), button->Size() * questOverlayMod, /*overrideCanvasSorting*/ true);
  if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu())
    box->Show(questMessageText, questMessagePos, /*overrideCanvasSorting*/ true);
  if (tab.containerToggle && !tab.containerToggle->On()) OpenTab(&tab);
}

// The menu may stay open past the end of a day. From then on, progress has to count for the new quests.
void CardQuestsButton::OnUpdate() {
  if (QuestManager::PeriodIsOver() && !Find<QuestsWindow>()) QuestManager::CheckQuests(true);
}

void CardQuestsButton::Open() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->OpenQuestDisplay();
}
