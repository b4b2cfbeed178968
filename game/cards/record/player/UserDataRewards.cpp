#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/PlayerEvent.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

namespace {

struct Money {
  int gold = 0, gems = 0;
};
enum class Tickets { AsGems, AsNothing };  // how a report counts event tickets
// The coins and gems of a reward, for reports. Call this after AddReward, which finds out whether the player got gems
// in place of a cosmetic that they already had.
Money MoneyIn(const RewardInfo& reward, Tickets tickets) {
  const RewardType kind = reward.Kind();
  const bool duplicate = UserData::Instance && UserData::Instance->lastCosmeticWasDuplicate;
  if (kind == RewardType::Gold) return {reward.amount, 0};
  if (kind == RewardType::Gem || (kind == RewardType::EventTicket && tickets == Tickets::AsGems))
    return {0, reward.amount};
  if (kind == RewardType::Emote && duplicate) return {0, UserData::duplicateEmoteGems};
  if (kind == RewardType::Avatar && duplicate) return {0, UserData::duplicateAvatarGems};
  return {};
}

// Returns the id of the card that was given, or -1.
int GiveReward(UserData& player, const RewardInfo& reward, ChestOrigin origin, const std::string& cardPool = {}) {
  int card = -1;
  player.AddReward(reward.rewardType, reward.amount, reward.rewardArena, reward.rewardId, origin, card, cardPool);
  return card;
}

}  // namespace

bool UserData::CanAddReward(const RewardInfo& rewardInfo) {
  if (!FinishedLoading()) return false;
  const std::string& id = rewardInfo.rewardId;
  switch (rewardInfo.Kind()) {
    case RewardType::Chest:
      return Chests::CanBeOpened() && Chests::FindByName(id, rewardInfo.rewardArena);
    case RewardType::CardGrant: {
      if (!Inventory::FinishedLoading()) return false;
      const auto cardId = ParseInteger(id);
      if (!cardId) return Inventory::Instance()->upgradeInfo.ContainsKey(id);  // any card of a rarity
      return Inventory::Instance()->GetPlayerInfoStatic(int(*cardId)) != nullptr;
    }
    case RewardType::Emote:
    case RewardType::Avatar:
      return ParseInteger(id).has_value();
    case RewardType::Gold:
    case RewardType::Gem:
    case RewardType::EventTicket:
      return true;
    case RewardType::None:
    case RewardType::CommonCard:
    case RewardType::RareCard:
    case RewardType::EpicCard:
    case RewardType::LegendaryCard:
      break;
  }
  return false;
}

void UserData::AddReward(const std::string& rewardType, int amount, int rewardArena, const std::string& rewardId,
                         ChestOrigin chestOrigin, int& overrideCardId, const std::string& cardPool) {
  overrideCardId = -1;
  const RewardType kind = RewardTypeOf(rewardType);
  switch (kind) {
    case RewardType::None:
    case RewardType::CommonCard:  // RewardTypeOf() never returns this one and the next three
    case RewardType::RareCard:
    case RewardType::EpicCard:
    case RewardType::LegendaryCard:
      return LogWarning("[UserData] no such reward: {}", rewardType);
    case RewardType::Gold:
      Give(Currency::Coins, amount);
      return OnGranted.Raise({.coins = amount});
    case RewardType::Gem:
      Give(Currency::Gems, amount);
      return OnGranted.Raise({.gems = amount});
    case RewardType::EventTicket:
      Give(Currency::Tickets, amount);
      return OnGranted.Raise({.eventTickets = amount,
                              .title = SayTagged("txtEventTicketTitle", "EVENT TICKET"),
                              .text = SayTagged("useTicketToEnterEvents", "Use <sprite=12> to enter Events for Free!"),
                              .seen = {this, &UserData::CheckDraftTutorial}});
    case RewardType::Chest: {
      const ChestInfo* definition = Chests::FindByName(rewardId, rewardArena);
      if (!definition) return LogError("[UserData] no such chest: {}", rewardId);
      ChestInfo chest = *definition;
      if (!cardPool.empty()) chest.cardPool = cardPool;
      return Chests::Instance()->OpenChest(chest, rewardArena, true, chestOrigin);
    }
    case RewardType::CardGrant: {
      Inventory* cards = Inventory::Instance();
      cards->ParseCardRewardID(rewardId, overrideCardId, cardPool);
      const PlayerInfoStatic* card = cards->GetPlayerInfoStatic(overrideCardId);
      if (!card) return LogError("[UserData] no such card: {}", rewardId);
      cards->AddCards(card, amount);
      return OnGranted.Raise({.card = card, .copies = amount});
    }
    case RewardType::Emote:
    case RewardType::Avatar: {
      const auto id = ParseInteger(rewardId);
      if (!id) return LogError("[UserData] no such {}: {}", rewardType, rewardId);
      if (kind == RewardType::Emote && UnlockEmote(int(*id), true))
        OnGranted.Raise({.emotes = {int(*id)},
                         .title = SayTagged("txtEmoteTitle", "EMOTE"),
                         .text = SayTagged("changeEmoteMsg", "Change your Emotes by tapping your Nickname!")});
      if (kind == RewardType::Avatar && UnlockAvatar(int(*id), true))
        OnGranted.Raise({.avatars = {int(*id)},
                         .title = SayTagged("txtAvatarTitle", "AVATAR"),
                         .text = SayTagged("changeAvatarMsg", "Change your Avatar by tapping your Nickname!")});
    }
  }
}

