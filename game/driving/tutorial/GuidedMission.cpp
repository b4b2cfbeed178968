#include "game/driving/tutorial/GuidedMission.h"

#include "engine/platform/Screen.h"
#include "engine/scene/Template.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/tutorial/ControlLight.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"

REGISTER(TutorialMission)
REGISTER(GuidedMission)

using Assets::Scripts::PlayerStat;

namespace {

constexpr float slowMotionSpeed = 0.4f;  // fraction of normal speed

void ReportAchievement(StandardModule::EventValues values) {
  if (ThisRun().sendTutorialEvents) PlayerStat(std::move(values)).SendEvent("Achievement");
}

SceneObject* ControlOf(DrivingHUD& hud, GuidedMission::Control control) {
  switch (control) {
    case GuidedMission::Control::Gas:
      return hud.gasImage.Get();
    case GuidedMission::Control::Brake:
      return hud.brakeImage.Get();
    case GuidedMission::Control::Left:
      return hud.steeringLeft.Get();
    case GuidedMission::Control::Right:
      return hud.steeringRight.Get();
  }
  return nullptr;
}

}  // namespace

void GuidedMission::SetCallBacks(TutorialCallbacks* listener) { tutorialCallbackListner = listener; }

void GuidedMission::SetGuideText(const Line& line) {
  if (line.words) SetGuideText(line.words, line.shown);
}

GuidedMission::Line GuidedMission::UntilFirstStar(const char* words) {
  if (TutorialManager::AsksForFirstStar()) return {words};
  return {"", false};
}

GuidedMission::Briefing GuidedMission::ToFirstStory() {
  return {.begin = {buyFirstCar, false},
          .map = {ToSay("Try a story mission. They award easy money!")},
          .garage = {selectCar},
          .garageWithoutCar = {buyFirstCar, false}};
}

void GuidedMission::StartTutorial() {
  SetStage(selectMissionType);
  SetGuideText(Lines().begin);
  GoToMap();
}

void GuidedMission::OnMissionMapOpened() {
  SetStage(selectMissionType);
  SetGuideText(Lines().map);
}

void GuidedMission::OnMissionSelected() {
  SetStage(acceptMission);
  SetGuideText(Lines().selected);
}

void GuidedMission::OnGarageOpened() {
  const Briefing lines = Lines();
  SetGuideText(HasCar() ? lines.garage : lines.garageWithoutCar);
}

void GuidedMission::UpdateText(const std::string& text, bool isActive) {
  SetText(guideText, Say(text));
  ShowCurrentText(isActive);
}

// On the map and in the garage, a panel takes one side of the screen, and the guide is next to it. In a race, the guide
// is on the left, below the player's place, or on portrait screens below the minimap.
static void KeepClearOfPanels(SceneObject& guide) {
  // The guide also has a position and a width in tutorial/first_steps.json, but changing them has no effect. The panels
  // are "Car" in ui/car_info and "Mission" in ui/mission_map, including their margins.
  constexpr float usualWidth = 920, margin = 48, carPanel = 468, missionPanel = 544;  // canvas units
  constexpr float usualTop = -216, belowSmallMap = -330, aboveCar = -112, belowPlace = -164;
  constexpr float besideRoad = 0.32f;  // fraction of the screen width
  Rect* guideRect = Rect::Of(&guide);
  const Rect* screen = Rect::Of(guide.Parent());
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (!guideRect || !screen || !game) return;
  const float screenWidth = screen->Extent().x;
  const bool inGarage = game->gameState == GameState::IN_GARAGE;
  const bool onMap = game->gameState == GameState::IN_MISSION_SCREEN;
  const bool isDriving = !inGarage && !onMap, isPortrait = Screen::IsPortrait();
  if (isDriving && !isPortrait) {
    guideRect->SetSize({screenWidth * besideRoad, guideRect->Size().y});
    return guideRect->SetAt({margin - screenWidth * (1 - besideRoad) / 2, belowPlace});
  }
  float top = usualTop;
  if (isDriving) top = belowSmallMap;
  if (inGarage && !isPortrait) top = aboveCar;
  const float leftPanelWidth = inGarage ? carPanel : 0, rightPanelWidth = onMap && !isPortrait ? missionPanel : 0;
  guideRect->SetAt({(leftPanelWidth - rightPanelWidth) / 2, top});
  guideRect->SetSize(
      {std::min(usualWidth, screenWidth - leftPanelWidth - rightPanelWidth - margin), guideRect->Size().y});
}

// On portrait screens, "Let's Go" would cover the text of the guide.
static void LowerStartSignal(bool lowered) {
  constexpr float loweredHeight = 24;  // canvas units above the middle
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  Rect* signal = canvas && canvas->countDownText ? Rect::Of(canvas->countDownText->object) : nullptr;
  const SceneObject* original = signal ? Template::Load("ui/count_down") : nullptr;
  if (original) signal->SetAt(lowered && Screen::IsPortrait() ? vec2(0, loweredHeight) : Rect::Of(original)->At());
}

