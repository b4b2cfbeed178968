#include "game/driving/tutorial/CratesFTUE.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/driving/progression/crates/Shop2025CratesHandler.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/tutorial/ModsFTUE.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/LogSwitches.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(CratesFTUE)

namespace {

constexpr int bronzeCrate = 0;  // the crate that the player opens: its id in CratesData.json
constexpr int freeKeys = 100;   // enough for this crate, since the guide only ends when one is opened
constexpr const char *shownKey = "HasCratesTutorialBeenShown", *runningKey = "IsCratesTutorialRunning";

void ReportCratesStep(int step) { GarageGuide::Report("tutorial_crates", step); }

void ShowCratesButton() {
  if (CratesButton* button = Find<CratesButton>(Inactive::Include)) button->object->SetActive(true);
}

}  // namespace

bool CratesFTUE::HasCratesTutorialBeenShown() { return QvPrefs::GetBool(shownKey); }
void CratesFTUE::SetHasCratesTutorialBeenShown(bool shown) { QvPrefs::SetBool(shownKey, shown); }

bool CratesFTUE::SkipFtuesForUpgradedPlayer() {
  constexpr double firstVersionWithGuides = 1;  // players who update from such a version still see the guides
  const double lastVersion = ParseNumber(QvPrefs::GetString("lastVersion")).value_or(0);
  if (lastVersion == 0 || lastVersion >= firstVersionWithGuides) return false;
  if (!HasCratesTutorialBeenShown()) SetHasCratesTutorialBeenShown(true);
  if (!ModsFTUE::HasModsTutorialBeenShown()) ModsFTUE::SetHasModsTutorialBeenShown(true);
  return true;
}

bool CratesFTUE::CanPresentTutorial() {
  return CanvasManager::Available() && CanvasManager::Instance()->currentUIState == UIState::GARAGE &&
         GameplayManager::IsIn(GameState::IN_GARAGE);
}

CurrencyShopPopup* CratesFTUE::NewShop() const {
  return Remote().UseNewShop2025 && CanvasManager::Available() ? CanvasManager::Instance()->newShopPopUp.Get()
                                                               : nullptr;
}

const std::vector<Ref<SceneObject>>& CratesFTUE::SecondStagePointers() const {
  return NewShop() ? secondStageOpenFreeCrateNewShop : secondStageOpenFreeCrate;
}

bool CratesFTUE::IsCratesWindowOpen() const {
  if (const CurrencyShopPopup* shop = NewShop()) return shop->object->Active();
  return cratesPopup && cratesPopup->object->Active();
}

// Starting the guide
void CratesFTUE::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  if (shopPopup) {
    shopPopup->OnPopupOpened.Add(this, &CratesFTUE::OnOldShopOpened);
    shopPopup->OnPopupClosed.Add(this, &CratesFTUE::StartWhenFree);
  }
  StartWhenFree();
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  for (auto* keysChanged : player->KeyEvents()) keysChanged->Add(this, &CratesFTUE::StartWhenFree);
}

void CratesFTUE::StartWhenFree() {
  if (!IsRunning() && !HasCratesTutorialBeenShown())
    ScreenQueue::OpenWhenFree(ScreenQueue::CrateGuide, {this, [this] { TryStartTutorial(/*bypassKeyCheck*/ false); }});
}

void CratesFTUE::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::GarageLoaded) StartWhenFree();
}

void CratesFTUE::OnOldShopOpened() {
  if (IsRunning()) shopPopup->CloseShop();
}

