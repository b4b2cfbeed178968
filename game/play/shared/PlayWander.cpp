// A step for play scripts in both games:
//   wander 300 [7]             presses 300 random buttons, preferring those pressed least often, by pointer, keys or
//                              gamepad, with the back key and quick double presses in between. Drives a little, plays
//                              matches, and ends where it started, in the garage or in the card game's menu. The second
//                              number is the random seed. Fails if a window can't be closed or opens below another one,
//                              if a visible button can't be reached, if two taps don't lead to a page, if the screen
//                              stays dark around a highlight that isn't there, or if there is no way back.
#include <random>

#include "engine/interface/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/SystemDialog.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayScript.h"
#include "engine/play/ScreenFaults.h"
#include "game/cards/arenas/ArenaScreen.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/door/GameDoor.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/play/shared/PlayEyes.h"
#include "game/shared/core/text/LanguageSelection.h"
#include "game/shared/ui/Fader.h"
#include "game/shared/ui/QvDialogMono.h"
#include "services/AdCard.h"

namespace {

std::string WordsOn(const Pressable& button) {
  std::string words = button.label;
  button.object->Visit([&](SceneObject& part) {
    if (const Text* text = part.Get<Text>()) words += " " + text->Words();
    return true;
  });
  return words;
}

bool Says(const Pressable& button, std::initializer_list<const char*> any) {
  const std::string words = WordsOn(button);
  return std::ranges::any_of(any, [&](const char* one) { return words.find(one) != std::string::npos; });
}

// Changing the language would, too: the way back is found by words.
bool EndsTheRun(const Pressable* button) {
  const auto* question = dynamic_cast<const GenericPopup*>(QvModal::Top());
  const bool quits = question && question->titleTextMesh && question->titleTextMesh->Words() == "Quitting...";
  return button->object->Get<LanguageButton>() || (quits && Says(*button, {"Yes"})) ||
         Says(*button, {"EXIT", "DELETE", "SIGN OUT", "Close Game"});
}

class Wanderer {
 public:
  Wanderer(int presses, unsigned seed) : pressesLeft(presses), randomEngine(seed), startedInCards(InCards()) {}

  // Returns true once all presses are done and the player is back.
  bool Play(float now) {
    if (ReleaseInput(now)) return false;
    const bool watchingAd = Find<services::AdCard>();
    if (watchingAd || Fader::Covering()) {
      problemSince.clear();
      if (watchingAd && Any(200) == 0) Back();
      return false;
    }
    if (FindsProblem(now) || now < nextPressAt) return false;
    nextPressAt = now + (Any(4) ? reactionTime : 0);
    const bool away = InCards() != startedInCards;
    if (pressesLeft == 0 && !away && AtHome()) return true;
    if (pressesLeft == 0 || away) return GoHome(now), false;
    if (TriesPage(now)) return false;
    --pressesLeft;
    lastActionAt = now;
    Act(now);
    return false;
  }

 private:
  static bool InCards() { return ProjectControl::IsOwnScene(Scene::Active()); }
  bool AtHome() const {
    return startedInCards ? StandardUIController::Available() && !QvModal::ModalOpen() : ScreenQueue::IsFree();
  }

  int Any(int count) { return int(randomEngine() % unsigned(count)); }
  template <class All>
  const auto& OneOf(const All& all) {
    return all[size_t(Any(int(std::size(all))))];
  }

  // --- Input

  void Tap(vec2 position, float now) {
    lastTapAt = now;
    lastTapPosition = position;
    finger = position;
    Input::SetPointer(0, position, true);
  }
  void Hold(const char* name, float until = 0) {
    key = name;
    keyUntil = until;
    Input::SetKey(key, true);
  }
  // Ends a tap, or a key press whose time is over. Returns whether there was one.
  bool ReleaseInput(float now) {
    if (finger) {
      Input::SetPointer(0, *std::exchange(finger, {}), false);
      return true;
    }
    if (key.empty()) return false;
    if (now >= keyUntil) Input::SetKey(std::exchange(key, {}), false);
    return true;
  }
  void Back() { Hold(Any(2) ? "Escape" : "Pad B"); }
  void Tap(const Pressable& button, float now) { Tap(*PlayEyes::MiddleOf(&button.GetRect()), now); }

