// Checks during play scripts that windows, shop and events of the card game match the save data.
#include "engine/base/Format.h"
#include "engine/interface/Toggle.h"
#include "game/cards/arenas/ArenaPrefab.h"
#include "game/cards/arenas/ToggleRoster.h"
#include "game/cards/arenas/road/ArenaRoadSection.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/menus/RecordsWindow.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/emotes/EmoteWindow.h"
#include "game/cards/menus/emotes/PurchaseEmoteButton.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/menus/quests/QuestsWindow.h"
#include "game/cards/menus/settings/PlayerProfileForm.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassButton.h"
#include "game/cards/season/BattlePassTierVis.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/season/ShopCardBattlePass.h"
#include "game/cards/season/events/EventEntry.h"
#include "game/cards/season/events/EventRewardRoad.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/season/events/SpecialEventActiveDisplay.h"
#include "game/cards/season/events/SpecialEventDisplay.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/deals/DealList.h"
#include "game/cards/store/deals/PurchasePlayerButton.h"
#include "game/cards/store/sales/CurrentSale.h"
#include "game/cards/store/sales/SalePopup.h"
#include "game/cards/store/shop/PurchaseSaleButton.h"
#include "game/cards/store/wheel/RouletteWheel.h"
#include "game/play/cards/CardWatch.h"
#include "game/shared/core/audio/AudioManager.h"

