// A step for play scripts in both games:
//   wander 300 [7]             presses 300 random buttons by pointer, keys or gamepad, some of them twice. Drives a
//                              little, plays matches, and ends where it started, in the garage or in the card game's
//                              menu. The second number is the random seed. Fails if a window can't be closed or opens
//                              below another, if a button can't be reached, if two taps don't open a page, if the
//                              screen stays dark around a highlight that isn't there, or if there is no way back.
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
#include "game/cards/windows/Tooltip.h"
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

// Whether this button would end the run. Changing the language would, too, because GoHome() looks for English words.
bool EndsTheRun(const Pressable* button) {
  const auto* question = dynamic_cast<const GenericPopup*>(QvModal::Top());
  const bool quits = question && question->titleTextMesh && question->titleTextMesh->Words() == "Quitting...";
  return button->object->Get<LanguageButton>() || (quits && Says(*button, {"Yes"})) ||
         Says(*button, {"EXIT", "DELETE", "SIGN OUT", "Close Game"});
}

// A simulated player who presses random buttons. Throws if a real player would be stuck or confused.
class Wanderer {
 public:
  Wanderer(int presses, unsigned seed) : pressesLeft(presses), randomEngine(seed), startedInCards(InCards()) {}

  // Returns true once all presses are done and the player is back.
  bool Play(float now) {
    if (ReleaseInput(now)) return false;
    const bool watchingAd = Find<services::AdCard>();
    if (watchingAd || Fader::Covering()) {
      problemSince.clear();
      if (watchingAd && OneIn(200)) Back();
      return false;
    }
    if (!IsScreenReady(now) || now < nextPressAt) return false;

    nextPressAt = now + (OneIn(4) ? 0 : reactionTime);
    const bool inOtherGame = InCards() != startedInCards;
    if (pressesLeft == 0 && !inOtherGame && AtHome()) return true;
    if (pressesLeft == 0 || inOtherGame)
      GoHome(now);
    else if (!TestPage(now))
      Act(now);
    return false;
  }

 private:
  static bool InCards() { return ProjectControl::IsOwnScene(Scene::Active()); }
  bool AtHome() const {
    return startedInCards ? StandardUIController::Available() && !QvModal::ModalOpen() : ScreenQueue::IsFree();
  }

  int Roll(int count) { return int(randomEngine() % unsigned(count)); }  // from 0 to `count` - 1
  bool OneIn(int count) { return Roll(count) == 0; }
  template <class All>
  const auto& OneOf(const All& all) {
    return all[Roll(int(std::size(all)))];
  }

  // --- Input

  void Tap(vec2 position, float now) {
    lastTapAt = now;
    lastTapPosition = position;
    finger = position;
    Input::SetPointer(0, position, true);
  }
  void Hold(const char* name, float until = 0) {  // 0 = for one frame
    heldKey = name;
    heldUntil = until;
    Input::SetKey(heldKey, true);
  }
  // Ends a tap, or a key press whose time is over. Returns whether a finger or a key was down.
  bool ReleaseInput(float now) {
    if (finger) {
      Input::SetPointer(0, *std::exchange(finger, {}), false);
      return true;
    }
    if (heldKey.empty()) return false;
    if (now >= heldUntil) Input::SetKey(std::exchange(heldKey, {}), false);
    return true;
  }
  void Back() { Hold(OneIn(2) ? "Pad B" : "Escape"); }
  void Tap(const Pressable& button, float now) { Tap(*PlayEyes::MiddleOf(&button.GetRect()), now); }

  // --- Actions

