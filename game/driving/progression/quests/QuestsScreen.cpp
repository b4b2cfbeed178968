#include "game/driving/progression/quests/QuestsScreen.h"

#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

REGISTER(QuestsScreen)

namespace {

enum Rank { CanBeClaimed, InProgress, Claimed };  // from top to bottom

}  // namespace

struct QuestsScreen::Entry {
  const QuestData* quest;
  Rewards rewards;
  float progress;
  bool accepted;
  int rank;  // when the screen was opened
};

void QuestsScreen::OpenQuestsMenuFrom(UIState oldState) {
  previousState = oldState;
  object->SetActive(true);
  if (animator) animator->Play("Quests_Window");
  newQuestsTime = GameClock::UtcNow() + QuestsSystemBase::Instance()->GetTimeUntilDailyQuestsReset();
  ShowTimer();
  _updateTimerCoroutine.Stop();
  _updateTimerCoroutine = Run(UpdateTimer());
  ranks.clear();
  ShowQuests();
  OnQuestsScreenOpened.Raise();
}

void QuestsScreen::ShowQuests() {
  FillRows(_dailyQuestsListItems, /*daily*/ true);
  FillRows(_bonusQuestsListItems, /*daily*/ false);
}

TimeSpan QuestsScreen::TimeLeft() const { return std::max(newQuestsTime - GameClock::UtcNow(), TimeSpan()); }

void QuestsScreen::ShowTimer() {
  SetText(questResetTimer, Say("New Quests in {0}", TimeLeft().Text("hh'h'mm'm'ss's'")));
}

Routine QuestsScreen::UpdateTimer() {
  while (TimeLeft() > TimeSpan()) {
    co_await RealSeconds(1);
    ShowTimer();
  }
}

void QuestsScreen::FillRows(const std::vector<Ref<QuestListItem>>& rows, bool daily) {
  auto& system = static_cast<RovantaQuestsSystem&>(*QuestsSystemBase::Instance());
  const Quests quests = daily ? system.GetCurrentDailyQuests() : system.GetCurrentBonusQuests();
  const std::vector<float> progress =
      daily ? system.GetCurrentDailyQuestsProgress() : system.GetCurrentBonusQuestsProgress();
  if (quests.empty()) return;
  if (rows.size() != quests.size() || progress.size() != quests.size())
    return LogError("[QuestsScreen] {} quests need as many rows in ui/quests_race_pass, not {}", quests.size(),
                    rows.size());

  std::vector<Entry> entries;
  for (size_t i = 0; i < quests.size(); ++i) {
    const auto& quest = static_cast<const QuestData&>(*quests[i]);
    const int id = quest.QuestID;
    const std::optional<Rewards> rewards = system.GetRewardsForDailyQuest(id);
    if (!rewards) return LogError("error getting quest data when opening quest dscreen! can't get reward data");
    const bool accepted = daily ? system.IsDailyQuestRewardsAccepted(id) : system.IsBonusQuestRewardsAccepted(id);
    Rank rank = progress[i] >= float(quest.NumRequired) ? CanBeClaimed : InProgress;
    if (accepted) rank = Claimed;
    const int initialRank = ranks.try_emplace(id, rank).first->second;
    entries.push_back({&quest, *rewards, progress[i], accepted, initialRank});
  }
  std::ranges::stable_sort(entries, {}, &Entry::rank);
  // Reverse the claimed quests, so that they fill the list from the bottom up.
  std::reverse(std::ranges::find(entries, int(Claimed), &Entry::rank), entries.end());
  for (size_t row = 0; row < rows.size(); ++row) FillRow(*rows[row], entries[row], daily);
}

void QuestsScreen::FillRow(QuestListItem& row, const Entry& entry, bool daily) {
  if (LerpAndAnimateSpawner* points = row.racePassXP_Particle_Spawner.Get()) {
    points->parentForInstance = object;
    points->flight.finishLocation = racePassXP_Particle_EndLocation;
  }
  const QuestData& quest = *entry.quest;
  const auto claim = [this, daily, id = quest.QuestID] {
    QuestsSystemBase& system = *QuestsSystemBase::Instance();
    if (daily)
      system.OnDailyQuestRewardsAccepted(id);
    else
      system.OnBonusQuestRewardsAccepted(id);
    // The reward may count for other quests, so refresh the rows. After midnight, keep them until the screen is opened
    // again, so that the player can still claim these rewards.
    if (TimeLeft() > TimeSpan()) Later(0, &QuestsScreen::ShowQuests);
  };
  row.SetQuestInfo(quest.TranslatedTitle(), quest.Icon, entry.accepted, entry.rewards, {this, claim},
                   QuestType(quest.QuestType), quest.ValidMissionTypes, entry.progress, float(quest.NumRequired));
}

void QuestsScreen::CloseQuestsMenu() {
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) canvas->currentUIState = previousState;
  if (animator) animator->Play("Quest_Window_Close");
  OnQuestsScreenClosed.Raise();
}

void QuestsScreen::RacePassScreenButtonOnClick() {
  if (racePassScreen) racePassScreen->OpenRacePassScreen();
  CloseQuestsMenu();
}

// If the screen is part of the window shared with the season pass, closes the whole window.
void QuestsScreen::OnAndroidBackButtonPressed() {
  if (QuestsRacePassScreen* window = object->GetInParents<QuestsRacePassScreen>()) return window->CloseScreen();
  CloseQuestsMenu();
}
