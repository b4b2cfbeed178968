#include "game/driving/progression/crates/Shop2025CratesHandler.h"

#include "engine/base/Format.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesList.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/CratesFTUE.h"

REGISTER(Shop2025CratesHandler)

bool Shop2025CratesHandler::ShouldBeActive() const {
  const CratesSystem* crates = CratesSystem::IfAvailable();
  if (!crates) return false;
  if (cratesFTUE && cratesFTUE->IsRunning()) return true;
  if (!crates->IsCratesUnlocked()) return false;
  if (!cratesFTUE || CratesFTUE::HasCratesTutorialBeenShown()) return true;
  return cratesFTUE->object->Active();  // the guide can still start
}

void Shop2025CratesHandler::ShowAll(bool shown) {
  for (const auto& part : {keysSection, cratesTabs, keysTabs}) ShowPart(part, shown);
}

void Shop2025CratesHandler::UpdateVisibility() {
  const bool shown = ShouldBeActive();
  ShowAll(shown);
  object->SetActive(shown);
}

void Shop2025CratesHandler::OnEnable() {
  if (CratesSystem::Available()) return Initialize();
  LogWarning("[Shop2025CratesHandler] CratesSystem is not available yet");
  Run(WaitForCrates());
}

Routine Shop2025CratesHandler::WaitForCrates() {
  constexpr float timeout = 5, step = 0.1f;  // seconds
  for (float waited = 0; waited < timeout && !CratesSystem::Available(); waited += step) co_await Seconds(step);
  if (!CratesSystem::Available()) {
    LogError("[Shop2025CratesHandler] CratesSystem still not available after timeout");
    co_return;
  }
  Log("[Shop2025CratesHandler] CratesSystem now available, initializing");
  Initialize();
}

void Shop2025CratesHandler::Initialize() {
  Refresh();
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    for (auto* changed : player->KeyEvents()) changed->Add(this, &Shop2025CratesHandler::Refresh);
  CratesSystem::Instance()->OnCrateRewardsReceived.Add(this, &Shop2025CratesHandler::OnRewardsReceived);
}

void Shop2025CratesHandler::Refresh() {
  UpdateKeyQuantities();
  PopulateCrates();
}

// Updates every frame: while the shop is open, the next free crate may become available, and the guide to the crates
// may start.
void Shop2025CratesHandler::OnUpdate() {
  Refresh();
  ShowAll(true);
}

void Shop2025CratesHandler::UpdateKeyQuantities() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return LogWarning("[Shop2025CratesHandler] PlayerInfo not available when updating key quantities");
  const struct {
    const Ref<Text>& text;
    const char* name;
    int held;
  } counts[] = {{bronzeKeyQuantityText, "bronzeKeyQuantityText", player->BronzeKey()},
                {silverKeyQuantityText, "silverKeyQuantityText", player->SilverKey()},
                {goldKeyQuantityText, "goldKeyQuantityText", player->GoldKey()}};
  for (const auto& count : counts)
    if (count.text)
      count.text->SetWords(Format("{0:N0}", count.held));
    else
      LogWarning("[Shop2025CratesHandler] {} is null!", count.name);
}

void Shop2025CratesHandler::PopulateCrates() {
  if (!CratesSystem::Available())
    return LogError("Error in Shop_2025_Canvas when populating crates: CratesSystem is not available!");
  std::vector<Ref<CratesListItem>> rows;
  for (CratesListItem* row : object->AllInChildren<CratesListItem>()) rows.emplace_back(row);
  CratesList::Fill(rows, this, [this](int crateId) { OnCrateClicked(crateId); });
}

void Shop2025CratesHandler::OnCrateClicked(int crateId) {
  if (!CratesSystem::Available()) return LogError("CratesSystem is not available!");
  const bool opened = CratesList::Open(crateId);
  if (opened) return;
  if (!CanvasManager::Available())
    return LogError("Error in OnCrateClicked callback: Cannot purchase crate, and CanvasManager is unavailable!");
  CratesList::OfferKeys(crateId);
}

// Only while the shop is shown. Otherwise the old crates popup shows the reward.
void Shop2025CratesHandler::OnRewardsReceived(int crateId, const CratesSystem::ObtainedRewards& rewards) {
  if (!object->Active()) return;
  if (!crateOpeningPopup) return LogError("CrateOpeningPopup is not assigned in Shop2025CratesHandler!");
  crateOpeningPopup->object->SetActive(true);
  crateOpeningPopup->PopulateWithRewards(crateId, rewards);
}