  void Act(float now) {
    constexpr const char* drivingKeys[] = {"W", "W", "W", "A", "D", "S", "Space", "F", "C", "M"};
    constexpr const char* menuKeys[] = {"Pad A",    "Return", "Space",    "Tab",    "Left",   "Right",
                                        "Pad Left", "Pad Up", "Pad Down", "Pad RB", "Pad LB", "Pad X"};
    --pressesLeft;
    lastActionAt = now;
    std::vector<Pressable*> buttons = FindAll<Pressable>();
    std::erase_if(buttons, [](const Pressable* button) { return !PlayEyes::OnScreen(button); });
    const size_t dangerousButtons = std::erase_if(buttons, EndsTheRun);
    const bool safe = dangerousButtons == 0;  // random keys and taps can't end the run
    const bool justTapped = now < lastTapAt + reactionTime / 2;
    const bool driving = GameplayManager::IsIn(GameState::IN_PLAYING);

    if (OneIn(8)) return Back();
    if (safe && justTapped && !OneIn(2)) return Tap(lastTapPosition, now);
    if (driving && !OneIn(3)) return Hold(OneOf(drivingKeys), now + float(Roll(20)) * 0.1f);
    if (safe && OneIn(6)) return Hold(OneOf(menuKeys));
    if (safe && (buttons.empty() || OneIn(10))) return Tap({Roll(Window::Size().x), Roll(Window::Size().y)}, now);
    if (buttons.empty()) return Back();
    const Pressable& button = LeastPressed(buttons);
    ++timesPressed[KeyOf(button)];
    Log("[Play] {} '{}'", button.object->Path(), button.label);
    Tap(button, now);
  }

  static std::string KeyOf(const Pressable& button) { return button.object->name + " " + button.label; }

  // Drives, matches and the other game take longer, so they are pressed less often.
  const Pressable& LeastPressed(std::vector<Pressable*>& buttons) {
    const auto weightedPresses = [&](const Pressable* button) {
      const bool takesLong = button->object->Get<GameDoor>() || button->object->GetInParents<NavBarPlayButton>();
      return (timesPressed[KeyOf(*button)] + takesLong) * (takesLong ? 8 : 1);
    };
    std::ranges::shuffle(buttons, randomEngine);
    return **std::ranges::min_element(buttons, {}, weightedPresses);
  }

  // Now and then, picks a page of the card game's menu and checks that two taps open it. Returns true meanwhile.
  bool TestPage(float now) {
    constexpr int interval = 20;                            // presses between two checks
    constexpr float pageTurnTime = 0.8f, pageTimeout = 40;  // seconds
    const StandardUIController* menu = StandardUIController::IfAvailable();
    if (!menu || QvModal::ModalOpen()) {
      targetPage = nullptr;
      return false;
    }
    if (!targetPage) {
      if (pressesLeft % interval != 0) return false;
      targetPage = dynamic_cast<StandardMenuPageToggle*>(OneOf(menu->navBarButtons).Get());
      tapsForPage = 0;
      pageSince = now;
    }
    if (!targetPage || !targetPage->Active() || menu->CurrentPage() == targetPage->toPage) {
      targetPage = nullptr;
      return false;
    }

    if (tapsForPage == 2) throw std::runtime_error("two taps do not lead to the page " + targetPage->object->name);
    const auto canTap = [](const auto& tab) { return tab && tab->interactable && tab->Reachable(); };
    const Pressable* tab = targetPage.Get();
    if (!canTap(tab)) {  // a guide may require another one first
      const auto other = std::ranges::find_if(menu->navBarButtons, canTap);
      tab = other == menu->navBarButtons.end() ? nullptr : other->Get();
    }
    if (!tab && now - pageSince > pageTimeout) throw std::runtime_error("no tab can be tapped");
    if (!tab) return true;
    ++tapsForPage;
    nextPressAt = now + pageTurnTime;
    Tap(*tab, now);
    return true;
  }

  // Presses a button that leads back. Sometimes, or if there is none, presses the back key.
  void GoHome(float now) {
    constexpr float returnTimeout = 400;  // seconds; there may be a match to play
    if (now - lastActionAt > returnTimeout) throw std::runtime_error("there is no way back");
    nextPressAt = now + 1;
    std::vector<Pressable*> waysBack = FindAll<Pressable>();
    std::erase_if(waysBack, [&](const Pressable* button) {
      if (!PlayEyes::OnScreen(button)) return true;
      if (button->object->Get<GameDoor>()) return InCards() == startedInCards;  // leads to the other game
      if (InCards()) return !button->IsNext();
      return !Says(*button, {"GARAGE", "ABANDON", "NEXT", "OKAY", "SKIP", "LATER", "Ok", "CRATES", "FREE"});
    });
    if (waysBack.empty() || OneIn(4)) return Back();
    Tap(*OneOf(waysBack), now);
  }

