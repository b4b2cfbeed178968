#include "game/driving/tutorial/ModsFTUE.h"

#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/progression/crates/BonusPartsPopup.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(ModsFTUE)

namespace {

void ReportModsStep(int step) { GarageGuide::Report("tutorial_mods", step); }

void ShowModsMessage(const std::string& message, const std::string& button, Action<> next) {
  CanvasManager::Instance()->ShowOKImagePopup(message, false, button, std::move(next),
                                              CanvasManager::Imagetype::TutorialBonusParts);
}

// Leaves other messages open: the map may have asked something in the frame in which the player left the garage.
void CloseOwnMessage() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  PopupMessage* message = canvas ? canvas->popupMessage.Get() : nullptr;
  const GenericPopupImagePanel* picture = message ? message->genericPopupImagePanel.Get() : nullptr;
  if (picture && picture->imagetype == CanvasManager::Imagetype::TutorialBonusParts) message->object->SetActive(false);
}

bool IsAtMaxLevel(int carId, const std::string& partName) {
  const CarStaticData* cars = CarDataManager::Catalogue();
  return cars && PlayerInfo::Instance()->GetCarPartLevel(carId, partName) >= cars->MaxUpgradeLevel(partName);
}

}  // namespace

// EconomyOptions.cpp also uses this key.
bool ModsFTUE::HasModsTutorialBeenShown() { return QvPrefs::GetBool("_hasModsTutorialBeenShown"); }
void ModsFTUE::SetHasModsTutorialBeenShown(bool shown) { QvPrefs::SetBool("_hasModsTutorialBeenShown", shown); }

// Starting the guide
void ModsFTUE::OnStart() {
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) player->OnCarPartUpgraded.Add(this, &ModsFTUE::OnCarPartUpgraded);
  if (CarShopController* shop = Find<CarShopController>(Inactive::Include))
    shop->OnUpgradesWindowOpened.Add(this, &ModsFTUE::OnUpgradesWindowOpened);
  const auto abortIfActive = [this] {
    if (_tutorialActive) AbortTutorial();
  };
  if (bonusPartsPopup) bonusPartsPopup->OnBonusPartsPopupClosed.Add({this, abortIfActive});
}

void ModsFTUE::OnCarPartUpgraded(int carId, const std::string& partName, int) {
  if (!IsAtMaxLevel(carId, partName)) return;
  _carId = carId;
  TryStartTutorial(partName);
}

void ModsFTUE::OnUpgradesWindowOpened(int carId) {
  if (!PlayerInfo::Instance()->OwnsCar(carId)) return;
  for (const char* part : PlayerInfo::PART_TYPES)
    if (IsAtMaxLevel(carId, part)) {
      _carId = carId;
      return TryStartTutorial(part);
    }
}

void ModsFTUE::TryStartTutorial(const std::string& partName) {
  if (CratesFTUE::SkipFtuesForUpgradedPlayer())
    return Log("[ModsFTUE] Skipping FTUE - user upgraded from version: {}", QvPrefs::GetString("lastVersion"));
  if (HasModsTutorialBeenShown() || _tutorialActive) return;
  _tutorialActive = true;
  ShowModsMessage(Say("Now that you've upgraded your car enough, let's equip some mods!"), Say("Ok"),
                  {this, [this, partName] { StartPhase1(partName); }});
}

// The steps of the guide
void ModsFTUE::StartPhase1(const std::string& partName) {
  ReportModsStep(1);
  ShowParts(firstStageClickModsButton, true);
  const std::pair<std::string_view, SceneObject*> highlights[] = {{"Engine", engineModHighlight.Get()},
                                                                  {"Body", bodyModHighlight.Get()},
                                                                  {"Brakes", brakesModHighlight.Get()},
                                                                  {"Turbo", turboModHighlight.Get()},
                                                                  {"Wheels", wheelsModHighlight.Get()}};
  static_assert(std::size(highlights) == std::size(PlayerInfo::PART_TYPES),
                "StartPhase1 points at each part, and HideHighlights takes that back");
  for (const auto& [part, highlight] : highlights)
    if (part == partName && highlight) {
      highlight->SetActive(true);
      Control::SetGuideTarget(highlight->Parent());
    }
  if (bonusPartsPopup) bonusPartsPopup->OnBonusPartsPopupOpened.Add(this, &ModsFTUE::OnModsOpened);
}

void ModsFTUE::OnModsOpened(const std::string& partName) {
  ReportModsStep(2);
  ShowParts(firstStageClickModsButton, false);
  bonusPartsPopup->OnBonusPartsPopupOpened.Remove(this, &ModsFTUE::OnModsOpened);
  HideHighlights();
  if (!PlayerInfo::Instance()->GetUnusedBonusPartsForCarAndPartName(_carId, partName).empty()) return StartPhase2();
  ShowModsMessage(Say("Here's a car mod on the house"), Say("Claim"), {this, [this, partName] { GiveMod(partName); }});
}