// The sources of rewards

void UserData::AddReward(const TrophyRewardInfo& rewardInfo) {
  const int card = GiveReward(*this, rewardInfo, ChestOrigin::TrophyRoad);
  const auto [gold, gems] = MoneyIn(rewardInfo, Tickets::AsGems);
  // The trophy road uses the words "Gold" and "Gem". "Coins" and "Gems" mean the same, but are not reported.
  const bool isReported = rewardInfo.rewardType != "Coins" && rewardInfo.rewardType != "Gems";
  if (isReported) PlayerEvent::GrantTrophyReward(gold, gems, rewardInfo, card);
}

void UserData::AddReward(const BattlePassRewardInfo& rewardInfo, bool premium) {
  const int card = GiveReward(*this, rewardInfo, premium ? ChestOrigin::BattlePassVIP : ChestOrigin::BattlePass,
                              rewardInfo.cardPool);
  const auto [gold, gems] = MoneyIn(rewardInfo, Tickets::AsNothing);
  PlayerEvent::GrantPassReward(gold, gems, rewardInfo, card);
}

void UserData::AddReward(const DailyCheckInRewardInfo& rewardInfo, int checkInDay) {
  const int card = GiveReward(*this, rewardInfo, ChestOrigin::DailyCheckIn);
  const auto [gold, gems] = MoneyIn(rewardInfo, Tickets::AsGems);
  PlayerEvent::GrantCheckInReward(checkInDay, gold, gems, rewardInfo, card);
}

void UserData::AddReward(const PointEventRewardInfo& rewardInfo) {
  const int card = GiveReward(*this, rewardInfo, ChestOrigin::PointEvent);
  const auto [gold, gems] = MoneyIn(rewardInfo, Tickets::AsGems);
  PlayerEvent::GrantPointEventReward(gold, gems, rewardInfo, card);
}

void UserData::AddReward(EventID eventID, const EventRewardInfo& rewardInfo) {
  ChestOrigin origin = ChestOrigin::Draft;
  if (eventID == EventID::Feature) origin = ChestOrigin::Feature;
  if (eventID == EventID::Mirror) origin = ChestOrigin::Mirror;
  const int card = GiveReward(*this, rewardInfo, origin);
  const bool isCosmetic = IsOneOf(rewardInfo.Kind(), {RewardType::Emote, RewardType::Avatar});
  const auto [gold, gems] = isCosmetic ? Money() : MoneyIn(rewardInfo, Tickets::AsGems);
  PlayerEvent::GrantEventReward(eventID, gold, gems, rewardInfo, card);
}

void UserData::AddReward(const ReferralRewardInfo& rewardInfo) {
  RewardInfo reward = rewardInfo;
  reward.rewardArena = Arena();
  GiveReward(*this, reward, ChestOrigin::ReferralReward);
}
