#include "game/driving/screens/map/MissionScreen.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(MissionScreen)
REGISTER(MissionMapZoneScroller)

namespace {

constexpr int wholeCity = -1;  // instead of a zone, for events, which belong to none

const MissionMarkerInfo* ListOf(int zone, MissionMarkerType type) {
  const MissionMarkerInfo* list = Lookup(MissionDataManager::Instance()->GetMissionData(zone), type);
  return list && !list->missions.empty() ? list : nullptr;
}

std::string Greeting() { return Say("Welcome to Zone {0}!", 1); }

bool IsZoneUnlocked(int zone) { return zone == 0 || PlayerInfo::Instance()->IsZoneCleared(zone - 1); }

// Returns whether the player is in the first zone, and hasn't completed a story mission there yet.
bool IsNewcomer(int zone) {
  return zone == 0 && PlayerInfo::Instance()->GetMissionProgress(0, MissionMarkerType::Story) == 0;
}

}  // namespace

void MissionScreen::OnCreate() {
  PlayerInfo& player = *PlayerInfo::Instance();
  if (player.userData) player.userData->currentZoneId = player.GetMaxPlayableZoneID();
}

void MissionScreen::OnEnable() {
  Subscribe(LocalizationManager::OnLanguageChangedEvent, &MissionScreen::OnLanguageChanged);
}

void MissionScreen::OnLanguageChanged() {
  UpdateZone(isTutorial);
  if (isMissionSelected && currentMissionSpot) currentMissionSpot->OnTouch();
}

void MissionScreen::OnDisable() {
  StopRoutines();
  UpdateMissionAcceptGuide(false);
  isMissionSelected = false;
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (!canvas) return;
  ShowPart(canvas->areaUnlockedScreen, false);
  if (canvas->genericInfoManager) canvas->genericInfoManager->Withdraw(Greeting());
}

void MissionScreen::UpdateScreenStatus(TutorialEventCallbakcs* callbacks) {
  PlayerInfo& player = *PlayerInfo::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  tutorialEventCallbacks = callbacks;
  isTutorial = !GameplayManager::IsTutorialShown();
  if (isTutorial) {
    ShowPart(missionInfoPanel, false);  // until the player selects a mission
    UpdateZone(/*tutorialZone*/ true);
    if (player.PlayerTutorialLevel() == FirstSteps::FirstFare && player.CurrentCarId() == -1)
      canvas.ShowOKMessagePopup(Say("You'll need a car to rule the streets!"),
                                {this, [] { GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE); }});
    return;
  }
  // A player who was looking at a locked zone returns to their own.
  player.userData->currentZoneId = std::min(player.CurrentZoneId(), player.GetMaxPlayableZoneID());
  UpdateZone(/*tutorialZone*/ false);
  const int zone = player.CurrentZoneId();
  if (zone != 0 && !player.GetOwnsCarInTier(zone)) canvas.ShowReturnToPreviousZoneDialog();
  if (IsNewcomer(zone)) canvas.ShowNewZoneUnlocked();
}

void MissionScreen::UpdateZone(bool tutorialZone) {
  if (tutorialZone) return LayOutTutorialSpots();
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int zone = player.CurrentZoneId(), zones = MissionDataManager::Instance()->MaxZone();
  CanvasManager& canvas = *CanvasManager::Instance();
  canvas.ClearGenericText();  // left from another zone
  ShowPart(canvas.saleTabUI, !player.SaleSkuToShow().empty());
  ShowParts(missionSpots, false);
  if (mapImageController) mapImageController->SlideToCurrentZone();
  SetText(zoneNameText, Say("Zone {0}", zone + 1));
  if (zone >= zones) return LogError("No More missions for the current Player Level. Check Mission Screen.");

  const bool last = zone + 1 >= zones, unlocked = IsZoneUnlocked(zone);
  ShowPart(prevZoneSelect, zone > 0);
  ShowPart(nextZoneSelect, !last);
  ShowPart(zoneLockedImage, !unlocked);
  if (zoneOverlayColor) zoneOverlayColor->colour = Colour(zoneOverlayColor->colour).WithAlpha(unlocked ? 0 : 0.5f);
  for (const auto& spot : missionSpots) FillSpot(*spot, zone, unlocked);
  JoinLobby();
  ShowPart(missionInfoPanel, true);
  if (!unlocked) {
    if (missionInfoPanel) missionInfoPanel->ResetPanelInfo(/*isLockedZone*/ true);
    return;
  }

  HighlightMissionMarker(TypeToSelect(zone));
  const int lastWelcomedZone = player.LastPlayedZoneIdClip();
  if (IsNewcomer(zone) && lastWelcomedZone >= zone)  // otherwise a card announces the zone
    canvas.ShowGenericText(Greeting(), Say("Click on the first Story mission to start"), /*toast*/ true);
  ShowNextZoneTutorialArrow(player.IsZoneCleared(zone) && !last && lastWelcomedZone <= zone);
}

