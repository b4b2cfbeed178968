#include "game/cards/record/events/PlayerEvent.h"

#include "engine/base/Format.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/UserData.h"

namespace {

// Reports take the number of tickets from the reward's id, which is empty in our content. Only reports of the season
// pass use the amount.
int TicketsById(const RewardInfo& reward) {
  return reward.Kind() == RewardType::EventTicket ? int(ParseInteger(reward.rewardId).value_or(0)) : 0;
}

// The ids of the emote and the avatar in a reward; -1 if there is none, or if the player already had it. Call it after
// giving the reward.
std::string CosmeticIn(const RewardInfo& reward) {
  const bool isNew = !UserData::Instance || !UserData::Instance->lastCosmeticWasDuplicate;
  const auto id = [&](RewardType kind) {
    return reward.Kind() == kind && isNew ? int(ParseInteger(reward.rewardId).value_or(-1)) : -1;
  };
  return fmt::format("{}_{}", id(RewardType::Emote), id(RewardType::Avatar));
}

void Report(const std::string& type, const std::string& detail, int gold, int gems, int tickets,
            const RewardInfo& reward, int card) {
  CardReport::Values values{.counter = "currency_grant",
                            .type = type,
                            .type_2 = detail,
                            .game_mode = fmt::format("{}_{}_0_{}_0", gold, gems, tickets),
                            .boss_info = CosmeticIn(reward)};
  if (reward.Kind() == RewardType::CardGrant)
    values.end_state =
        Inventory::GetEndStateCardString(card >= 0 ? std::to_string(card) : reward.rewardId, reward.amount);
  if (reward.Kind() == RewardType::Chest)
    values.currentLevel = int(Parse<ChestType>(reward.rewardId).value_or(ChestType::WoodenChest));
  CardReport::Send("Search", std::move(values));
}

}  // namespace

void PlayerEvent::GrantTrophyReward(int goldReward, int gemReward, const TrophyRewardInfo& rewardInfo,
                                    int overrideCardId) {
  Report("trophy_road", std::to_string(rewardInfo.trophy), goldReward, gemReward, TicketsById(rewardInfo), rewardInfo,
         overrideCardId);
}

void PlayerEvent::GrantPassReward(int goldReward, int gemReward, const BattlePassRewardInfo& rewardInfo,
                                  int overrideCardId) {
  const int tickets = rewardInfo.Kind() == RewardType::EventTicket ? rewardInfo.amount : 0;
  Report("battle_pass", fmt::format("{}_{}", rewardInfo.tier, rewardInfo.premium), goldReward, gemReward, tickets,
         rewardInfo, overrideCardId);
}

void PlayerEvent::GrantCheckInReward(int checkInDay, int goldReward, int gemReward,
                                     const DailyCheckInRewardInfo& rewardInfo, int overrideCardId) {
  Report("daily_check_in", std::to_string(checkInDay), goldReward, gemReward, TicketsById(rewardInfo), rewardInfo,
         overrideCardId);
}

void PlayerEvent::GrantPointEventReward(int goldReward, int gemReward, const PointEventRewardInfo& rewardInfo,
                                        int overrideCardId) {
  Report("point_event", std::to_string(rewardInfo.points), goldReward, gemReward, TicketsById(rewardInfo), rewardInfo,
         overrideCardId);
}

void PlayerEvent::GrantEventReward(EventID eventType, int goldReward, int gemReward, const EventRewardInfo& rewardInfo,
                                   int overrideCardId) {
  const std::string name = NameInReports(eventType);
  const UserData* player = UserData::Instance.Get();
  const int wins = player ? player->SpecialEventWins(eventType) : -1,
            losses = player ? player->SpecialEventLoses(eventType) : -1;
  Report(name.empty() ? "" : name + "_claim", fmt::format("{}_{}", wins, losses), goldReward, gemReward,
         TicketsById(rewardInfo), rewardInfo, overrideCardId);
}