void ModsFTUE::GiveMod(const std::string& partName) {
  constexpr int stars = 1, onlyListedCars = -1;
  const CarBonusPart gift{partName, stars, onlyListedCars, {_carId}, int(CarBonusPartRarity::Rare)};
  PlayerInfo::Instance()->AddUnusedBonusPart(gift, {}, /*isBonusPartFromTutorial*/ true);
  StartPhase2();
  ReportModsStep(3);
}

void ModsFTUE::StartPhase2() {
  ShowParts(secondStageEquipFreeMod, true);
  Control::SetGuideTarget(bonusPartsPopup->bonusPartListItems.front()->object);
  bonusPartsPopup->OnBonusPartSelected.Add(this, &ModsFTUE::OnPartSelected);
}

void ModsFTUE::OnPartSelected() {
  ReportModsStep(4);
  ShowParts(secondStageEquipFreeMod, false);
  Control::SetGuideTarget(nullptr);
  ShowParts(thirdStageClickYesToEquipPopup, true);
  bonusPartsPopup->OnBonusPartSelected.Remove(this, &ModsFTUE::OnPartSelected);
  PlayerInfo::Instance()->OnBonusPartApplied.Add(this, &ModsFTUE::OnPartApplied);
}

void ModsFTUE::OnPartApplied() {
  ReportModsStep(5);
  ShowParts(thirdStageClickYesToEquipPopup, false);
  PlayerInfo::Instance()->OnBonusPartApplied.Remove(this, &ModsFTUE::OnPartApplied);
  SetHasModsTutorialBeenShown(true);  // set now, so that a player who quits here doesn't get another free mod
  ShowModsMessage(
      Say("Mods make your car faster.\nYou can obtain them from opening crates and completing the Race Pass."),
      Say("Ok"), {this, &ModsFTUE::Finish});
}

void ModsFTUE::Finish() {
  ReportModsStep(6);
  CleanUp(/*hideMessage*/ false);
  // Before the mods are closed, because closing them aborts an active guide.
  _tutorialActive = false;
  if (bonusPartsPopup) bonusPartsPopup->CloseBonusPartsPopup();
  CratesPopup* crates = Find<CratesPopup>(Inactive::Include);
  if (crates && crates->object->Active()) crates->CloseCratesPopup();
  const auto& shop = CanvasManager::Instance()->newShopPopUp;
  if (shop && shop->object->Active()) shop->object->SetActive(false);
  HandOverToCrates();
}

void ModsFTUE::HandOverToCrates() {
  const CratesFTUE* guide = Find<CratesFTUE>(Inactive::Include);
  if (!guide) return LogWarning("[ModsFTUE] CratesFTUE component not found!");
  if (CratesFTUE::HasCratesTutorialBeenShown()) return Log("[ModsFTUE] Crates FTUE already shown, skipping trigger");
  if (!CratesSystem::Available()) return LogWarning("[ModsFTUE] CratesSystem is not available!");
  Log("[ModsFTUE] Triggering Crates FTUE after Mods FTUE completion (keys not required)");
  _delayedCratesFTUECoroutine = Run([]() -> Routine {
    co_await Seconds(0.5f);
    CratesFTUE* crates = Find<CratesFTUE>(Inactive::Include);
    if (crates && CanvasManager::Available() && CanvasManager::Instance()->currentUIState == UIState::GARAGE)
      crates->TryStartTutorial(/*bypassKeyCheck*/ true);
  });
}

// Ending the guide
void ModsFTUE::HideHighlights() {
  Control::SetGuideTarget(nullptr);
  for (const auto& highlight :
       {engineModHighlight, bodyModHighlight, brakesModHighlight, turboModHighlight, wheelsModHighlight})
    if (highlight) highlight->SetActive(false);
}

void ModsFTUE::CleanUp(bool hideMessage) {
  for (const auto* pointers : {&firstStageClickModsButton, &secondStageEquipFreeMod, &thirdStageClickYesToEquipPopup})
    ShowParts(*pointers, false);
  HideHighlights();
  if (bonusPartsPopup) {
    bonusPartsPopup->OnBonusPartsPopupOpened.Remove(this, &ModsFTUE::OnModsOpened);
    bonusPartsPopup->OnBonusPartSelected.Remove(this, &ModsFTUE::OnPartSelected);
  }
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) player->OnBonusPartApplied.Remove(this, &ModsFTUE::OnPartApplied);
  _delayedCratesFTUECoroutine.Stop();
  if (hideMessage) CloseOwnMessage();
}

void ModsFTUE::AbortTutorial() {
  CleanUp(/*hideMessage*/ true);
  _tutorialActive = false;
}

void ModsFTUE::OnUpdate() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (_tutorialActive && canvas && canvas->currentUIState != UIState::GARAGE) AbortTutorial();
}

void ModsFTUE::OnDestroy() {
  if (_tutorialActive) CleanUp(/*hideMessage*/ true);
}
