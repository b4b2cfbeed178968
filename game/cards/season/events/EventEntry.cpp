#include "game/cards/season/events/EventEntry.h"

#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/chests/SkipChestOpening.h"
#include "game/cards/record/events/PlayerEvent.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/NetworkInfo.h"

namespace {

constexpr size_t lineUpSize = Inventory::numCardsInRoster;

void AddEventCard(EventLineUp& lineUp, const SpecialEventInfo& info, int id, bool featured) {
  const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(id);
  if (!card) {
    LogError("[Events] {} names card {}, which does not exist", info.uniqueID, id);
    return;
  }
  lineUp.cards.push_back({card, info.GetLevel(card->rarity, id)});
  lineUp.featured.push_back(featured);
}

// Fills the slots that the event leaves free with the cards that the player has in those slots.
void AddOwnCards(EventLineUp& lineUp) {
  CardList ownCards;
  for (const auto& [kind, cards] : Inventory::Instance()->roster())
    ownCards.insert(ownCards.end(), cards.begin(), cards.end());
  for (size_t i = lineUp.cards.size(); i < ownCards.size(); ++i) {
    if (!ownCards[i]) continue;
    lineUp.cards.push_back({ownCards[i], ownCards[i]->Level()});
    lineUp.featured.push_back(false);
  }
}

}  // namespace

EventLineUp EventEntry::BuildLineUp(const SpecialEventInfo& info, int preset) {
  EventLineUp lineUp;
  if (!Inventory::FinishedLoading()) return lineUp;
  if (info.eventRosters.empty()) {
    if (!info.useEventRoster) return lineUp;
    if (info.rosterIncludesInventory)
      AddOwnCards(lineUp);
    else if (info.validEventIds.size() >= lineUpSize)
      for (size_t i = 0; i < lineUpSize; ++i) AddEventCard(lineUp, info, info.validEventIds[i], /*featured*/ false);
    return lineUp;
  }

  const int presetCount = int(info.eventRosters.size());
  if (preset < 0 || preset >= presetCount) preset = Random::Range(0, presetCount);
  for (const int id : info.eventRosters[preset].ids) AddEventCard(lineUp, info, id, /*featured*/ true);
  if (info.rosterIncludesInventory)
    AddOwnCards(lineUp);
  else
    for (const int id : info.validEventIds) {
      if (lineUp.cards.size() >= lineUpSize) break;
      AddEventCard(lineUp, info, id, /*featured*/ false);
    }
  return lineUp;
}

bool EventEntry::SaveLineUp(const SpecialEventInfo& info, int preset) {
  if (!UserData::Instance) return false;
  const EventLineUp lineUp = BuildLineUp(info, preset);
  if (lineUp.cards.empty()) return false;
  UserData::Instance->SetSpecialEventPlayerRoster(info.eventTypeID, lineUp.cards, lineUp.featured);
  return true;
}

bool EventEntry::PaysWithTickets(const SpecialEventInfo& info) {
  return info.allowUseTickets && UserData::Instance && UserData::Instance->EventTickets() >= info.eventCostTickets;
}

EventEntry::Outcome EventEntry::Enter(const SpecialEventInfo& info) {
  UserData* player = UserData::Instance.Get();
  if (!player || int(info.eventTypeID) <= 0 || player->HasStartedEvent(info.eventTypeID)) return Outcome::Refused;
  if (!info.IsActive()) return Outcome::Refused;
  const EventLineUp lineUp = BuildLineUp(info);
  if (lineUp.cards.empty()) return Outcome::NoCards;

  int price = 0;
  const bool byTicket = PaysWithTickets(info);
  if (!info.IsFree()) {
    price = byTicket ? info.eventCostTickets : info.eventCostGems;
    if (!player->Pay(byTicket ? UserData::Currency::Tickets : UserData::Currency::Gems, price)) {
      PlayerEvent::StartSpecialEventPinch(info.eventTypeID, info.eventCostGems);
      return Outcome::CannotPay;
    }
  }
  player->OnNewSpecialEventStarted(info);
  player->SetSpecialEventPlayerRoster(info.eventTypeID, lineUp.cards, lineUp.featured);
  PlayerEvent::StartSpecialEvent(info.eventTypeID, /*gems*/ byTicket ? 0 : price, /*tickets*/ byTicket ? price : 0);
  return Outcome::Entered;
}

bool EventEntry::GrantLastReward(const SpecialEventInfo& info, const std::vector<EventRewardInfo>& rewards) {
  UserData* player = UserData::Instance.Get();
  const EventID kind = info.eventTypeID;
  if (!player || !player->HasStartedEvent(kind)) return true;
  const int wins = player->SpecialEventWins(kind);
  if (wins < 1 || wins > int(rewards.size()) || player->HasReceivedSpecialEventReward(kind, wins)) return true;
  const EventRewardInfo& reward = rewards[size_t(wins) - 1];
  // Try again later if the cards haven't loaded yet, or if the player is offline: RequestEventReward() would show a
  // message that they haven't asked for.
  if (!NetworkInfo::Instance()->InternetReachable() || !Chests::CanBeOpened()) return false;
  if (!UserData::CanAddReward(reward)) return true;
  const SkipChestOpening skip;  // the opening screen would block the popups that greet the player
  player->RequestEventReward(kind, reward, wins);
  return player->HasReceivedSpecialEventReward(kind, wins);
}

bool EventEntry::BuyRetry(const SpecialEventInfo& info) {
  UserData* player = UserData::Instance.Get();
  if (!player || !player->HasStartedEvent(info.eventTypeID)) return false;
  if (!info.allowRetryEvent || !info.RetriesRemaining() || !info.IsActive()) return false;
  if (!player->Pay(UserData::Currency::Gems, info.retryEventCostGems)) {
    PlayerEvent::RetrySpecialEventPinch(info.eventTypeID, info.retryEventCostGems);
    return false;
  }
  PlayerEvent::RetrySpecialEvent(info.eventTypeID, info.retryEventCostGems);
  player->RetrySpecialEvent(info.eventTypeID);
  return true;
}
