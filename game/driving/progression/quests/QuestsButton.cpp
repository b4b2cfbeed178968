#include "game/driving/progression/quests/QuestsButton.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/progression/quests/QuestRewardsReminderPopup.h"
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(QuestsButton)

namespace {

// EconomyOptions.cpp deletes this key by name, for testing.
constexpr const char* lastReminderKey = "_lastQuestReminderPopupTime";
constexpr const char* seenDayKey = "questsSeenOnDay";  // day of the quests that the player has last looked at

bool QuestsEnabled() { return GameplayManager::Available() && GameplayManager::IsTutorialShown(); }

bool CanClaimReward() {
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  return quests && quests->HasClaimableReward();
}

}  // namespace

void QuestsButton::OnStart() {
  if (QuestsSystemBase* quests = QuestsSystemBase::IfAvailable()) {
    quests->OnQuestRewardAccepted.Add(this, &QuestsButton::TryHideDot);
    quests->OnQuestProgressFinished.Add(this, &QuestsButton::ShowDot);
    quests->OnQuestsReset.Add(this, &QuestsButton::ShowDot);
  }
  if (questsScreen)
    questsScreen->OnQuestsScreenOpened.Add(this, [this] {
      QvPrefs::SetInt(seenDayKey, QuestProgress().Day());
      TryHideDot();
    });
  if (!GameplayManager::IsTutorialShown())
    GameplayManager::OnMissionComplete.Add(this, &QuestsButton::OnMissionComplete);
  object->SetActive(QuestsEnabled());
  if (QuestsSystemBase* quests = QuestsSystemBase::IfAvailable(); quests && QuestsEnabled())
    quests->OnQuestDataReady.Add(this, &QuestsButton::OnQuestDataReady);
  Tandrel::EventManager::Instance()->AddListener(this);
  QueueReminderAtStart();
}

void QuestsButton::SetInteractable(bool interactable) {
  if (button) button->interactable = interactable;
}

void QuestsButton::OnQuestDataReady() {
  ShowDotIfNeeded();
  QueueReminderAtStart();
}

// Shows the dot until the player has seen the day's quests, and while a reward can be claimed.
void QuestsButton::ShowDotIfNeeded() {
  if (CanClaimReward() || QvPrefs::GetInt(seenDayKey) != QuestProgress().Day()) ShowDot();
}

void QuestsButton::ShowDot() {
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  if (alertDot && quests && quests->IsQuestDataReady() && QuestsEnabled()) alertDot->SetActive(true);
}

void QuestsButton::TryHideDot() {
  if (alertDot && !CanClaimReward()) alertDot->SetActive(false);
}

// The tutorial may be over now.
void QuestsButton::OnMissionComplete() {
  object->SetActive(QuestsEnabled());
  ShowDotIfNeeded();
}

void QuestsButton::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::GarageLoaded) QueueReminder();
}

// The first GarageLoaded event of a run is raised before this button starts, so this is called instead.
void QuestsButton::QueueReminderAtStart() {
  if (!ScreenQueue::IsBlockedByScript()) QueueReminder();
}

void QuestsButton::QueueReminder() {
  if (ReminderIsDue()) ScreenQueue::OpenWhenFree(ScreenQueue::QuestRewards, {this, &QuestsButton::ShowReminder});
}

// At most once a day. If the last reminder is in the future, the clock was wrong at that time.
bool QuestsButton::ReminderIsDue() const {
  QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  if (quests && quests->IsQuestDataReady())
    quests->GetCurrentDailyQuests();  // after midnight, this starts the quests of the new day
  if (!questRewardsReminderPopup || !QuestsEnabled() || !CanClaimReward()) return false;
  const TimeSpan since = GameClock::UtcNow() - QvPrefs::GetDate(lastReminderKey, DateTime());
  return since > TimeSpan::Days(1) || since < TimeSpan();
}

void QuestsButton::ShowReminder() {
  if (!ReminderIsDue()) return;  // the player may have claimed the rewards in the meantime
  questRewardsReminderPopup->ShowPopup();
  QvPrefs::SetDate(lastReminderKey, GameClock::UtcNow());
}