void GuidedMission::OnResize() {
  if (!guidePanel) return;
  KeepClearOfPanels(*guidePanel);
  LowerStartSignal(guidePanel->Active());
}

void GuidedMission::ShowCurrentText(bool shown) {
  if (guidePanel) KeepClearOfPanels(*guidePanel);
  if (guideText) guideText->object->SetActive(shown);
  const std::string previousText = shownText;
  shownText = shown && guideText ? guideText->Words() : "";
  const bool hasText = !shownText.empty();
  if (hasText && guideLine && shownText == previousText) return;  // the line may have replaced the panel already
  if (guidePanel) guidePanel->SetActive(hasText);
  LowerStartSignal(hasText);
  shrinking.Stop();
  ShowPart(guideLine, false);
  if (hasText && guideLine) shrinking = Run(ShrinkToLine());
}

Routine GuidedMission::ShrinkToLine() {
  constexpr float readingTime = 4;  // seconds
  co_await Until([] { return GameplayManager::IsIn(GameState::IN_PLAYING); });
  co_await Seconds(readingTime);
  std::string words = shownText;
  for (const std::string_view gap : {"<br>", "\n", "  "})  // all in one line, with one space between two words
    for (size_t at = words.find(gap); at != std::string::npos; at = words.find(gap)) words.replace(at, gap.size(), " ");
  SetText(Ref<Text>(guideLine->GetInChildren<Text>(Inactive::Include)), std::string(Trimmed(words)));
  ShowPart(guidePanel, false);
  ShowPart(guideLine, true);
  LowerStartSignal(false);
}

bool GuidedMission::Begin(VKX_CarControllerV3* car) {
  if (isInGameTutorialStarted) return false;
  isInGameTutorialStarted = true;
  currentCar = car;
  return true;
}

bool GuidedMission::StartOnGas() {
  if (!currentCar || currentCar->gasInput <= 0 || GameplayManager::IsIn(GameState::GAME_PAUSE)) return false;
  ClearText();
  Highlight(Control::Gas, false);
  if (tutorialCallbackListner) tutorialCallbackListner->OnGetGasInput();
  return true;
}

// Dims everything around the control. The control is also shown to players who use keys or a gamepad, together with the
// key for it.
void GuidedMission::Highlight(Control control, bool on) {
  CanvasManager* canvas = CanvasManager::IfAvailable();
  DrivingHUD* hud = canvas ? canvas->DrivingHUD() : nullptr;
  SceneObject* target = hud ? ControlOf(*hud, control) : nullptr;
  if (!target) return;
  if (on) target->SetActive(true);
  if (on && canvas->highlightUnmask)
    if (ControlLight* light = canvas->highlightUnmask->Get<ControlLight>()) light->PointAt(*target);
  canvas->HighlightUIElement(on, target->transform);
}

void GuidedMission::SlowDown(bool slow) {
  if (!slow) return slowMotion.Release();
  slowMotion.Hold(slowMotionSpeed);
}

void GuidedMission::HideObjective() {
  const DrivingHUD* hud = CanvasManager::Instance()->DrivingHUD();
  if (hud && hud->objectivePanel) hud->objectivePanel->SetActive(false);
}

void GuidedMission::Reset() {
  for (size_t control = 0; control < CountUpTo<Control::Right>(); ++control) Highlight(Control(control), false);
  UpdateText(pressGas, false);
  SlowDown(false);
  isInGameTutorialStarted = false;
  SetStage(none);
}

// Does nothing in the garage, where the player has something to do first and then goes to the map.
void GuidedMission::GoToMap() {
  GameplayManager& game = *GameplayManager::Instance();
  if (game.gameState != GameState::IN_GARAGE) game.ChangeState(GameState::IN_MISSION_SCREEN);
}

void GuidedMission::PlayFirstMission() {
  const SharedMission first =
      MissionDataManager::Instance()->GetMissionData(0, MissionMarkerType::Tutorial, FirstSteps::FirstDrive);
  if (!first) return LogError("[TutorialManager] there is no first mission");
  PlayerInfo::Instance()->PlayMission(first, MissionPlayableReason::Playable, PlayerInfo::StartType::Tutorial);
  GameplayManager::Instance()->ChangeState(GameState::GAME_LOADING);
}

bool GuidedMission::HasCar() { return PlayerInfo::Available() && PlayerInfo::Instance()->CurrentCarId() >= 0; }

void GuidedMission::SendStage(const std::string& stage, int stages, int level) {
  constexpr float price = 4;  // by design, in all of these reports
  ReportAchievement(
      {.counter = "state", .type = stage, .end_state = std::to_string(stages), .currentLevel = level, .price = price});
}

void GuidedMission::SendWaypoint(int milestone) {
  constexpr const char* waypointCount = "6";  // by design, whatever the real number is
  ReportAchievement({.counter = "waypoint", .type = std::to_string(milestone + 1), .end_state = waypointCount});
}