  // --- Actions

  void Act(float now) {
    std::vector<Pressable*> buttons = FindAll<Pressable>();
    std::erase_if(buttons, [](const Pressable* button) { return !PlayEyes::OnScreen(button); });
    const bool careful = std::erase_if(buttons, EndsTheRun) > 0;
    if (Any(8) == 0) return Back();
    if (!careful && now < lastTapAt + reactionTime / 2 && Any(2)) return Tap(lastTapPosition, now);
    if (GameplayManager::IsIn(GameState::IN_PLAYING) && Any(3) > 0) {
      constexpr const char* pedals[] = {"W", "W", "W", "A", "D", "S", "Space", "F", "C", "M"};
      return Hold(OneOf(pedals), now + float(Any(20)) * 0.1f);
    }
    constexpr const char* keys[] = {"Pad A",    "Return", "Space",    "Tab",    "Left",   "Right",
                                    "Pad Left", "Pad Up", "Pad Down", "Pad RB", "Pad LB", "Pad X"};
    if (!careful && Any(6) == 0) return Hold(OneOf(keys));
    if (!careful && (buttons.empty() || Any(10) == 0)) return Tap({Any(Window::Size().x), Any(Window::Size().y)}, now);
    if (buttons.empty()) return Back();

    // Drives, matches and the other game take longer, so they are pressed less often.
    const auto name = [](const Pressable* button) { return button->object->name + " " + button->label; };
    const auto timesPressed = [&](const Pressable* button) {
      const bool takesLong = button->object->Get<GameDoor>() || button->object->GetInParents<NavBarPlayButton>();
      return (pressed[name(button)] + takesLong) * (takesLong ? 8 : 1);
    };
    std::ranges::shuffle(buttons, randomEngine);
    const Pressable* button = *std::ranges::min_element(buttons, {}, timesPressed);
    ++pressed[name(button)];
    Log("[Play] {} '{}'", button->object->Path(), button->label);
    Tap(*button, now);
  }

  // Checks now and then that two taps lead to any page of the card game's menu. Returns true while it does so.
  bool TriesPage(float now) {
    constexpr int interval = 20;                            // presses between two checks
    constexpr float pageTurnTime = 0.8f, pageTimeout = 40;  // seconds
    const StandardUIController* menu = StandardUIController::IfAvailable();
    if (!menu || QvModal::ModalOpen()) targetPage = nullptr;
    if (!menu || QvModal::ModalOpen() || (!targetPage && pressesLeft % interval != 0)) return false;
    if (!targetPage) {
      targetPage = dynamic_cast<StandardMenuPageToggle*>(OneOf(menu->navBarButtons).Get());
      tapsForPage = 0;
      pageSince = now;
    }
    if (!targetPage || !targetPage->Active() || menu->CurrentPage() == targetPage->toPage) {
      targetPage = nullptr;
      return false;
    }
    if (tapsForPage == 2) throw std::runtime_error("two taps do not lead to the page " + targetPage->object->name);
    const Pressable* way = nullptr;
    for (const auto& tab : menu->navBarButtons)  // a guide may require another one first
      if (tab && tab->interactable && tab->Reachable() && (!way || tab == targetPage.Get())) way = tab.Get();
    if (!way && now - pageSince > pageTimeout) throw std::runtime_error("no tab can be tapped");
    if (!way) return true;
    ++tapsForPage;
    nextPressAt = now + pageTurnTime;
    Tap(*way, now);
    return true;
  }

  // Presses a button that leads back, or the back key if there is none.
  void GoHome(float now) {
    constexpr float returnTimeout = 400;  // seconds; there may be a match to play
    if (now - lastActionAt > returnTimeout) throw std::runtime_error("there is no way back");
    nextPressAt = now + 1;
    std::vector<Pressable*> ways = FindAll<Pressable>();
    std::erase_if(ways, [&](const Pressable* button) {
      if (!PlayEyes::OnScreen(button)) return true;
      if (button->object->Get<GameDoor>()) return InCards() == startedInCards;
      if (InCards()) return !button->IsNext();
      return !Says(*button, {"GARAGE", "ABANDON", "NEXT", "OKAY", "SKIP", "LATER", "Ok", "CRATES", "FREE"});
    });
    if (ways.empty() || Any(4) == 0) return Back();
    Tap(*OneOf(ways), now);
  }

