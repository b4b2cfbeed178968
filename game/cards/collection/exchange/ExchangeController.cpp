#include "game/cards/collection/exchange/ExchangeController.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/PurchasePlayerWindow.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/text/Say.h"

REGISTER(ExchangeController)

namespace {

UserData::Currency CurrencyOf(const ExchangeInput& input) {
  return input.usesGems ? UserData::Currency::Gems : UserData::Currency::Coins;
}
// Shows a message if there are none left.
bool AnyExchangesLeft() {
  if (ExchangeSettings::RemainingExchanges() > 0) return true;
  ToastInMenu(SayTagged("txtNoExchangesLeft", "0 Exchange attempts left. Come back next week for more!"));
  return false;
}
std::string CostInReports(const ExchangeInput& input) {
  return input.usesGems ? fmt::format("0_{}_0_0_0", -input.cost) : fmt::format("{}_0_0_0_0", -input.cost);
}

}  // namespace

void ExchangeController::OnCreate() {
  QvWindow::OnCreate();
  PopulateContainer();
  SetTextInfo();
}

void ExchangeController::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(UserData::OnExchangeCountChange, &ExchangeController::SetTextInfo);
}

CardList ExchangeController::GetExchangeablePlayers() const {
  const Inventory* inventory = Inventory::IfAvailable();
  if (!inventory || !UserData::FinishedLoading()) return {};
  CardList cards;
  const ExchangeSettings& settings = ExchangeSettings::Instance();
  for (const PlayerInfoStatic* card : inventory->playerInfoStatic) {
    const ExchangeInput* input = settings.InputOf(card->rarity);
    if (!input || card->CardCount() < std::max(input->count, 1) || UserData::Instance->Arena() < input->minArena)
      continue;
    cards.push_back(card);
  }
  // A single card has to fill both slots.
  if (cards.size() == 1 && cards[0]->CardCount() < 2 * settings.InputOf(cards[0]->rarity)->count) return {};
  const auto rarity = [](const PlayerInfoStatic* card) { return RarityRank(card->rarity); };
  std::ranges::stable_sort(cards, std::greater(), rarity);  // the rarest first
  return cards;
}

void ExchangeController::PopulateContainer() {
  selectedPlayers.clear();
  const CardList cards = GetExchangeablePlayers();
  if (cardGridContainer && scrollRect)  // the grid has shrunk to fit the previous cards
    Rect::Of(cardGridContainer.Get())->SetSize(scrollRect->GetRect().Extent());
  if (exchangePlayerPrefab && cardGridContainer)
    ShowRows(tiles, cards, exchangePlayerPrefab.Get(), cardGridContainer.Get(),
             [this](ExchangePlayerPrefab& tile, const PlayerInfoStatic* card) {
               tile.SetPlayer(card, this, card->CardCount());
             });
  ShowPart(cardGridContainer, !cards.empty());
  ShowPart(noCardsContainer, cards.empty());
  ShowPart(exchangeResultContainer, !cards.empty());
  ShowSelection();
}

// Selection

const ExchangeInput* ExchangeController::CurrentInput() const {
  return selectedPlayers.empty() ? nullptr : ExchangeSettings::Instance().InputOf(selectedPlayers[0]->rarity);
}

ExchangePlayerPrefab* ExchangeController::TileOf(const PlayerInfoStatic* card) const {
  for (const Ref<ExchangePlayerPrefab>& tile : tiles)
    if (tile && tile->Player() == card) return tile.Get();
  return nullptr;
}

bool ExchangeController::ValidSelection(const PlayerInfoStatic* card) const {
  return selectedPlayers.empty() || selectedPlayers[0]->rarity == card->rarity;
}

// A third card goes into the first slot. The card there moves to the second slot, whose card is given back.
void ExchangeController::PlayerSelected(const PlayerInfoStatic* card) {
  if (selectedPlayers.size() == 2) {
    if (ExchangePlayerPrefab* tile = TileOf(selectedPlayers[1])) tile->GiveBack();
    selectedPlayers = {card, selectedPlayers[0]};
  } else {
    selectedPlayers.push_back(card);
  }
  ShowSelection();
}