// Newcomers start with the story. Other players return to the type that they selected last, or else to the boss. A
// completed story gives way to the boss, a completed boss to the story, and both to side missions.
MissionMarkerType MissionScreen::TypeToSelect(int zone) const {
  using enum MissionMarkerType;
  const auto isCompleted = [zone](MissionMarkerType type) {
    return PlayerInfo::Instance()->GetMissionProgress(zone, type) >=
           MissionDataManager::Instance()->GetMaxMissionCount(zone, type);
  };
  MissionMarkerType type = Boss;
  if (IsNewcomer(zone))
    type = Story;
  else if (currentMission && !InFirstSteps(currentMission->markerType))
    type = currentMission->markerType;
  if (type != Story && type != Boss) return type;
  if (!isCompleted(type)) return type;
  const MissionMarkerType other = type == Story ? Boss : Story;
  return isCompleted(other) ? Grind : other;
}

// Only the lobby reports how many players are online, and who is free to race.
void MissionScreen::JoinLobby() {
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get()) rooms->JoinLobby();
}

void MissionScreen::FillSpot(MissionSpot& spot, int zone, bool unlocked) {
  PlayerInfo& player = *PlayerInfo::Instance();
  spot.missionScreen = this;
  ShowPart(spot.fingerGuide, false);  // left from another zone
  int listZone = zone;
  // The missions of the tutorial belong to the first zone, but are over by now.
  const MissionMarkerInfo* list = InFirstSteps(spot.markerType) ? nullptr : ListOf(zone, spot.markerType);
  if (!list) {
    listZone = wholeCity;
    list = ListOf(wholeCity, spot.markerType);
  }
  if (!list) return;
  spot.OnSelect(false);
  spot.SetMissions(list->missions, player.GetMissionProgress(listZone, spot.markerType));
  if (spot.markerType == MissionMarkerType::Event) RenewEventMission(spot);
  spot.UpdateMissionInfo();
  if (spot.missionButton) spot.missionButton->interactable = unlocked;
}

// There is one event a day. With the new one, the free attempt and the reward are available again.
void MissionScreen::RenewEventMission(MissionSpot& spot) {
  const SharedMission todaysEvent = GetCurrentCycledEventMission();
  if (!todaysEvent) return;
  spot.SetMissions({todaysEvent}, 0);
  // Keep the player's progress in the old event while they restart it.
  if (GameplayManager::Instance()->prevGameState == GameState::MISSION_RESTART) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  if (player.CurrentEventMissionNumber() != todaysEvent->MissionNumber)
    player.SetCurrentEventMissionNumber(todaysEvent->MissionNumber);
  if (player.CurrentEventAttempted() &&
      player.GetMissionLastAttemptedTimestamp(*todaysEvent).Date() != GameClock::UtcNow().Date()) {
    player.SetCurrentEventAttempted(false);
    player.SetCurrentEventCompleted(false);
  }
}

// After midnight, replaces the event that is shown, also in the panel.
void MissionScreen::UpdateDailyEvent(MissionSpot& spot) {
  RenewEventMission(spot);
  if (spot.GetMissionInfo() == spot.missionInfo) return;
  const int zone = PlayerInfo::Instance()->CurrentZoneId();
  const bool wasSelected = spot.isSelected;
  FillSpot(spot, zone, IsZoneUnlocked(zone));
  if (wasSelected) spot.OnTouch();
}

SharedMission MissionScreen::GetCurrentCycledEventMission() const {
  const MissionMarkerInfo* events = ListOf(wholeCity, MissionMarkerType::Event);
  if (!events) return nullptr;
  constexpr int secondsPerDay = 24 * 60 * 60;
  const int64_t days = int64_t(GameClock::UtcNow().UnixSeconds() / secondsPerDay);
  // MissionData.json numbers the events from 1. If a number is missing, the first event is repeated on that day.
  const int todaysNumber = int(days % int64_t(events->missions.size())) + 1;
  for (const SharedMission& mission : events->missions)
    if (mission->MissionNumber == todaysNumber) return mission;
  return events->missions.front();
}

