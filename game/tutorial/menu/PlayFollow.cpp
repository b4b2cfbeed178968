// For play scripts, in the card game:
//   follow Main 90s [20]       until a scene, an object or words are there: does only what the screen says. It taps
//                              where the guide's finger or light points; else what a chest waits for; else the lime button,
//                              else what closes a window.
//                              In a match it sends trucks. With more taps than that outside the matches it fails.
#include "engine/interface/Button.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayScript.h"
#include "game/cardgame/matches/streets/HandCard.h"
#include "game/cardgame/matches/streets/MatchScreen.h"
#include "game/cardgame/record/Inventory.h"
#include "game/cardgame/record/player/UserData.h"
#include "game/cardgame/store/chests/ChestContainer.h"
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

// Who has tapped the same thing four times in vain tries something else.
std::optional<vec2> WhereAGuidePoints() {
  static Ref<const Rect> last;
  static int times = 0;
  const Rect* part = Pointed() ? Pointed() : Lit();
  if (!part) return {};
  times = part == last.Get() ? times + 1 : 0;
  last = part;
  if (times == 4) LogWarning("[Play] Nothing answers where the guide points: {}", part->object->Path());
  return times < 4 ? MiddleOf(part) : std::nullopt;
}

std::optional<vec2> WhereTheScreenPoints() {
  if (const std::optional<vec2> place = WhereAGuidePoints()) return place;
  if (const MatchScreen* match = Find<MatchScreen>(); match && !match->Over()) {
    std::vector<const Pressable*> trucks;  // any of them: somebody who does not think yet
    for (const HandCard* card : FindAll<HandCard>())
      if (const Pressable* truck = card->object->GetInChildren<Pressable>(); truck && truck->Reachable())
        trucks.push_back(truck);
    return match->CanSend() && !trucks.empty() ? MiddleOf(&Random::OneOf(trucks)->GetRect()) : std::nullopt;
  }
  if (const ChestOpenContainer* chest = Find<ChestOpenContainer>())
    return MiddleOf(Rect::Of(chest->object));  // "Tap to open", "Tap for the next one"
  for (const ChestSlotPrefab* chest : FindAll<ChestSlotPrefab>()) {
    const Pressable* button = chest->object->GetInChildren<Pressable>();
    if (button && button->Reachable() && IsOneOf(chest->State(), {ChestSlotPrefab::ChestSlotState::TapToUnlock,
                                                                ChestSlotPrefab::ChestSlotState::ReadyToOpen}))
      return MiddleOf(&button->GetRect());
  }
  for (const Pressable* button : FindAll<Pressable>()) {
    if (button->look != "next" || !button->Reachable()) continue;
    const std::optional<vec2> place = MiddleOf(&button->GetRect());
    if (place && place->x > 0 && place->x < float(Window::Size().x)) return place;  // on the page that is shown
  }
  for (const Pressable* button : FindAll<Pressable>())
    if ((button->object->name == "Close" || button->object->Parent()->name == "Close") && button->Reachable())
      return MiddleOf(&button->GetRect());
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
