// Steps for play scripts in the card game:
//   follow Main 90s [20]       does what the screen suggests, until this scene or window is open. Taps where the guide
//                              points. Otherwise taps a chest that can be started or opened, lime or close buttons of
//                              windows, cards that can be upgraded, or any lime button. In matches it sends trucks.
//                              Fails after 90 s, or more than 20 taps outside matches.
//   guides [GuideRoad ...]     logs how far each guide has come; fails unless these are completed
//   guide GuideDeals           starts this guide now, in place of any other
#include "engine/interface/Button.h"
#include "engine/platform/Input.h"
#include "engine/play/PlayScript.h"
#include "game/cards/arenas/UpgradeListener.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/streets/HandCard.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestContainer.h"
#include "game/cards/store/chests/ChestOpenContainer.h"
#include "game/play/shared/PlayEyes.h"

namespace {

constexpr float tapInterval = 0.7f;     // seconds; a player looks before tapping
constexpr float highlightInterval = 3;  // for a highlight without a finger

// Returns where the guide points, in pixels. Gives up on a target after four taps without effect.
std::optional<vec2> GuideTarget() {
  static Ref<const Rect> lastTarget;
  static int tapsWithoutEffect = 0;
  const Rect* target = PlayEyes::Pointed() ? PlayEyes::Pointed() : PlayEyes::Lit();
  if (!target) return {};
  tapsWithoutEffect = target == lastTarget.Get() ? tapsWithoutEffect + 1 : 0;
  lastTarget = target;
  if (tapsWithoutEffect == 4) LogWarning("[Play] Nothing answers where the guide points: {}", target->object->Path());
  if (tapsWithoutEffect >= 4) return {};
  const std::optional<vec2> middle = PlayEyes::MiddleOf(target);
  const SceneObject* below = middle ? BelowPointer(*middle) : nullptr;
  if (below && below->GetInParents<Pressable>()) return middle;
  const Pressable* button = target->object->GetInChildren<Pressable>();  // a tile may contain one
  return button ? PlayEyes::MiddleOf(&button->GetRect()) : middle;
}

// The current `follow` step.
struct FollowState {
  float nextTapAt = 0;            // seconds since the step began
  int taps = 0;                   // outside matches
  std::optional<vec2> pressedAt;  // where the pointer is down until the next frame
  bool visitedCards = false;      // NextTapToUpgrade() has been to the cards page
};
FollowState follow;

// Returns what to tap next to upgrade cards: the tab of the cards page if it has a badge, there a card with an arrow,
// and in the end the tab that leads back.
const Rect* NextTapToUpgrade() {
  const StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return nullptr;
  if (menu->CurrentPage() == StandardMenuPage::MainMenu) {
    const Rect* tab = follow.visitedCards ? nullptr : TabOf(*menu, StandardMenuPage::Inventory);
    const UpgradeListener* badge = tab ? tab->object->Get<UpgradeListener>() : nullptr;
    const bool hasDot = badge && badge->upgradenotificationObject && badge->upgradenotificationObject->Active();
    return hasDot ? tab : nullptr;
  }
  if (menu->CurrentPage() == StandardMenuPage::Inventory) follow.visitedCards = true;
  for (const PlayerPrefab* card : FindAll<PlayerPrefab>())
    if (card->upgradeImage && card->upgradeImage->Active() && PlayEyes::OnScreen(card->button.Get()))
      return &card->button->GetRect();
  return TabOf(*menu, StandardMenuPage::MainMenu);
}

const Rect* NextButton() {
  if (const ChestOpenContainer* chest = Find<ChestOpenContainer>())
    return Rect::Of(chest->object);  // "Tap to open", "Tap for the next one"
  for (const ChestSlotPrefab* chest : FindAll<ChestSlotPrefab>()) {
    const Pressable* button = chest->object->GetInChildren<Pressable>();
    if (PlayEyes::OnScreen(button) && IsOneOf(chest->State(), {ChestSlotPrefab::ChestSlotState::TapToUnlock,
                                                               ChestSlotPrefab::ChestSlotState::ReadyToOpen}))
      return &button->GetRect();
  }
  const std::vector<Pressable*> buttons = FindAll<Pressable>();
  const auto limeButton = [&]() -> const Rect* {
    for (const Pressable* button : buttons)
      if (button->look == "next" && PlayEyes::OnScreen(button)) return &button->GetRect();
    return nullptr;
  };
  if (QvModal::ModalOpen()) {
    if (const Rect* lime = limeButton()) return lime;
    for (const Pressable* button : buttons)
      if ((button->object->name == "Close" || button->object->Parent()->name == "Close") && PlayEyes::OnScreen(button))
        return &button->GetRect();
  }
  const Rect* tap = NextTapToUpgrade();
  return tap ? tap : limeButton();
}

std::optional<vec2> NextTap() {
  if (const std::optional<vec2> position = GuideTarget()) return position;
  if (const MatchScreen* match = Find<MatchScreen>(); match && !match->Over()) {
    std::vector<const Pressable*> trucks;  // picks any of them, like a beginner
    for (const HandCard* card : FindAll<HandCard>())
      if (const Pressable* truck = card->object->GetInChildren<Pressable>(); truck && truck->Reachable())
        trucks.push_back(truck);
    return match->CanSend() && !trucks.empty() ? PlayEyes::MiddleOf(&Random::OneOf(trucks)->GetRect()) : std::nullopt;
  }
  return PlayEyes::MiddleOf(NextButton());
}

const PlayVerb followVerb("follow", [](PlayStep& step) {
  if (step.frame == 0) follow = {};
  ++step.frame;
  if (follow.pressedAt) {
    Input::SetPointer(0, *follow.pressedAt, /*held*/ false);
    follow.pressedAt.reset();
    return false;
  }
  const std::string& where = step.Argument(1);
  const QvModal* window = QvModal::Top();
  const bool arrived = (Scene::Active() && Scene::Active()->name == where) || (window && window->object->name == where);
  const int maxTaps = step.words.size() > 3 ? std::stoi(step.words[3]) : INT_MAX;
  if (follow.taps > maxTaps) throw std::runtime_error(fmt::format("it took more than {} taps", maxTaps));
  const float timeout = std::stof(step.Argument(2));
  if (step.WaitFor(arrived, timeout)) {
    Log("[Play] {} taps and {:.0f} s to {}", follow.taps, step.spent, where);
    return true;
  }
  if (step.spent < follow.nextTapAt) return false;
  const std::optional<vec2> position = NextTap();
  if (!position) return false;
  follow.nextTapAt = step.spent + (PlayEyes::Lit() && !PlayEyes::Pointed() ? highlightInterval : tapInterval);
  if (!Find<MatchScreen>()) {
    ++follow.taps;
    const SceneObject* below = BelowPointer(*position);
    Log("[Play] tap {} on {}", follow.taps, below ? below->name : "nothing");
  }
  follow.pressedAt = position;
  Input::SetPointer(0, *position, /*held*/ true);
  return false;
});

const PlayVerb guideVerb("guide", [](PlayStep& step) {
  MenuTutorialController& guides = *MenuTutorialController::Instance();
  for (const auto& guide : guides.AllTutorials())
    if (guide->TutorialID == step.Argument(1)) {
      guides.ClearActiveTutorials();
      guides.ClearUIElements();
      guides.StartTutorial(guide, /*startIndex*/ 0);
      return true;
    }
  throw std::runtime_error("there is no such guide");
});

const PlayVerb guidesVerb("guides", [](PlayStep& step) {
  if (!step.WaitFor(UserData::FinishedLoading() && Inventory::FinishedLoading())) return false;
  std::string progress;
  for (const auto& [guide, reached] : UserData::Instance->userDataInfo.tutorialProgress.tutorialCompletion)
    progress += fmt::format(" {}:{}", guide, reached);
  TutorialProgress& guides = UserData::Instance->TutorialProgress();
  for (size_t i = 1; i < step.words.size(); ++i)
    if (guides.GetTutorialCompletion(step.words[i]) < TutorialProgress::finished)
      throw std::runtime_error(step.words[i] + " is not over");
  const PlayerInfoStatic& first =
      *Inventory::Instance()->GetPlayerInfoStatic(StandardUI::Utils::Constants::firstGuidedCard);
  Log("[Play] guides{}; {}: level {}, {} copies; {} wins", progress, first.name, first.DisplayLevel(),
      first.CardCount(), UserData::Instance->WinCount());
  return true;
});

}  // namespace