void ExchangeController::PlayerDeselected(int slot) {
  if (slot >= int(selectedPlayers.size()))
    return ToastInMenu(SayTagged("txtExchangeSelect", "Select a " + CardNoun() + " to exchange!"));
  if (ExchangePlayerPrefab* tile = TileOf(selectedPlayers[slot])) tile->GiveBack();
  selectedPlayers.erase(selectedPlayers.begin() + slot);
  ShowSelection();
}

void ExchangeController::ShowSelection() {
  const ExchangeInput* input = CurrentInput();
  const auto chosen = [&](size_t slot) { return slot < selectedPlayers.size() ? selectedPlayers[slot] : nullptr; };
  if (selectedPlayer1) selectedPlayer1->Show(chosen(0), input);
  if (selectedPlayer2) selectedPlayer2->Show(chosen(1), input);
  const char* currency = input && input->usesGems ? "<sprite=0>" : "<sprite=1>";
  SetText(costText, input ? fmt::format("{} {}", currency, input->cost) : fmt::format("{} ??", currency));
  if (costCanvasGroup) costCanvasGroup->alpha = input ? 1 : 0.5f;
  ShowPart(resultPlayer, input != nullptr);
  ShowPart(previewWindowButton, input != nullptr);
  if (input && resultPlayer) resultPlayer->SetRarityVisuals(input->rarity);
  const std::string rarity = input ? input->rarity : "";
  std::string result;
  if (input) result = fmt::format("x{} {}", input->count, SayTagged("ExchangeRandom" + rarity, "Random\n" + rarity));
  SetText(resultRarity, result);
  for (const Ref<ExchangePlayerPrefab>& tile : tiles)
    if (tile) tile->ToggleValidForSelection(rarity);
  OnSelectedPlayersChanged(rarity, chosen(0) ? chosen(0)->id : -1, chosen(1) ? chosen(1)->id : -1);
}

void ExchangeController::SetTextInfo() {
  const std::string cards = CardNoun(true), card = CardNoun();
  const std::string time = StandardModule::ExtensionMethods::ToCustomString(ExchangeSettings::IsExchangeOpen().left,
                                                                            {.showDaysAsHours = true});
  SetText(exchangablePlayersText, SayTagged("txtExchangeableTowers", "Exchangeable " + cards));
  SetText(descriptionText, SayTagged("txtExchangeTakeCopies", "I'll take your extra copies of " + cards +
                                                                  ", and exchange them for a different " + card +
                                                                  " of the same rarity!"));
  SetText(subDescriptionText, SayTagged("txtAfterExchanging", "After exchanging, you won't lose the original " + card +
                                                                  " in your Inventory."));
  SetText(eventEndsInText, SayTagged("txtExchangeEndsIn", "Exchange Event ends in {0}", time));
  SetText(exchangesLeftText,
          SayTagged("txtExchangesLeft", "Exchange attempts left: {0}", ExchangeSettings::RemainingExchanges()));
  SetText(noPlayersText, SayTagged("txtExchangeCollectCopies",
                                   "You don't have any exchangeable " + cards + ".\nCollect extra copies of {0} " +
                                       cards + " to use the Magical Exchange!",
                                   ExchangeSettings::Instance().GetInputsString()));
}

// The exchange

void ExchangeController::ExchangeButtonClick() {
  if (!ConnectionCheck() || !OfferCheck(ExchangeSettings::IsExchangeOpen().open)) return;
  if (!AnyExchangesLeft()) return;
  if (selectedPlayers.size() == 2) return ExchangeContinuePopup();
  ToastInMenu(SayTagged("txtSelectTowersToExchange", "Select 2 " + CardNoun(true) + " to Exchange!"));
}

