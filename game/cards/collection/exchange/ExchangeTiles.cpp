// The tiles and slots of the card exchange, and the list of possible results.
#include "game/cards/collection/exchange/ExchangeController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/PurchasePlayerWindow.h"
#include "game/cards/windows/Tooltip.h"
#include "game/shared/core/text/Say.h"

REGISTER(ExchangePlayerPrefab)
REGISTER(ExchangeSelectedPlayer)
REGISTER(ExchangePreviewWindow)

int ExchangePlayerPrefab::RequiredCount() const {
  const ExchangeInput* input = player ? ExchangeSettings::Instance().InputOf(player->rarity) : nullptr;
  return input ? input->count : 1;
}

void ExchangePlayerPrefab::SetPlayer(const PlayerInfoStatic* newPlayer, ExchangeController* newController,
                                     int newCount) {
  player = newPlayer;
  controller = newController;
  count = newCount;
  ShowCardTile(player, card, /*showMaxLevel*/ false);  // the number of copies is shown there
  SetRarityVisuals(player->rarity);
  ShowCount();
}

void ExchangePlayerPrefab::SetRarityVisuals(const std::string& rarity) {
  const size_t index = size_t(std::max(RarityRank(rarity), 0));  // unknown rarities look like common ones
  if (!rarityImage) return;
  if (index >= rarityColours.size()) return LogError("[Exchange] {} cards have no colour in this tile", rarity);
  rarityImage->colour = rarityColours[index];
}

void ExchangePlayerPrefab::ShowCount() {
  const bool enough = !controller || count >= RequiredCount();
  SetText(availableCountText, enough ? fmt::format("x{}", count) : fmt::format("<color=red>x{}</color>", count));
  if (qvButton) qvButton->interactable = enough;
}

void ExchangePlayerPrefab::AddToSelected() {
  if (!controller || count < RequiredCount() || !controller->ValidSelection(player)) return;
  count -= RequiredCount();
  ShowCount();
  controller->PlayerSelected(player);
}

void ExchangePlayerPrefab::GiveBack() {
  count += RequiredCount();
  ShowCount();
}

void ExchangePlayerPrefab::ToggleValidForSelection(const std::string& rarity) {
  ShowPart(lockedContainer, !rarity.empty() && (player->rarity != rarity || count < RequiredCount()));
}

void ExchangeSelectedPlayer::Show(const PlayerInfoStatic* player, const ExchangeInput* input) {
  const std::string empty = SayTagged("txtEmpty", "Empty");
  SetText(requiredSelectionText,
          input ? fmt::format("x{}\n{}", input->count, SayTagged("txt" + input->rarity, input->rarity)) : empty);
  ShowPart(playerPrefab, player != nullptr);
  if (player && playerPrefab) playerPrefab->SetPlayer(player, nullptr, input ? input->count : 1);
}

void ExchangePreviewWindow::Show() {
  if (!exchangeController || exchangeController->SelectedPlayers().empty() || !potentialResultsContainer) return;
  const CardList& selected = exchangeController->SelectedPlayers();
  std::string names;
  for (const PlayerInfoStatic* card : Inventory::Instance()->GetPoolOfAvailableCards(
           selected[0]->rarity, UserData::Instance->Arena(), ChestOrigin::MagicalExchange, &selected))
    names += (names.empty() ? "" : "\n") + card->Name();
  if (names.empty()) names = SayTagged("txtUnableToExchange", "");
  SetText(potentialResultsText, names);
  potentialResultsContainer->SetActive(true);
  shownSince = Time::RealNow();
}

void ExchangePreviewWindow::Press() {
  constexpr double longestClick = 0.5;  // seconds
  if (!potentialResultsContainer || !Interactable()) return;
  if (!potentialResultsContainer->ActiveSelf()) Show();
  const bool clicked = Time::RealNow() < shownSince + longestClick;
  pinned = clicked && !pinned;  // a second click hides the results again
  pressFrame = Time::frame;
}

void ExchangePreviewWindow::OnUpdate() {
  Button::OnUpdate();
  if (TooltipPrefab::PressedSince(pressFrame)) pinned = false;
  if (!IsPressed() && !pinned)
    ShowPart(potentialResultsContainer, false);
  else if (potentialResultsContainer && !potentialResultsContainer->ActiveSelf())
    Show();
}

void ExchangePreviewWindow::OnDisable() {
  Button::OnDisable();
  pinned = false;
  ShowPart(potentialResultsContainer, false);
}