  // --- Problems

  static constexpr float settleTime = 8;  // seconds within which windows have slid in and toasts have disappeared

  // Returns true while something looks wrong. Throws if that lasts, because windows may be sliding in.
  bool FindsProblem(float now) {
    // Each problem, and how many seconds it may last. After `settleTime` the player carries on.
    std::map<std::string, float> problems;
    CheckWindows(problems);
    const Rect* lit = PlayEyes::Lit();
    const auto* light = Find<StandardUI::HighlightOverlay>();
    const std::optional<vec2> middle = PlayEyes::MiddleOf(lit);
    if (light && light->Lit() && !(middle && Within(BelowPointer(*middle), lit->object)))
      problems["it is dark around " + (lit ? lit->object->Path() : "nothing")] = 40;
    if (now >= nextFaultCheck) {
      nextFaultCheck = now + 0.25f;
      faults = ScreenFaults();
    }
    for (const std::string& fault : faults)
      if (fault.find(" lies under ") != std::string::npos) problems[fault] = settleTime;

    std::erase_if(problemSince, [&](const auto& entry) { return !problems.contains(entry.first); });
    for (const auto& [what, patience] : problems)
      if (now - problemSince.try_emplace(what, now).first->second > patience) throw std::runtime_error(what);
    return std::ranges::any_of(problems, [](const auto& entry) { return entry.second <= settleTime; });
  }

  // The newest window has to be above all others, and must close.
  void CheckWindows(std::map<std::string, float>& problems) {
    std::vector<Component*> open;
    for (QvModal* window : FindAll<QvModal>()) open.push_back(window);
    for (QvDialogMono* window : FindAll<QvDialogMono>()) open.push_back(window);
    std::erase_if(windows, [&](const Ref<Component>& window) { return std::ranges::count(open, window.Get()) == 0; });
    for (Component* window : open)
      if (std::ranges::count(windows, window) == 0) windows.push_back(window);
    if (windows.empty() || SystemDialog::Current()) return;

    const SceneObject* top = windows.back()->object;
    problems["nothing closes " + top->Path()] = 60;
    const auto* panel = dynamic_cast<const QvWindow*>(windows.back().Get());
    const Rect* rect = Rect::Of(panel && panel->windowRect ? panel->windowRect->object : top);
    const std::optional<vec2> middle = rect && rect->object->Active() ? PlayEyes::MiddleOf(rect) : std::nullopt;
    const SceneObject* above = middle ? BelowPointer(*middle) : nullptr;
    for (const Ref<Component>& other : windows)
      if (above && !Within(above, top) && !Within(top, other->object) && Within(above, other->object))
        problems[top->Path() + " has opened below " + other->object->Path()] = settleTime;
  }

  static constexpr float reactionTime = 0.8f;  // seconds before most presses
  int pressesLeft;
  std::mt19937 randomEngine;
  bool startedInCards;
  float nextPressAt = 0, lastActionAt = 0, lastTapAt = 0, nextFaultCheck = 0;
  std::optional<vec2> finger;
  vec2 lastTapPosition{0};
  std::string key;
  float keyUntil = 0;
  std::map<std::string, int> pressed;
  Ref<StandardMenuPageToggle> targetPage;  // the page that is being tried
  int tapsForPage = 0;
  float pageSince = 0;
  std::vector<Ref<Component>> windows;  // in the order in which they were opened
  std::vector<std::string> faults;
  std::map<std::string, float> problemSince;
};

const PlayVerb wanderVerb("wander", [](PlayStep& step) {
  static std::optional<Wanderer> player;
  if (step.frame++ == 0)
    player.emplace(std::stoi(step.Argument(1)), step.words.size() > 2 ? std::stoi(step.words[2]) : 1);
  if (!player->Play(step.spent)) return false;
  player.reset();
  return true;
});

}  // namespace
