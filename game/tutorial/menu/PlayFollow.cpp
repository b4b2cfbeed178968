// For play scripts, in the card game:
//   follow Main 90s [20]       until a scene, an object or words are there: does only what the screen says. It taps
//   where
//                              the guide's finger or light points; else what a chest waits for; else the lime button.
//                              In a match it sends trucks. With more taps than that outside the matches it fails.
#include "engine/interface/Button.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayScript.h"
#include "game/cardgame/matches/streets/HandCard.h"
#include "game/cardgame/matches/streets/MatchScreen.h"
#include "game/cardgame/record/Inventory.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/cardgame/store/chests/ChestOpenContainer.h"
#include "game/tutorial/menu/HighlightOverlay.h"

namespace {

constexpr float paceOfTaps = 0.7f;  // seconds: somebody who looks first
constexpr float paceOfLooking = 3;  // where a light shines without a finger

std::optional<vec2> MiddleOf(const Rect* part) {
  const Canvas* canvas = part ? part->object->GetInParents<Canvas>() : nullptr;
  if (!canvas) return {};
  vec3 corners[4];
  part->Corners(corners);
  return canvas->ToPixels(vec2(corners[0] + corners[2]) * 0.5f);
}

const Rect* Pointed() {
  const GuideFinger* finger = Find<GuideFinger>();
  return finger && finger->Shown() ? finger->Target().Part() : nullptr;
}

const Rect* Lit() {
  const auto* light = Find<StandardUI::HighlightOverlay>();
  return light && light->Lit() ? light->Target().Part() : nullptr;
}

std::optional<vec2> WhereTheScreenPoints() {
  if (const Rect* part = Pointed() ? Pointed() : Lit()) return MiddleOf(part);
  if (const MatchScreen* match = Find<MatchScreen>(); match && !match->Over()) {
    for (const HandCard* card : FindAll<HandCard>())
      if (const Pressable* truck = card->object->GetInChildren<Pressable>(); truck && truck->Reachable())
        return match->CanSend() ? MiddleOf(&truck->GetRect()) : std::nullopt;
    return {};
  }
  if (const ChestOpenContainer* chest = Find<ChestOpenContainer>())
    return MiddleOf(Rect::Of(chest->object));  // "Tap to open", "Tap for the next one"
  for (const Pressable* button : FindAll<Pressable>()) {
    if (button->look != "next" || !button->Reachable()) continue;
    const std::optional<vec2> place = MiddleOf(&button->GetRect());
    if (place && place->x > 0 && place->x < float(Window::Size().x)) return place;  // on the page that is shown
  }
  return {};
}

const PlayVerb followVerb("follow", [](PlayStep& step) {
  static float next = 0;
  static int taps = 0;
  static std::optional<vec2> down;
  if (step.frame++ == 0) {
    next = 0;
    taps = 0;
    down = {};
  }
  if (down) {
    Input::SetPointer(0, *std::exchange(down, {}), false);
    return false;
  }
  const bool there = Scene::Active() && Scene::Active()->name == step.Need(1);
  const int most = step.words.size() > 3 ? std::stoi(step.words[3]) : INT_MAX;
  if (taps > most) throw std::runtime_error(fmt::format("it took more than {} taps", most));
  const float patience = std::stof(step.Need(2));
  if (step.OrGiveUp(there, patience)) {
    Log("[Play] {} taps and {:.0f} s to {}", taps, step.spent, step.Need(1));
    return true;
  }
  if (step.spent < next) return false;
  const std::optional<vec2> place = WhereTheScreenPoints();
  if (!place) return false;
  next = step.spent + (Lit() && !Pointed() ? paceOfLooking : paceOfTaps);
  if (!Find<MatchScreen>()) {
    ++taps;
    const SceneObject* below = BelowPointer(*place);
    Log("[Play] tap {} on {}", taps, below ? below->name : "nothing");
  }
  down = place;
  Input::SetPointer(0, *place, true);
  return false;
});

const PlayVerb guidesVerb("guides", [](PlayStep& step) {
  if (!step.OrGiveUp(UserData::FinishedLoading() && Inventory::FinishedLoading())) return false;
  std::string progress;
  for (const auto& [guide, reached] : UserData::Instance->userDataInfo.tutorialProgress.tutorialCompletion)
    progress += fmt::format(" {}:{}", guide, reached);
  const PlayerInfoStatic& lemon = *Inventory::Instance()->GetPlayerInfoStatic(0);
  Log("[Play] guides{}; Lemon Drop: level {}, {} copies; {} wins", progress, lemon.DisplayLevel(), lemon.CardCount(),
      UserData::Instance->WinCount());
  return true;
});

}  // namespace