void ExchangeController::ExchangeContinuePopup() {
  const ExchangeInput* input = CurrentInput();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!input || !menus) return;
  const std::map<std::string, std::string> icons = {
      {"Legendary", legendaryResult}, {"Epic", epicResult}, {"Rare", rareResult}};
  const std::string icon = LookupOr(icons, input->rarity, commonResult);
  const std::string question =
      SayTagged("txtPayToExchange", "Pay {0}  {1} to Exchange {2} + {3} for {4} Random {5}?", input->cost,
                input->usesGems ? "<sprite=0>" : "<sprite=1>", selectedPlayers[0]->Name(), selectedPlayers[1]->Name(),
                input->count, SayTagged("txt" + input->rarity, input->rarity));
  const std::string reminder =
      SayTagged("txtRememberExchange",
                "Remember, exchanging will take {0} copies of each exchanged " + CardNoun() + " from your Inventory!",
                input->count);
  menus->ShowGenericPopup(
      {.title = SayTagged("txtExchangeTower", "Exchange " + CardNoun(true)),
       .messages = {GenericPopupMessage(question, icon, {}, true), GenericPopupMessage(reminder, {}, {}, true)},
       .ok = SayTagged("txtYes", "Yes"),
       .cancel = SayTagged("txtNotNow", "Not now"),
       .onOk = {this, [this] { ExchangeSelectedPlayers(); }},
       .okCosts = true,
       .alreadyLocalized = true});
}

void ExchangeController::Pinch(const ExchangeInput& input) {
  if (auto* menus = StandardUIController::IfAvailable())
    menus->ShowPinchPopup(input.usesGems, {this, &ExchangeController::CloseWindow});
  CardReport::Send("Registration Complete", {.counter = "pinch",
                                             .type = "exchange_towers",
                                             .type_2 = fmt::format("{}_{}_{}_{}", selectedPlayers[0]->id, input.count,
                                                                   selectedPlayers[1]->id, input.count),
                                             .game_mode = CostInReports(input)});
}

// Checks everything again: the exchange day may have ended while the dialog was open.
bool ExchangeController::ExchangeSelectedPlayers() {
  const ExchangeInput* input = CurrentInput();
  if (selectedPlayers.size() != 2 || !input || !UserData::FinishedLoading()) return false;
  if (!OfferCheck(ExchangeSettings::IsExchangeOpen().open) || !AnyExchangesLeft()) return false;
  const PlayerInfoStatic *first = selectedPlayers[0], *second = selectedPlayers[1];
  const int taken = input->count * (first == second ? 2 : 1);
  if (first->CardCount() < taken || second->CardCount() < taken) return false;
  const PlayerInfoStatic* result = ExchangeSettings::Instance().GetOutputPlayer(first, second);
  if (!result) {
    if (auto* menus = StandardUIController::IfAvailable())
      menus->ShowGenericPopup(
          {.title = SayTagged("txtCantExchange", "Can't Exchange!"),
           .message = SayTagged("txtUnableToExchange", "Sorry, these " + CardNoun(true) + " are unable for exchange."),
           .ok = SayTagged("txtOkay", "Okay"),
           .alreadyLocalized = true});
    return false;
  }
  UserData& user = *UserData::Instance;
  const bool paid = user.Pay(CurrencyOf(*input), input->cost);  // after all other checks
  if (!paid) {
    Pinch(*input);
    return false;
  }
  user.SetExchangeCount(user.ExchangeCount() + 1);
  Inventory& inventory = *Inventory::Instance();
  inventory.RemoveCards(first, input->count);
  inventory.RemoveCards(second, input->count);
  inventory.AddCards(result, input->count);
  QuestManager::ProgressQuests(QuestType::UseMagicalExchange, 1);
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "exchange_towers",
                              .type_2 = fmt::format("{}_{}_{}_{}", first->id, input->count, second->id, input->count),
                              .game_mode = CostInReports(*input),
                              .end_state = fmt::format("{}_{}", result->id, input->count)});
  Run(ShowExchange(first, second, result, input->count));
  PopulateContainer();
  return true;
}

Routine ExchangeController::ShowExchange(const PlayerInfoStatic* in1, const PlayerInfoStatic* in2,
                                         const PlayerInfoStatic* result, int count) {
  if (animPlayer1) animPlayer1->SetPlayer(in1, nullptr, count);
  if (animPlayer2) animPlayer2->SetPlayer(in2, nullptr, count);
  ShowCardTile(result, resultPlayerTransform);
  ShowPart(exchangePlayersAnimation, true);
  OverrideCanNativeClose(false);
  co_await Seconds(exchangePlayersAnimationLength);
  ShowPart(exchangePlayersAnimation, false);
  if (auto* menus = StandardUIController::IfAvailable())
    menus->ShowRewardPopup(result, count, /*coins*/ 0, /*gems*/ 0, /*eventTickets*/ 0, Say("EXCHANGE RESULT"));
  OverrideCanNativeClose(true);
}
