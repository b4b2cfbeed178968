#include "game/driving/progression/crates/CratesButton.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CratesList.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"

REGISTER(CratesButton)
REGISTER(CrateButton)
REGISTER(CratesPanel)

bool CratesButton::IsCratesSystemEnabled() {
  if (!RunningGame() || !GameplayManager::Available() || !GameplayManager::IsTutorialShown()) return false;
  const CratesSystem* crates = CratesSystem::IfAvailable();
  return crates && (_ftueIsRunning || crates->IsCratesUnlocked());
}

void CratesButton::SetFTUERunningState(bool isRunning) {
  _ftueIsRunning = isRunning;
  for (CratesButton* button : FindAll<CratesButton>(Inactive::Include)) button->UpdateVisibility();
}

void CratesButton::UpdateVisibility() { object->SetActive(IsCratesSystemEnabled()); }

void CratesButton::OnStart() {
  UpdateVisibility();
  GameplayManager::Instance()->OnMissionComplete.Add(this, &CratesButton::UpdateVisibility);
  Tandrel::EventManager::Instance()->AddListener(this);
  if (CratesSystem* crates = CratesSystem::IfAvailable()) crates->OnCratePurchased.Add(this, &CratesButton::Refresh);
  PlayerInfo& player = *PlayerInfo::Instance();
  player.OnBronzeKeyValueChanged.Add({this, [this](int change, int) { OnKeysChanged(change, bronzeParticles); }});
  player.OnSilverKeyValueChanged.Add({this, [this](int change, int) { OnKeysChanged(change, silverParticles); }});
  player.OnGoldKeyValueChanged.Add({this, [this](int change, int) { OnKeysChanged(change, goldParticles); }});
  UpdateAlert();
}

void CratesButton::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::GarageLoaded) Refresh();
}

void CratesButton::OnKeysChanged(int change, const Ref<CanvasParticles>& particles) {
  if (change > 0 && particles) {
    particles->object->SetActive(false);
    particles->object->SetActive(true);
  }
  Refresh();
}

void CratesButton::Refresh() {
  UpdateVisibility();
  UpdateAlert();
}

// The next free crate may become available while the garage is open.
Routine CratesButton::Watch() {
  for (;; co_await RealSeconds(1)) UpdateAlert();
}

void CratesButton::UpdateAlert() {
  if (!alertDot) return;
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  bool canOpenCrate = false;
  // A crate that is opened before the quests are loaded wouldn't count for them.
  if (quests && quests->IsQuestDataReady() && IsCratesSystemEnabled())
    canOpenCrate = std::ranges::any_of(CratesSystem::Instance()->GetAllAvailableCrates(), [](const CrateData& crate) {
      return CratesSystem::Instance()->CanBuyCrate(crate);
    });
  alertDot->SetActive(canOpenCrate);
}

void CratesButton::OnClick() { CanvasManager::Instance()->ShowCratesScreen(); }

void CrateButton::SetState(bool selected) {
  ShowPart(selectedBorder, selected);
  ShowPart(normalBorder, !selected);
}

void CrateButton::BuyCrate(int crateId) {
  CrateData crate;
  if (!CratesSystem::Instance()->GetCrateData(crateId, crate))
    return LogError("Error when buying crate! crate data for crate with id: {} doesn't exist!", crateId);
  const bool opened = CratesList::Open(crateId);
  if (opened) return;

  const auto costs = [&](ResourceType key) {
    return std::ranges::count(crate.CrateCosts, key, &ResourceItem::rType) > 0;
  };
  std::string missingKey = "goldKey";
  if (costs(ResourceType::BronzeKey))
    missingKey = "bronzeKey";
  else if (costs(ResourceType::SilverKey))
    missingKey = "silverKey";
  Assets::Scripts::PlayerStat::Report("Registration Complete", {.counter = "pinch",
                                                                .type = "buy_crate",
                                                                .game_mode = std::to_string(crateId),
                                                                .end_state = "out_of_" + missingKey});
  CanvasManager::Instance()->ShowGenericText(Say("Not Enough Keys!"), Say("Buy more in the shop!"), /*toast*/ true);
}

void CratesPanel::OnUpdate() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  SetText(silverKeys, std::to_string(player.SilverKey()));
  SetText(goldKeys, std::to_string(player.GoldKey()));
}
void CratesPanel::BuySilverKeys() { PlayerInfo::Instance()->AddCurrency(ResourceType::SilverKey, 10); }
void CratesPanel::BuyGoldKeys() { PlayerInfo::Instance()->AddCurrency(ResourceType::GoldKey, 10); }