  // --- Problems

  static constexpr float settleTime = 8;  // seconds within which windows have slid in and toasts have disappeared

  // Throws if something has been wrong for too long. Returns false while it may only be a window that is sliding in.
  bool IsScreenReady(float now) {
    const std::map<std::string, float> problems = FindProblems(now);
    std::erase_if(problemSince, [&](const auto& entry) { return !problems.contains(entry.first); });
    for (const auto& [what, patience] : problems) {
      const float since = problemSince.try_emplace(what, now).first->second;
      if (now - since > patience) throw std::runtime_error(what);
    }
    return std::ranges::none_of(problems, [](const auto& entry) { return entry.second <= settleTime; });
  }

  // What looks wrong, and how many seconds it may last. If that is more than `settleTime`, the player carries on.
  std::map<std::string, float> FindProblems(float now) {
    std::map<std::string, float> problems;
    CheckWindows(problems);
    const Rect* highlighted = PlayEyes::Lit();
    const auto* overlay = Find<StandardUI::HighlightOverlay>();
    const std::optional<vec2> middle = PlayEyes::MiddleOf(highlighted);
    const bool isVisible = middle && Within(BelowPointer(*middle), highlighted->object);
    if (overlay && overlay->Lit() && !isVisible)
      problems["it is dark around " + (highlighted ? highlighted->object->Path() : "nothing")] = 40;
    if (now >= nextFaultCheck) {
      nextFaultCheck = now + 0.25f;
      faults = ScreenFaults();
    }
    if (Find<Bubble>()) return problems;  // it may cover what it explains, because the next press closes it
    for (const std::string& fault : faults)
      if (fault.find(" lies under ") != std::string::npos) problems[fault] = settleTime;
    return problems;
  }

  // The newest window has to be above all others, and to close within a minute.
  void CheckWindows(std::map<std::string, float>& problems) {
    std::vector<Component*> open;
    for (QvModal* window : FindAll<QvModal>()) open.push_back(window);
    for (QvDialogMono* window : FindAll<QvDialogMono>()) open.push_back(window);
    std::erase_if(windows, [&](const Ref<Component>& window) { return std::ranges::count(open, window.Get()) == 0; });
    for (Component* window : open)
      if (std::ranges::count(windows, window) == 0) windows.push_back(window);
    if (windows.empty() || SystemDialog::Current()) return;

    const SceneObject* newest = windows.back()->object;
    problems["nothing closes " + newest->Path()] = 60;
    const auto* panel = dynamic_cast<const QvWindow*>(windows.back().Get());
    const Rect* rect = Rect::Of(panel && panel->windowRect ? panel->windowRect->object : newest);
    const std::optional<vec2> middle = rect && rect->object->Active() ? PlayEyes::MiddleOf(rect) : std::nullopt;
    const SceneObject* onTop = middle ? BelowPointer(*middle) : nullptr;
    for (const Ref<Component>& other : windows)
      if (onTop && !Within(onTop, newest) && !Within(newest, other->object) && Within(onTop, other->object))
        problems[newest->Path() + " has opened below " + other->object->Path()] = settleTime;
  }

  static constexpr float reactionTime = 0.8f;  // seconds before most presses
  int pressesLeft;
  std::mt19937 randomEngine;
  bool startedInCards;
  float nextPressAt = 0, lastActionAt = 0, lastTapAt = 0, nextFaultCheck = 0;
  std::optional<vec2> finger;
  vec2 lastTapPosition{0};
  std::string heldKey;
  float heldUntil = 0;
  std::map<std::string, int> timesPressed;
  Ref<StandardMenuPageToggle> targetPage;  // the page that is being tried
  int tapsForPage = 0;
  float pageSince = 0;
  std::vector<Ref<Component>> windows;  // in the order in which they were opened
  std::vector<std::string> faults;
  std::map<std::string, float> problemSince;
};

const PlayVerb wanderVerb("wander", [](PlayStep& step) {
  static std::optional<Wanderer> player;
  if (!player) player.emplace(std::stoi(step.Argument(1)), step.words.size() > 2 ? std::stoi(step.words[2]) : 1);
  if (!player->Play(step.spent)) return false;
  player.reset();
  return true;
});

}  // namespace
