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

// Returns whether the notice would cover the title of a popup that has opened since the notice was requested.
bool WouldCover(const GenericInfo& notice) {
  const AndroidBackButtonHandler* dialogs = AndroidBackButtonHandler::IfAvailable();
  return dialogs && dialogs->HasActiveDialogs() && dialogs->DialogsSoFar() != notice.dialogsBefore;
}

}  // namespace

void GenericInfoMessage::SetMessage(const std::string& title, const std::string& info) {
  SetText(titleText, title);
  SetText(infoText, info);
  ShowParts(titleElements, !title.empty());
  FitBox(title.empty());
}

// Without a title, the box shrinks to fit the text.
void GenericInfoMessage::FitBox(bool withoutTitle) {
  constexpr float padding = 64;  // canvas units
  Rect* box = Rect::Of(object);
  Rect* textRect = infoText ? Rect::Of(infoText->object) : nullptr;
  if (!box || !textRect) return;
  if (sizeWithTitle == vec2(0)) {
    sizeWithTitle = box->Size();
    positionWithTitle = textRect->At();
  }
  infoText->style = withoutTitle ? "T1" : "T2";
  infoText->colour = Theme::ColourNamed(withoutTitle ? "text" : "second");
  box->SetSize(withoutTitle ? vec2(std::min(infoText->Preferred().x + padding, sizeWithTitle.x), textRect->Size().y)
                            : sizeWithTitle);
  textRect->SetAt(withoutTitle ? vec2(0) : positionWithTitle);
}

void GenericInfoManager::ShowGenericText(const std::string& title, const std::string& infoText, bool toast) {
  queue.push_back({title, infoText, toast, AndroidBackButtonHandler::DialogsSoFar()});
  ShowNext();
}

void GenericInfoManager::ShowNow(const std::string& title, const std::string& infoText) {
  std::erase_if(queue, [](const GenericInfo& waiting) { return waiting.toaster; });
  queue.push_front({title, infoText, true, AndroidBackButtonHandler::DialogsSoFar()});
  ClearGenericTextAndPlayNext();
}

bool GenericInfoManager::IsHeld() const {
  // Also between two numbers: the next one would hide the notice for good. While the clock is stopped, notices appear.
  const GameplayManager* game = GameplayManager::IfAvailable();
  const bool isCounting = game && game->countdownStarted && Time::scale > 0;
  return isCounting || Attention::IsCountdownVisible() ||
         std::ranges::any_of(waitsFor, [](const auto& other) { return other && other->Active(); });
}

void GenericInfoManager::OnUpdate() {
  if (!genericTextMessage) return;
  // In canvas units. The notice moves to the left on the map, where the right side shows the mission, and up in the
  // garage, where the car is at the bottom. In a race, a notice without a title goes right below the clock, so that the
  // road ahead stays visible.
  constexpr vec2 onMap(-120, 0), inGarage(0, 92), belowClock(0, 84);
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const UIState page = canvas ? canvas->currentUIState : UIState::GAMEPLAY;
  vec2 position(0);
  if (page == UIState::MISSION_SCREEN) position = onMap;
  if (page == UIState::GARAGE) position = inGarage;
  if (page == UIState::GAMEPLAY && shown.titleText.empty()) position = belowClock;
  if (Screen::IsPortrait()) position = vec2(0);
  if (Rect* rect = Rect::Of(object)) rect->SetAt(position);
  KeepClearOfGuide();
  if (IsHeld() || WouldCover(shown)) genericTextMessage->object->SetActive(false);
  if (!genericTextMessage->object->ActiveSelf()) ShowNext();
}

// During the tutorial, moves the notice below the text of the guide.
void GenericInfoManager::KeepClearOfGuide() {
  constexpr float gap = 12;  // canvas units
  const GameplayManager* game = GameplayManager::IfAvailable();
  const TutorialManager* tutorial = game ? game->tutorialManager.Get() : nullptr;
  const auto* guide = tutorial ? dynamic_cast<const GuidedMission*>(tutorial->currentMissionObject.Get()) : nullptr;
  Rect* managerRect = Rect::Of(object);
  const Rect* noticeRect = Rect::Of(genericTextMessage->object);
  if (!guide || !managerRect || !noticeRect) return;
  const auto toManagerSpace = [managerRect](const Rect& rect) {
    return Box{rect.Low(), rect.Low() + rect.Extent()}.Through(glm::inverse(managerRect->World()) * rect.World());
  };
  for (const Ref<SceneObject>& guideText : {guide->guidePanel, guide->guideLine}) {
    if (!guideText || !guideText->Active()) continue;
    const Box guideBox = toManagerSpace(*Rect::Of(guideText.Get())), noticeBox = toManagerSpace(*noticeRect);
    const vec2 overlap = glm::min(guideBox.high, noticeBox.high) - glm::max(guideBox.low, noticeBox.low);
    if (overlap.x > 0 && overlap.y > 0)
      managerRect->SetAt(managerRect->At() - vec2(0, noticeBox.high.y - guideBox.low.y + gap));
  }
}

void GenericInfoManager::ShowNext() {
  if (!object->Active() || !genericTextMessage || IsHeld()) return;
  const auto next = std::ranges::find_if_not(queue, WouldCover);
  if (next == queue.end()) return;
  shown = *next;
  queue.erase(next);
  genericTextMessage->object->SetActive(true);
  if (ToasterAnimator) ToasterAnimator->SetTrigger(shown.toaster ? "Fade" : "Stay");
  genericTextMessage->SetMessage(shown.titleText, shown.infoText);
  constexpr float toastTime = 3.5f;  // seconds; the state "Fade" in clips/notice.json has to end just before this
  toastTimer.Stop();                 // may still be running for a notice that was cleared
  if (!shown.toaster) return;
  toastTimer = Run([this]() -> Routine {
    co_await RealSeconds(toastTime);  // the notice may appear in front of a paused race
    ClearGenericTextAndPlayNext();
  });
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
  ShowNext();
}
