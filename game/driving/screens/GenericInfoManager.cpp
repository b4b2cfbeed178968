#include "game/driving/screens/GenericInfoManager.h"

#include "engine/platform/Screen.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/GuidedMission.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"

REGISTER(GenericInfoMessage)
REGISTER(GenericInfoManager)

namespace {

// Whether it would cover the head of a window that has opened since.
bool WouldCover(const GenericInfo& notice) {
  const AndroidBackButtonHandler* dialogs = AndroidBackButtonHandler::IfAvailable();
  return dialogs && dialogs->HasActiveDialogs() && dialogs->DialogsSoFar() != notice.dialogsBefore;
}

}  // namespace

void GenericInfoMessage::SetMessage(const std::string& title, const std::string& info) {
  Write(titleText, title);
  Write(infoText, info);
  ShowParts(titleElements, !title.empty());
  FitTo(title.empty());
}

// Words without a title get a box that is no larger than they are.
void GenericInfoMessage::FitTo(bool wordsAlone) {
  constexpr float beside = 64;  // canvas units
  Rect* box = Rect::Of(object);
  Rect* place = infoText ? Rect::Of(infoText->object) : nullptr;
  if (!box || !place) return;
  if (usualSize == vec2(0)) {
    usualSize = box->Size();
    usualPlace = place->At();
  }
  infoText->style = wordsAlone ? "T1" : "T2";
  infoText->colour = Theme::ColourNamed(wordsAlone ? "text" : "second");
  box->SetSize(wordsAlone ? vec2(std::min(infoText->Preferred().x + beside, usualSize.x), place->Size().y) : usualSize);
  place->SetAt(wordsAlone ? vec2(0) : usualPlace);
}

void GenericInfoManager::ShowGenericText(const std::string& title, const std::string& infoText, bool toast) {
  queue.push_back({title, infoText, toast, AndroidBackButtonHandler::DialogsSoFar()});
  ShowOldest();
}

void GenericInfoManager::Answer(const std::string& title, const std::string& infoText) {
  std::erase_if(queue, [](const GenericInfo& waiting) { return waiting.toaster; });
  queue.push_front({title, infoText, true, AndroidBackButtonHandler::DialogsSoFar()});
  ClearGenericTextAndPlayNext();
}

bool GenericInfoManager::IsHeld() const {
  return Attention::OnCountdown() ||
         std::ranges::any_of(waitsFor, [](const auto& other) { return other && other->Active(); });
}

void GenericInfoManager::OnUpdate() {
  if (!genericTextMessage) return;
  // Canvas units: on the map the mission has the right side, in the garage the car stands below.
  // A few words on the road stand close below the clock, above the next bend.
  constexpr vec2 onMap(-120, 0), inGarage(0, 92), belowClock(0, 84);
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const UIState page = canvas && !Screen::Upright() ? canvas->currentUIState : UIState::GAMEPLAY;
  vec2 place(0);
  if (page == UIState::MISSION_SCREEN) place = onMap;
  if (page == UIState::GARAGE) place = inGarage;
  if (page == UIState::GAMEPLAY && !Screen::Upright() && shown.titleText.empty()) place = belowClock;
  if (Rect* rect = Rect::Of(object)) rect->SetAt(place);
  KeepClearOfGuide();
  if (IsHeld() || WouldCover(shown)) genericTextMessage->object->SetActive(false);
  if (!genericTextMessage->object->ActiveSelf()) ShowOldest();
}

// Where the guide of the first steps speaks, a notice stands below him.
void GenericInfoManager::KeepClearOfGuide() {
  constexpr float gap = 12;  // canvas units
  const GameplayManager* game = GameplayManager::IfAvailable();
  const TutorialManager* steps = game ? game->tutorialManager.Get() : nullptr;
  const auto* guide = steps ? dynamic_cast<const GuidedMission*>(steps->currentMissionObject.Get()) : nullptr;
  Rect* own = Rect::Of(object);
  const Rect* box = Rect::Of(genericTextMessage->object);
  if (!guide || !own || !box) return;
  const auto inOwnSpace = [own](const Rect& rect) {
    return Box{rect.Low(), rect.Low() + rect.Extent()}.Through(glm::inverse(own->World()) * rect.World());
  };
  for (const Ref<SceneObject>& words : {guide->guidePanel, guide->guideLine}) {
    if (!words || !words->Active()) continue;
    const Box said = inOwnSpace(*Rect::Of(words.Get())), notice = inOwnSpace(*box);
    const vec2 shared = glm::min(said.high, notice.high) - glm::max(said.low, notice.low);
    if (shared.x > 0 && shared.y > 0) own->SetAt(own->At() - vec2(0, notice.high.y - said.low.y + gap));
  }
}

void GenericInfoManager::ShowOldest() {
  if (!object->Active() || !genericTextMessage || IsHeld()) return;
  const auto next = std::ranges::find_if_not(queue, WouldCover);
  if (next == queue.end()) return;
  shown = *next;
  queue.erase(next);
  genericTextMessage->object->SetActive(true);
  if (ToasterAnimator) ToasterAnimator->SetTrigger(shown.toaster ? "Fade" : "Stay");
  genericTextMessage->SetMessage(shown.titleText, shown.infoText);
  constexpr float toastTime = 3.5f;  // seconds; "Fade" in clips/notice.json has to end just before
  ending.Stop();                     // that of a notice which was cleared
  if (shown.toaster) ending = Later(toastTime, &GenericInfoManager::ClearGenericTextAndPlayNext);
}

void GenericInfoManager::Withdraw(const std::string& title) {
  std::erase_if(queue, [&](const GenericInfo& waiting) { return waiting.titleText == title; });
  if (genericTextMessage && genericTextMessage->object->ActiveSelf() && shown.titleText == title)
    ClearGenericTextAndPlayNext();
}

void GenericInfoManager::ClearGenericTextAndPlayNext() {
  if (!genericTextMessage) return;
  genericTextMessage->object->SetActive(false);
  genericTextMessage->SetMessage("", "");
  ShowOldest();
}