void MissionScreen::LayOutTutorialSpots() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int level = player.PlayerTutorialLevel();
  SetText(zoneNameText, Say("Newbie Zone"));
  ShowNextZoneTutorialArrow(false);
  for (const auto& spot : missionSpots) {
    spot->missionScreen = this;
    const bool boss = spot->markerType == MissionMarkerType::TutorialBoss;
    const bool shown = (boss && level >= FirstSteps::Boss) || spot->markerType == MissionMarkerType::Tutorial;
    const MissionMarkerInfo* list = shown ? ListOf(player.CurrentZoneId(), spot->markerType) : nullptr;
    spot->object->SetActive(list);
    if (!list) continue;
    spot->OnSelect(false);
    spot->SetMissions(list->missions, boss ? player.PlayerTutorialBossLevel() : level);
    spot->UpdateMissionInfo();
    ShowPart(spot->fingerGuide, boss || level < FirstSteps::Boss);
  }
  UpdateMissionAcceptGuide(isMissionSelected);
  ShowPart(zoneLockedImage, false);
}

void MissionScreen::OnNextZoneClick() {
  CanvasManager& canvas = *CanvasManager::Instance();
  if (isTutorial)
    return canvas.ShowOKMessagePopup(Say("You must beat the <color=#FFE258>boss</color> to unlock the next zone."));
  PlayerInfo& player = *PlayerInfo::Instance();
  const int next = player.CurrentZoneId() + 1;
  if (next >= MissionDataManager::Instance()->MaxZone()) return;
  player.userData->currentZoneId = next;
  UpdateZone(/*tutorialZone*/ false);
  if (!IsZoneUnlocked(next)) return;
  if (!player.GetOwnsCarInTier(next)) return canvas.ShowNewZoneUnlocked();
  if (player.LastPlayedZoneIdClip() < next) player.userData->lastPlayedZoneIdClip = next;  // hides the arrow for good
}

void MissionScreen::OnPreviousZoneClick() {
  PlayerInfo& player = *PlayerInfo::Instance();
  if (player.CurrentZoneId() <= 0) return;
  player.userData->currentZoneId = player.CurrentZoneId() - 1;
  UpdateZone(/*tutorialZone*/ false);
}

void MissionScreen::OnTouched(bool isSelected, MissionSpot* spot) {
  if (!isSelected) {
    spot->OnSelect(false);
    currentMission = nullptr;
    return;
  }
  currentMissionSpot = spot;
  if (isTutorial) {
    isMissionSelected = true;
    UpdateMissionAcceptGuide(true);
    if (tutorialEventCallbacks) tutorialEventCallbacks->OnMissionSelected();
  }
  // Until the first story mission is completed, a finger points at the story marker, unless that is selected.
  if (!PlayerInfo::Instance()->UserCompletedAnyMissions(0))
    for (const auto& other : missionSpots)
      if (other->markerType == MissionMarkerType::Story) ShowPart(other->fingerGuide, other != spot);
  ShowCurrentMission();
  for (const auto& other : missionSpots)
    if (other != spot && other->object->ActiveSelf()) other->OnSelect(false);
  // A player who selected the marker with a key or gamepad can accept the mission with the same key.
  if (missionInfoPanel && spot->missionButton && Control::Focused() == spot->missionButton.Get())
    Control::SetFocus(missionInfoPanel->acceptButton.Get());
}

void MissionScreen::ShowCurrentMission() {
  currentMission = currentMissionSpot->missionInfo;
  if (currentMission) currentMission->isLiveRace = currentMissionSpot->isLiveRace;
  ShowPart(missionInfoPanel, true);
  if (missionInfoPanel) missionInfoPanel->SetMissionData(currentMission, currentMissionSpot->currentStage);
}

MissionSpot* MissionScreen::SpotOf(MissionMarkerType type) const {
  for (const auto& spot : missionSpots)
    if (spot->markerType == type && spot->missionInfo && spot->object->ActiveSelf()) return spot.Get();
  return nullptr;
}

void MissionScreen::HighlightMissionMarker(MissionMarkerType type) {
  if (MissionSpot* spot = SpotOf(type)) spot->OnTouch();
}
void MissionScreen::SelectMission(MissionMarkerType type) {
  if (MissionSpot* spot = SpotOf(type)) OnTouched(true, spot);
}

void MissionScreen::OnPrevMissionStageButtonClick() {
  if (!currentMissionSpot) return;
  currentMissionSpot->PrevStage();
  ShowCurrentMission();
}
void MissionScreen::OnNextMissionStageButtonClick() {
  if (!currentMissionSpot) return;
  currentMissionSpot->NextStage();
  ShowCurrentMission();
}

void MissionScreen::EnableDebugButtons() {
  ShowPart(prevZoneSelect, true);
  ShowPart(nextZoneSelect, true);
}