void CratesFTUE::TryStartTutorial(bool bypassKeyCheck) {
  if (IsAboutToRun() || HasCratesTutorialBeenShown() || !CanPresentTutorial()) return;
  if (QvPrefs::GetBool(runningKey)) {  // it was interrupted
    resuming = Run(Resume());
    return;
  }
  const CratesSystem* crates = CratesSystem::IfAvailable();
  const bool unlocked = bypassKeyCheck || (crates && crates->IsCratesUnlocked());
  const bool shopIsOpen = shopPopup && shopPopup->object->Active();
  if (logSwitches.ShowCratesFTUEDebugLogs)
    Log("[CratesFTUE] May it begin? Crates open: {}, first steps done: {}, something in the way: {}", unlocked,
        GameplayManager::IsTutorialShown(), shopIsOpen);
  if (SkipFtuesForUpgradedPlayer())
    return Log("[CratesFTUE] Skipping FTUE - user upgraded from version: {}", QvPrefs::GetString("lastVersion"));
  if (unlocked && GameplayManager::IsTutorialShown() && !shopIsOpen) BeginTutorial();
}

// Closes the crates window, if it is open, and shows the guide from the beginning.
Routine CratesFTUE::Resume() {
  co_await Seconds(1);
  if (!CanPresentTutorial()) co_return;
  if (CurrencyShopPopup* shop = NewShop())
    shop->object->SetActive(false);
  else if (cratesPopup && cratesPopup->object->Active())
    cratesPopup->CloseCratesPopup();
  if (!IsRunning() && !HasCratesTutorialBeenShown()) BeginTutorial();
}

// The preference makes the guide start again if the game is closed meanwhile.
void CratesFTUE::MarkAsRunning(bool running) {
  QvPrefs::SetBool(runningKey, running);
  CratesButton::SetFTUERunningState(running);
}

// The guide disables everything else, so the player could not close a window that is open. Wait until it is closed.
void CratesFTUE::BeginTutorial() {
  const auto tryAgain = [this] { TryStartTutorial(/*bypassKeyCheck*/ true); };
  if (Attention::IsWindowOpen()) return ScreenQueue::OpenWhenFree(ScreenQueue::CrateGuide, {this, tryAgain});
  if (!NewShop() && !cratesPopup) return LogWarning("[CratesFTUE] There is nothing that shows crates.");
  MarkAsRunning(true);
  ShowCratesButton();
  StartTutorialPhase1();
}

void CratesFTUE::EnableRacePassAndQuests(bool interactable) {
  for (const auto& button : {racePassButton, questsButton})
    if (button) button->interactable = interactable;
}

void CratesFTUE::PointAtCrates(bool shown) {
  ShowParts(firstStageClickCratesButton, shown);
  const CratesButton* button = Find<CratesButton>(Inactive::Include);
  if (Control* target = button ? button->object->Get<Control>() : nullptr) target->next = shown;  // focus starts there
  const CratesSystem* crates = CratesSystem::IfAvailable();
  ShowPart(firstCrateIsFree, shown && crates && crates->IsFreeCrateAvailable(bronzeCrate));
}

// First part: the way to the crates
void CratesFTUE::StartTutorialPhase1() {
  if (!CanPresentTutorial()) return;
  stage = Stage::PointAtCrates;
  block.BlockAllUIExceptCrates();
  EnableRacePassAndQuests(false);
  ShowParts(SecondStagePointers(), false);
  PointAtCrates(true);
  if (CurrencyShopPopup* shop = NewShop())
    shop->OnPopupOpened.Add(this, &CratesFTUE::OnCratesWindowOpened);
  else
    CratesPopup::OnCratesPopupOpened.Add(this, &CratesFTUE::OnCratesWindowOpened);
}

void CratesFTUE::OnCratesWindowOpened() {
  if (stage != Stage::PointAtCrates) return;
  ReportCratesStep(1);
  EnableRacePassAndQuests(true);
  GrantKeysIfNeeded();
  if (NewShop()) {
    if (auto* section = Find<Shop2025CratesHandler>(Inactive::Include))
      section->object->SetActive(true);
    else
      LogWarning("[CratesFTUE] Shop2025CratesHandler not found - make sure it exists in the scene");
  }
  StartTutorialPhase2();
}