namespace CardWatch {

namespace {

// --- Cards

void CheckLineUp() {
  Inventory& cards = *Inventory::Instance();
  for (const RosterSection* lineUp : FindAll<RosterSection>()) {
    if (!lineUp->pullText || lineUp->Roster() != &cards.roster()) continue;
    int pull = 0;
    std::string expected, shown;
    for (const auto& [kind, places] : cards.roster())
      for (const PlayerInfoStatic* card : places) {
        pull += card->CurrentOverall();
        expected += card->Name() + " ";
      }
    for (const PlayerPrefab* tile : lineUp->inventoryItemContainer->AllInChildren<PlayerPrefab>())
      shown += tile->playerInfo->Name() + " ";
    Expect("the line-up", shown, expected, atOnce);
    Expect("what the line-up draws", lineUp->pullText->Words(), std::to_string(pull));
  }
  for (const ToggleRoster* tabs : FindAll<ToggleRoster>())
    for (size_t i = 0; i < tabs->rosterSelectButtons.size(); ++i) {
      const Toggle& tab = *tabs->rosterSelectButtons[i];
      Expect(fmt::format("whether line-up {} is chosen", i + 1), tab.On(), int(i) == cards.selectedRoster());
      Expect(fmt::format("whether line-up {} is locked", i + 1), tab.icon == "locked",
             Inventory::NeedsPass(int(i)) && !UserData::Instance->IsBattlePassUnlocked());
    }
}

void CheckCard() {
  const StatsWindow* window = Find<StatsWindow>();
  if (!window || !window->playerInfo || window->isUpgrading) return;
  const PlayerInfoStatic& card = *window->playerInfo;
  Expect("which card is open", window->nameText->Words(), card.Name(), atOnce);
  Expect("whether the open card is driven", IsShown(window->selectedText), card.IsSelected(), atOnce);
  if (!card.IsLocked())
    Expect("what the open card draws", window->overall->overallText->Words(), std::to_string(card.CurrentOverall()));
  if (!IsShown(window->upgradeContainer)) return;
  Expect("the copies of the open card", window->copiesText->Words(),
         fmt::format("{}/{}", card.CardCount(), card.GetUpgradeCardCost()));
  Expect("what the open card's next level costs",
         window->upgradeButton->aside.find(Format("{0:N0}", card.GetUpgradeCurrencyCost())) != std::string::npos, true);
}

// --- Windows

void CheckProfile(const UserData& player) {
  for (const RecordsWindow* records : FindAll<RecordsWindow>()) {
    Expect("how often the player has won", records->victoryCount->Words(),
           std::to_string(player.GetVictories(RecordCategory::ThisSeason)), atOnce);
    Expect("how often the player has lost", records->defeatCount->Words(),
           std::to_string(player.GetDefeats(RecordCategory::ThisSeason)), atOnce);
    Expect("the trophies of the player's best season", records->bestSeasonTrophies->Words(),
           Format("{0:N0}", player.GetHighestTrophies(RecordCategory::AllTime)), atOnce);
  }
  for (const AvatarPrefab* tile : FindAll<AvatarPrefab>())
    if (tile->avatar && tile->showIsCurrent && tile->checkmark && !tile->skipAvatarUpdate)
      Expect(fmt::format("whether the player wears avatar {}", tile->avatar->avatarId), tile->checkmark->ActiveSelf(),
             tile->avatar->avatarId == player.CurrentAvatar(), atOnce);
  const EmoteWindow* emotes = Find<EmoteWindow>();
  if (!emotes) return;
  std::vector<int> shown;
  for (const Ref<MenuEmotePrefab>& place : emotes->currentEmotePrefabs)
    shown.push_back(place->emote ? place->emote->emoteId : -1);
  Expect("the player's emotes", fmt::format("{}", fmt::join(shown, " ")),
         fmt::format("{}", fmt::join(player.CurrentEmotes(), " ")), atOnce);
}

// Claimed rewards have a tick. Earned ones have a button until they are claimed, which is only checked with `earned`.
void CheckReward(const char* source, const BaseRewardPrefab* reward, std::optional<bool> earned = {}) {
  if (!reward || reward->RewardIndex() < 0 || !reward->rewardClaimed) return;
  const std::string what = fmt::format("whether reward {} of {}", reward->RewardIndex(), source);
  Expect(what + " was taken", reward->rewardClaimed->ActiveSelf(), reward->IsClaimSaved());
  if (earned && reward->claimReward)
    Expect(what + " can be taken", reward->claimReward->ActiveSelf(), *earned && !reward->IsClaimSaved());
}

void CheckRewards(UserData& player) {
  for (const DailyCheckInRewardPrefab* day : FindAll<DailyCheckInRewardPrefab>()) CheckReward("the days", day);
  for (const EventRewardPrefab* win : FindAll<EventRewardPrefab>()) CheckReward("an event", win);
  for (const PointEventRewardPrefab* crowds : FindAll<PointEventRewardPrefab>()) CheckReward("the crowds", crowds);
  for (const ArenaRoadSectionReward* step : FindAll<ArenaRoadSectionReward>())
    Expect(fmt::format("whether reward {} of the road was taken", step->GetRewardUniqueID()),
           step->rewardVis->rewardClaimed->ActiveSelf(), player.HasReceivedReward(step->GetRewardUniqueID()));
  for (const DailyCheckInButton* today : FindAll<DailyCheckInButton>())
    Expect("whether a present of the day waits", today->alert->ActiveSelf(),
           DailyCheckInController::RewardsHandler().IsDailyRewardAvailable());
}

void CheckPass(const UserData& player) {
  const std::string hearts =
      fmt::format("{}/{}", player.BattlePassCurrentTierPoints(), BattlePassController::BattlePassTierLength());
  for (const BattlePassButton* button : FindAll<BattlePassButton>()) {
    if (button->progressText) Expect("the hearts at home", button->progressText->Words(), hearts);
    BattlePassController* window = StandardUIController::Instance()->BattlePass();
    if (window && StandardUIController::SeasonActive())
      Expect("whether the pass has something for the player", IsShown(button->claimRewardDisplay),
             std::ranges::any_of(window->Tiers(), &BattlePassTier::CanClaimAny));
  }
  const BattlePassController* pass = Find<BattlePassController>();
  if (!pass) return;
  const int tierOfPlayer = std::min(player.BattlePassTier(), BattlePassController::BattlePassTierCount());
  Expect("the tier of the pass", pass->presentTier->tierNumberText->Words(), std::to_string(tierOfPlayer));
  const auto full = std::ranges::count_if(pass->pointPips, [&](const Ref<Image>& heart) {
    return IsShown(heart) && heart->colour.value == pass->fullPip.value;
  });
  Expect("the hearts of the tier", int(full), player.BattlePassCurrentTierPoints());
  Expect("whether the player has the pass", IsShown(pass->passUnlockedContainer), player.IsBattlePassUnlocked());
  for (const BattlePassTierVis* tier : FindAll<BattlePassTierVis>()) {
    const std::string number = tier->tierIcon->tierNumberText->Words();
    Expect("whether tier " + number + " is for sale", IsShown(tier->unlockTierContainer),
           number == std::to_string(player.BattlePassTier() + 1));
    const bool reached = std::atoi(number.c_str()) <= player.BattlePassTier();
    CheckReward("all tiers", tier->freeRewardVis.Get(), reached);
    CheckReward("the pass", tier->premiumRewardVis.Get(), reached && player.IsBattlePassUnlocked());
  }
}

void CheckQuests() {
  for (const QuestDisplayPrefab* row : FindAll<QuestDisplayPrefab>()) {
    const ActiveQuest quest = QuestManager::GetActiveQuest(row->quest.questID);
    if (!quest.trackingID) continue;
    const std::string description = quest.GetDescription();
    Expect(fmt::format("what quest {} asks for", row->quest.questID), row->questDescription->Words(), description);
    if (!quest.complete)
      Expect("the progress that the player sees with " + description, row->questProgress->Words(),
             Format("{0:N0} / {1:N0}", quest.questProgress, quest.questTarget));
    Expect("how far the player is with " + description,
           fmt::format("{} {}", row->quest.questProgress, row->quest.redeemed),
           fmt::format("{} {}", quest.questProgress, quest.redeemed));
  }
}

void CheckSettings() {
  const PlayerProfileForm* form = Find<PlayerProfileForm>();
  const AudioManager* audio = AudioManager::instance.Get();
  if (!form || !audio || !IsShown(form->audioSettings)) return;
  Expect("whether there is music", form->musicToggle->On(), !audio->MuteMusic());
  Expect("whether there are effects", form->sfxToggle->On(), !audio->MuteSFX());
  Expect("whether it saves power", form->powerToggle->On(), UserData::PowerSaveEnabled());
}

void CheckArenas(const UserData& player) {
  const int unbuiltArena = int(Arena::instance->arenas.size()) - 1;  // the last arena isn't built yet
  for (const ArenaPrefab* arena : FindAll<ArenaPrefab>()) {
    if (!arena->isInitialized || !arena->locked) continue;
    const bool closed = arena->Id() > player.Arena();
    Expect(fmt::format("whether arena {} is closed", arena->Id()), arena->locked->ActiveSelf(), closed);
    if (closed && arena->Id() < unbuiltArena)
      ExpectWithin(fmt::format("the trophies that the player lacks for arena {}", arena->Id()), arena->leftToUnlockText,
                   Format("{0:N0}", arena->arenaInfo.trophyMin - player.TotalTrophies()), atOnce);
  }
}

// --- Shop and events

void CheckDeals(const UserData& player) {
  const DailyDeals* deals = DailyDeals::Instance.Get();
  if (deals && deals->Active()) {
    std::string shown, expected;
    for (const PurchasePlayerButton* tile : deals->dailyDealsContainer->AllInChildren<PurchasePlayerButton>())
      shown += fmt::format("{} {}, ", tile->playerNameText->Words(), IsShown(tile->checkMark) ? "bought" : "for sale");
    for (const DailyPlayerDynamic& deal : deals->Deals())
      if (DailyDealList::IsCard(deal.playerClass))
        expected += fmt::format("{} {}, ", Inventory::Instance()->GetPlayerInfoStatic(deal.id)->Name(),
                                deal.purchased ? "bought" : "for sale");
    Expect("the cards of the day", shown, expected);
  }
  for (const SalePopup* popup : FindAll<SalePopup>())
    if (const std::shared_ptr<CurrentSale> sale = popup->saleButton->GetCurrentSale()) {
      Expect("which offer is open", popup->saleButton->nameText->Words(), sale->item.ProductName(), atOnce);
      Expect("the picture of the open offer", NameOfPicture(popup->extraFeatureGraphic),
             fmt::format("salebanners/SaleBanner_{}_Transparent", sale->item.saleGraphic), atOnce);
    }
  for (const RouletteWheel* wheel : FindAll<RouletteWheel>())
    if (const RouletteEntry* prize = wheel->UnderPointer())
      Expect("the prize at the pointer", wheel->currentReward->amountText->Words(), std::to_string(prize->amount));
  for (const PurchaseEmoteButton* tile : FindAll<PurchaseEmoteButton>())
    if (tile->emotePrefab->emote)
      Expect(fmt::format("whether the player has emote {}", tile->emotePrefab->emote->emoteId),
             IsShown(tile->checkMark), CosmeticResources::EmoteIsUnlocked(*tile->emotePrefab->emote));
  for (const ShopCardBattlePass* pass : FindAll<ShopCardBattlePass>())
    Expect("whether the shop still sells the pass", IsShown(pass->passInactiveContainer),
           !player.IsBattlePassUnlocked());
}

void CheckEvents(const UserData& player) {
  const PointEventInfoHandler& crowds = PointEventController::InfoHandler();
  for (const PointEventController* window : FindAll<PointEventController>())
    Expect("the crowds of an event", window->pointsText->Words(), Format("{0:N0}", crowds.Points()));
  for (const PointEventProgressBar* bar : FindAll<PointEventProgressBar>())
    if (crowds.NextReward())
      ExpectWithin("the crowds up to the next reward", bar->nextRewardProgressText,
                   fmt::format("{}/", crowds.Points()));
  for (const PointEventButtonPrefab* button : FindAll<PointEventButtonPrefab>())
    if (button->claimContainer)
      Expect("whether the crowds have earned something", button->claimContainer->ActiveSelf(),
             crowds.IsRewardAvailable());
  for (const SpecialEventDisplay* event : FindAll<SpecialEventDisplay>()) {
    if (IsShown(event->eventButton)) {
      constexpr const char* ticket = "sprite=12";  // the icon of a ticket
      const bool free = event->Info().IsFree();
      Expect("whether an event is free", event->eventButton->aside.empty(), free);
      Expect("whether an event takes a ticket", event->eventButton->aside.find(ticket) != std::string::npos,
             !free && EventEntry::PaysWithTickets(event->Info()));
    }
    const EventID kind = event->EventId();
    if (event->Info().uniqueID != player.SpecialEventUniqueID(kind)) continue;
    const SpecialEventActiveDisplay& activeDisplay = *event->specialEventActive;
    if (!activeDisplay.Active()) continue;
    Expect("the wins in an event", activeDisplay.winCount->Words(), std::to_string(player.SpecialEventWins(kind)));
    const auto lost = std::ranges::count_if(activeDisplay.losses, [&](const Ref<Image>& mark) {
      return IsShown(mark) && mark->colour.value == activeDisplay.lost.value;
    });
    Expect("the losses in an event", int(lost), player.SpecialEventLoses(kind));
    std::vector<int> cards;
    for (const CardAndLevel& card : player.GetSpecialEventPlayerRoster(kind).value_or(std::vector<CardAndLevel>()))
      cards.push_back(card.Item1->id);
    if (IsShown(activeDisplay.eventRosterDisplay))
      ExpectTrucks("the trucks of an event", *activeDisplay.eventRosterDisplay, cards);
    Expect("whether an event goes on", IsShown(activeDisplay.continueButton), !player.HasFinishedEvent(kind));
  }
}

}  // namespace

void CheckWindows() {
  UserData& player = *UserData::Instance;
  CheckLineUp();
  CheckCard();
  CheckProfile(player);
  CheckPass(player);
  CheckRewards(player);
  CheckQuests();
  CheckSettings();
  CheckArenas(player);
  CheckDeals(player);
  CheckEvents(player);
}

}  // namespace CardWatch
