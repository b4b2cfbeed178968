// Events that change what the player gets, has or pays.
#include "game/cards/guides/GuideEvent.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/cards/store/shop/PurchaseChestButton.h"
#include "game/shared/save/QvPrefs.h"

namespace {

UserData* Player() { return UserData::FinishedLoading() ? UserData::Instance.Get() : nullptr; }

// Chests

// Grants as many chests as the first parameter says, if fewer slots are occupied than the second one says.
void GrantGameWinChest(const GuideEvent& e) {
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();
  if (!chests || !GameController::Instance || chests->NumOccupiedSlots() >= e.ReadInt(1)) return;
  for (int i = 0; i < e.ReadInt(0); ++i) GameController::Instance->DetermineAndGrantReward();
}

void BonusCardsInChest(const GuideEvent& e) {
  if (!e.Needs(2)) return;
  const std::vector<int> ids = e.List(0), quantities = e.List(1);
  for (size_t i = 0; i < std::min(ids.size(), quantities.size()); ++i) e.controller.QueueCard(ids[i], quantities[i]);
  if (e.Has(3)) e.controller.SetCardReplacement(e.ReadBool(2));
}

void BoostCardChance(const GuideEvent& e) {
  if (!e.Needs(5)) return;
  e.controller.SetBoostedCard(e.ReadInt(0), e.ReadInt(1), e.ReadInt(2), e.ReadInt(4));
  if (e.ReadBool(3)) e.AddCleanUp(&MenuTutorial::ClearBoostChance);
}

void EndBoostCard(const GuideEvent& e) { e.controller.ClearBoostedCard(); }

void RedrawShopChests() {
  for (PurchaseChestButton* chest : FindAll<PurchaseChestButton>()) chest->UpdateInfo();
}

void OverrideChestPrice(const GuideEvent& e) {
  e.Needs(2);  // only to log an error: without a price, the chest is free
  e.controller.SetOverrideChestPrice(ChestType(e.ReadInt(0)), e.ReadInt(1));
  RedrawShopChests();
}

void ClearChestPriceOverride(const GuideEvent& e) {
  e.controller.ClearChestPriceOverride();
  RedrawShopChests();
}

// Offers

void ShowSale(const GuideEvent& e) {
  if (e.Needs(1) && DailySale::Instance) DailySale::Instance->SetCurrentSaleFromProductID(e.Text(0), /*showSale*/ true);
}

void OverrideDailyDeal(const GuideEvent& e) {
  if (!e.Needs(5) || !DailyDeals::Instance) return;
  const std::string rarity = e.Text(1);
  DailyPlayerDynamic deal;
  deal.id = std::max(DailyDeals::GetCardOfClass(rarity, CardPools::allCards), 0);
  deal.playerClass = rarity;
  deal.price = e.ReadInt(2);
  deal.payout = e.ReadInt(3);
  deal.isGems = e.ReadBool(4);
  deal.generatedFromJson = true;
  DailyDeals::Instance->ReplaceDailyDeal(e.ReadInt(0), deal);
}

// Save data

void GrantGems(const GuideEvent& e) {
  if (UserData* user = Player()) user->Give(UserData::Currency::Gems, e.ReadInt(0));
}

void SetMinTrophies(const GuideEvent& e) {
  UserData* user = Player();
  if (user && e.Needs(1) && user->TotalTrophies() < e.ReadInt(0)) user->SetTotalTrophyAmount(e.ReadInt(0));
}

// Despite the name, this sets the points for the Crowd Chest, not the number of co-op matches left.
void SetCoopTickets(const GuideEvent& e) { PlayerPrefsHandler::Instance()->SetGoalTarget(e.ReadInt(0)); }

void SetPlayerPref(const GuideEvent& e) {
  if (!e.Needs(3)) return;
  switch (e.ReadEnum(1, TutorialDB::VariableType::Int)) {
    case TutorialDB::VariableType::Int:
      return QvPrefs::SetInt(e.Text(0), e.ReadInt(2));
    case TutorialDB::VariableType::Float:
      return QvPrefs::SetFloat(e.Text(0), e.ReadFloat(2));
    case TutorialDB::VariableType::String:
      return QvPrefs::SetString(e.Text(0), e.Text(2));
  }
}

void SendTrackingEvent(const GuideEvent& e) {
  CardReport::Send("Tutorial Complete", {.counter = "tutorial", .type = e.Text(0)});
}

}  // namespace

std::span<const GuideEvent::Handler> GuideEvent::Rewards() {
  static const Handler handlers[] = {{Type::GrantGameWinChest, ::GrantGameWinChest},
                                     {Type::BonusCardsInChest, ::BonusCardsInChest},
                                     {Type::BoostCardChance, ::BoostCardChance},
                                     {Type::EndBoostCard, ::EndBoostCard},
                                     {Type::OverrideChestPrice, ::OverrideChestPrice},
                                     {Type::ClearChestPriceOverride, ::ClearChestPriceOverride},
                                     {Type::ShowSale, ::ShowSale},
                                     {Type::OverrideDailyDeal, ::OverrideDailyDeal},
                                     {Type::GrantGems, ::GrantGems},
                                     {Type::SetMinTrophies, ::SetMinTrophies},
                                     {Type::SetCoopTickets, ::SetCoopTickets},
                                     {Type::SetPlayerPref, ::SetPlayerPref},
                                     {Type::SendTrackingEvent, ::SendTrackingEvent}};
  return handlers;
}