void CratesFTUE::GrantKeysIfNeeded() {
  const CratesSystem* crates = CratesSystem::IfAvailable();
  if (!crates || crates->CanBuyCrate(bronzeCrate)) return;
  if (logSwitches.ShowCratesFTUEDebugLogs) Log("[CratesFTUE] Adding {} bronze keys for tutorial", freeKeys);
  PlayerInfo::Instance()->AddReward(ResourceType::BronzeKey, freeKeys);
}

// Second part: what crates are
void CratesFTUE::StartTutorialPhase2() {
  stage = Stage::Explain;
  PointAtCrates(false);
  CanvasManager::Instance()->ShowOKImagePopup(
      Say("Spend Keys to Open Crates. Crates Can Contain Upgrades and Rare Cars."), false, Say("Ok"),
      {this, &CratesFTUE::OnExplained}, CanvasManager::Imagetype::TutorialCrates);
}

void CratesFTUE::OnExplained() {
  if (stage != Stage::Explain) return;
  ReportCratesStep(2);
  stage = Stage::OpenACrate;
  ShowParts(SecondStagePointers(), true);
  _currentPopup = NewShop() && newShopCrateOpeningPopup ? newShopCrateOpeningPopup : crateOpeningPopup;
  if (!_currentPopup) return CancelTutorial();
  _currentPopup->OnPopupOpened.Add(this, &CratesFTUE::OnCrateOpeningPopupOpened);
  _currentPopup->OnPopupClosed.Add(this, &CratesFTUE::OnCrateOpeningPopupClosed);
}

void CratesFTUE::OnCrateOpeningPopupOpened() {
  if (stage != Stage::OpenACrate) return;
  stage = Stage::CrateIsOpen;
  SetHasCratesTutorialBeenShown(true);  // set now, so that a player who quits here doesn't get more free keys
  ShowParts(SecondStagePointers(), false);
  ReportCratesStep(3);
}

void CratesFTUE::OnCrateOpeningPopupClosed() {
  if (stage == Stage::CrateIsOpen) StartTutorialPhase3();
}

// Third part: the last message
void CratesFTUE::StartTutorialPhase3() {
  stage = Stage::Farewell;
  ReportCratesStep(4);
  CanvasManager::Instance()->ShowOKImagePopup(Say("Crates Contain Mod Parts and Cars.\nOpen Them Whenever You Can!"),
                                              false, Say("Ok"), {this, &CratesFTUE::TutorialFinish},
                                              CanvasManager::Imagetype::TutorialCrates);
}

void CratesFTUE::TutorialFinish() {
  if (stage != Stage::Farewell) return;
  ReportCratesStep(5);
  CancelTutorial();
  ShowCratesButton();
  if (CurrencyShopPopup* shop = NewShop())
    shop->CloseShop();
  else if (cratesPopup)
    cratesPopup->CloseCratesPopup();
  OnCratesTutorialComplete.Raise();
}

void CratesFTUE::CancelTutorial() {
  stage = Stage::None;
  block.RestoreAllUIInputs();
  PointAtCrates(false);
  for (const auto* pointers : {&secondStageOpenFreeCrate, &secondStageOpenFreeCrateNewShop})
    ShowParts(*pointers, false);
  MarkAsRunning(false);
}

// Keeps the player from getting stuck on a disabled screen when something else closes a window or leaves the garage.
void CratesFTUE::OnUpdate() {
  if (!IsRunning()) return;
  if (!CanPresentTutorial()) return CancelTutorial();
  const auto& message = CanvasManager::Instance()->popupMessage;
  const bool messageIsClosed = message && !message->object->Active();
  if (stage == Stage::Explain && messageIsClosed) return OnExplained();
  if (stage == Stage::Farewell && messageIsClosed) return TutorialFinish();
  if (stage == Stage::OpenACrate && !IsCratesWindowOpen()) StartTutorialPhase1();
}

void CratesFTUE::OnDisable() {
  resuming.Stop();
  block.RestoreAllUIInputs();
}

void CratesFTUE::OnDestroy() {
  if (IsRunning()) Log("[CratesFTUE] Tutorial interrupted - restoring UI inputs");
  block.RestoreAllUIInputs();
}