void MissionScreen::UpdateMissionAcceptGuide(bool show) {
  ShowPart(missionAcceptArrow, show);
  ShowPart(missionAcceptFinger, show);
}

void MissionScreen::ShowNextZoneTutorialArrow(bool show) {
  ShowPart(nextZoneText, show);
  ShowPart(nextZoneFinger, show);
}

void MissionScreen::BackToGarage() { GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE); }

// --- The pages of the map

size_t MissionMapZoneScroller::CurrentPage() const {
  const int zone = PlayerInfo::Instance()->CurrentZoneId(), last = int(zonePages.size()) - 1;
  if (zone > last) LogWarning("MissionMapZoneScroller: CurrentZoneId {} is out of range. Clamping to {}", zone, last);
  return size_t(std::clamp(zone, 0, last));
}

void MissionMapZoneScroller::OnEnable() {
  if (zonePages.empty()) return LogError("MissionMapZoneScroller: zonePages array is null or empty!");
  currentPage = CurrentPage();
  filledFraction = -1;
  Show(float(currentPage));
}

// Pages are side by side, in the order of their zones. `at` is the visible page; between two whole numbers, parts of
// both pages are visible.
void MissionMapZoneScroller::Show(float at) {
  for (size_t i = 0; i < zonePages.size(); ++i) {
    const float offset = float(i) - at;  // in widths of a page
    zonePages[i]->SetActive(std::abs(offset) < 1);
    Rect& page = *Rect::Of(zonePages[i].Get());
    page.SetAt({offset * page.Extent().x, 0});
  }
}

// Enlarges and moves the map to fill the space that is free while the panel is hidden.
void MissionMapZoneScroller::FillFreeSpace() {
  if (!map) return;
  constexpr float zoom = 1.3f;                                  // scale
  constexpr float margin = 220;                                 // canvas units by which the map grows on each side
  constexpr float moveTime = 0.35f;                             // seconds
  constexpr vec2 landscapeMove(440, 0), portraitMove(0, -300);  // canvas units to the centre of the screen
  const float target = panel && panel->Active() ? 0.f : 1.f, step = Time::unscaledDelta / moveTime;
  filledFraction = filledFraction < 0 ? target : filledFraction + std::clamp(target - filledFraction, -step, step);
  const float eased = glm::smoothstep(0.f, 1.f, filledFraction), scale = Lerp(1.f, zoom, eased);
  map->SetInset(vec4(-margin * eased));  // otherwise the edges of the map would show
  map->SetAt((Screen::IsPortrait() ? portraitMove : landscapeMove) * eased);
  map->SetScale({scale, scale, 1});
}

// Hides the names of districts that are partly covered by a panel or a marker.
void MissionMapZoneScroller::OnLateUpdate() {
  FillFreeSpace();
  if (!nameArea) return;
  constexpr float centreOffset = 40;  // canvas units from a marker's position to the centre of the marker and its tags
  constexpr vec2 markerHalfSize(130, 100);  // half the size of both together
  const auto inArea = [&](const Rect& of, vec2 at) { return vec2(nameArea->FromWorld(of.ToWorld(vec3(at, 0)))); };
  for (const auto& page : zonePages) {
    if (!page->ActiveSelf()) continue;
    for (Text* name : page->AllInChildren<Text>()) {
      const Rect& rect = name->GetRect();
      const vec2 middle = rect.Low() + rect.Extent() / 2.f, centre = inArea(rect, middle);
      const vec2 halfSize = inArea(rect, middle + name->Preferred() / 2.f) - centre;
      const vec2 fromAreaCentre = glm::abs(centre - nameArea->Low() - nameArea->Extent() / 2.f);
      bool isFree = glm::all(glm::lessThan(fromAreaCentre + halfSize, nameArea->Extent() / 2.f));
      for (const auto& spot : spots) {
        if (!spot || !spot->object->Active()) continue;
        const vec2 fromMarker = glm::abs(inArea(*spot, {0, -centreOffset}) - centre);
        const bool isBesideMarker = glm::any(glm::greaterThan(fromMarker, halfSize + markerHalfSize));
        if (!isBesideMarker) isFree = false;
      }
      name->colour = Colour{1, 1, 1, isFree ? 0.95f : 0};
    }
  }
}

void MissionMapZoneScroller::SlideToCurrentZone() {
  if (zonePages.empty()) return;
  slide.Stop();
  slide = Run([this, from = float(currentPage), to = CurrentPage()]() -> Routine {
    currentPage = to;
    for (float time = 0; time < timeOfTravel; time += Time::unscaledDelta) {
      Show(Lerp(from, float(to), Clamp01(time / timeOfTravel)));
      co_await NextFrame();
    }
    Show(float(to));
  });
}
