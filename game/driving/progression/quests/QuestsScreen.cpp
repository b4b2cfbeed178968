#include "game/driving/progression/quests/QuestsScreen.h"

#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"

REGISTER(QuestsScreen)

void QuestsScreen::OpenQuestsMenuFrom(UIState oldState) {
  previousState = oldState;
  object->SetActive(true);
  if (animator) animator->Play("Quests_Window");
  newQuests = GameClock::UtcNow() + QuestsSystemBase::Instance()->GetTimeUntilDailyQuestsReset();
  ShowTimer();
  _updateTimerCoroutine.Stop();
  _updateTimerCoroutine = Run(UpdateTimer());
  ranks.clear();
  ShowQuests();
  OnQuestsScreenOpened.Raise();
}

void QuestsScreen::ShowQuests() {
  FillRows(_dailyQuestsListItems, true);
  FillRows(_bonusQuestsListItems, false);
}

TimeSpan QuestsScreen::TimeLeft() const { return std::max(newQuests - GameClock::UtcNow(), TimeSpan()); }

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

  enum Rank { CanBeClaimed, InProgress, Claimed };  // from top to bottom
  struct Entry {
    int rank;  // when the screen was opened
    bool accepted;
    size_t quest;
    Rewards rewards;
  };
  std::vector<Entry> order;
  for (size_t i = 0; i < quests.size(); ++i) {
    const std::optional<Rewards> rewards = system.GetRewardsForDailyQuest(quests[i]->QuestID);
    if (!rewards) return LogError("error getting quest data when opening quest dscreen! can't get reward data");
    const int id = quests[i]->QuestID;
    const bool accepted = daily ? system.IsDailyQuestRewardsAccepted(id) : system.IsBonusQuestRewardsAccepted(id);
    const bool finished = progress[i] >= float(quests[i]->NumRequired);
    const Rank now = finished ? CanBeClaimed : InProgress;
    order.push_back({ranks.try_emplace(id, accepted ? Claimed : now).first->second, accepted, i, *rewards});
  }
  std::stable_sort(order.begin(), order.end(), [](const Entry& a, const Entry& b) { return a.rank < b.rank; });
  const auto claimed = [](const Entry& entry) { return entry.rank == Claimed; };
  // Claimed quests fill the list from the bottom up.
  std::reverse(std::find_if(order.begin(), order.end(), claimed), order.end());

  const auto claim =
      daily ? &QuestsSystemBase::OnDailyQuestRewardsAccepted : &QuestsSystemBase::OnBonusQuestRewardsAccepted;
  for (size_t row = 0; row < rows.size(); ++row) {
    if (LerpAndAnimateSpawner* points = rows[row]->racePassXP_Particle_Spawner.Get()) {
      points->parentForInstance = object;
      points->flight.finishLocation = racePassXP_Particle_EndLocation;
    }
    const Entry& entry = order[row];
    const auto& quest = static_cast<const QuestData&>(*quests[entry.quest]);
    rows[row]->SetQuestInfo(quest.TranslatedTitle(), quest.Icon, entry.accepted, entry.rewards,
                            {this,
                             [this, &system, claim, id = quest.QuestID] {
                               (system.*claim)(id);
                               // The reward may count for other quests. After midnight, the rows only change when the
                               // screen is opened again. Until then the player can still claim these rewards.
                               if (TimeLeft() > TimeSpan()) Later(0, &QuestsScreen::ShowQuests);
                             }},
                            QuestType(quest.QuestType), quest.ValidMissionTypes, progress[entry.quest],
                            float(quest.NumRequired));
  }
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
