#include "game/driving/progression/quests/RovantaQuestsTracking.h"

#include "engine/base/Format.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"

REGISTER(RovantaQuestsTracking)

void RovantaQuestsTracking::OnCreate() {
  QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  if (!quests) return;
  quests->OnQuestsReset.Add(this, &RovantaQuestsTracking::OnQuestsReset);
  quests->OnQuestProgressFinished.Add(this, &RovantaQuestsTracking::OnQuestFinished);
}

void RovantaQuestsTracking::OnQuestsReset() {
  for (const auto& quest : QuestsSystemBase::Instance()->GetCurrentDailyQuests()) Report("begin", quest->QuestID);
}

void RovantaQuestsTracking::OnQuestFinished(int questId) { Report("complete", questId); }

void RovantaQuestsTracking::Report(const char* type, int questId) {
  auto& system = static_cast<RovantaQuestsSystem&>(*QuestsSystemBase::Instance());
  const auto find = [&](const Quests& quests) {
    const auto found = std::find_if(quests.begin(), quests.end(), [&](const auto& q) { return q->QuestID == questId; });
    return found == quests.end() ? nullptr : *found;
  };
  const std::shared_ptr<const QuestDataBase> daily = find(system.GetCurrentDailyQuests());
  const std::shared_ptr<const QuestDataBase> quest = daily ? daily : find(system.GetCurrentBonusQuests());
  if (!quest) return;

  const char* period = daily ? "daily" : "weekly";  // reports call the bonus quests weekly
  const Rewards rewards = system.GetRewardsForDailyQuest(questId).value_or(Rewards());
  const auto amount = [&](ResourceType kind) { return LookupOr(rewards, kind, 0); };
  Assets::Scripts::PlayerStat::Report(
      "Achievement", {.counter = "quest",
                      .type = type,
                      .game_mode = PlayerInfo::Available() ? PlayerInfo::Instance()->GetGenericGameModeInfo() : "",
                      .game_mode_2 = fmt::format("{}_{}_{}", period, questId, FirstCharacters(quest->QuestTitle, 70)),
                      .end_state = fmt::format("{}_{}_{}_{}", amount(ResourceType::Coin), amount(ResourceType::Diamond),
                                               amount(ResourceType::Gas), amount(ResourceType::EventAttempt))});
}
