// Steps for play scripts in the card game:
//   chest GoldChest            wins a chest of this type
//   chest GoldChest 3 card 21  the same, with copies of a card in it
//   hours 3                    advances the clock
//   streets 24                 adds points for the goal chest, like streets fed in co-op matches
//   openings daily             chests open automatically from now on; with any other word, they don't
//   messages 1                 fails unless this many notifications about chests are scheduled
//   holds                      logs what the player has, for tests/killed.sh
#include "engine/platform/Notifications.h"
#include "engine/play/PlayScript.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/ShopFile.h"
#include "game/cards/store/chests/FreeChestTimer.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/wheel/DailySpin.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/save/files/FileLoad.h"

namespace {

const PlayVerb chestVerb("chest", [](PlayStep& step) {
  if (!step.WaitFor(UserData::FinishedLoading() && ChestSaveContainer::Available())) return false;
  const ChestType type = Chests::ParseChestType(step.Argument(1));
  ChestSlotInfo won = ChestSaveContainer::CreateChestSlotInfo(type, UserData::Instance->Arena());
  if (step.words.size() > 2) {
    won.specialCardGrantQuantity = std::stoi(step.Argument(2));
    won.specialCardGrantId = std::stoi(step.Argument(4));
  }
  const bool added = ChestSaveContainer::Instance()->AddChestToChestSlot(won);
  if (!added) throw std::runtime_error("no place is free");
  return true;
});

const PlayVerb hoursVerb("hours", [](PlayStep& step) {
  Time::AdvanceFakeClock(3600. * std::stod(step.Argument(1)));
  return true;
});

const PlayVerb streetsVerb("streets", [](PlayStep& step) {
  PlayerPrefsHandler& points = *PlayerPrefsHandler::Instance();
  points.SetGoalTarget(points.GoalTarget() + std::stoi(step.Argument(1)));
  return true;
});

const PlayVerb openingsVerb("openings", [](PlayStep& step) {
  Remote().AutoOpenChests = step.Argument(1) == "daily";
  return true;
});

const PlayVerb messagesVerb("messages", [](PlayStep& step) {
  const auto planned = std::ranges::count(Notifications::Scheduled(), "Chest", &Notification::channel);
  return step.WaitFor(planned == std::stoi(step.Argument(1)), 2);
});

const PlayVerb holdsVerb("holds", [](PlayStep& step) {
  if (!step.WaitFor(UserData::FinishedLoading() && Inventory::FinishedLoading())) return false;
  int copies = 0;
  for (const auto& [id, card] : Inventory::Instance()->playerInfoDynamicDictionary) copies += card->cardCount;
  const UserDataInfo& user = UserData::Instance->userDataInfo;
  ChestSlotInfos chests;  // from their file: after a start in the garage there is no ChestSaveContainer yet
  if (const auto stored = FileLoad::LoadStringWithLegacyChecks(Constants::FileType::Chests))
    FromText(*stored, "chests", chests);
  const auto chestsWon = std::ranges::count_if(chests.slots, [](const auto& slot) { return !slot.IsFree(); });
  Log("[Owns] card coins {}, gems {}, copies {}, emotes {}, avatars {}, chests {}",
      UserData::Instance->FreemiumCurrency(), UserData::Instance->PremiumCurrency(), copies, user.unlockedEmotes.size(),
      user.unlockedAvatars.size(), chestsWon);
  const auto deals = ShopFile::Read<DailyDealsDynamicCatalog>(Constants::FileType::Deals);
  int bought = 0, entries = 0;
  if (deals)
    for (const DailyPlayerDynamic& deal : deals->playerDynamic) bought += deal.purchasedCount;
  for (const auto& [event, count] : user.userSpecialEventsHistory) entries += count;
  QuestManager::LoadQuests();
  const auto waiting = std::ranges::count_if(QuestManager::questTracker.activeQuests,
                                             [](const auto& quest) { return quest.complete && !quest.redeemed; });
  Log("[Left] free baskets {}, crowds {}, tickets {}, entries {}, wheel {}, quests to collect {}",
      FreeChestTimer().NumFreeChests(), PlayerPrefsHandler::Instance()->GoalTarget(), user.eventTickets, entries,
      DailySpin::IsFree(), waiting);
  Log("[Left] deals of {} h, bought {}, refreshes {}", DateTime(deals ? deals->startTime : 0).Hour(), bought,
      DailyDeals().CoinRefreshAvailable());
  return true;
});

}  // namespace
