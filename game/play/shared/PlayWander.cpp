// For play scripts, in both games:
//   wander 300 [7]             presses 300 times what can be pressed, the least pressed first: by pointer, keys or pad,
//                              with the back key and quick second presses in between. Drives a little, plays matches,
//                              and ends where he began, in the garage or in the card game's menu. Another second number
//                              makes another walk. Fails when a window can't be left or opens below another one, when a
//                              button that he sees can't be reached, when two taps don't lead to a page, when it stays
//                              dark around something that is not there, and when there is no way back.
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
#include "game/driving/screens/SelfOpening.h"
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

// Another language would end the walk, too: the way back is found by words.
bool EndsTheWalk(const Pressable* button) {
  const auto* question = dynamic_cast<const GenericPopup*>(QvModal::Top());
  const bool quits = question && question->titleTextMesh && question->titleTextMesh->Words() == "Quitting...";
  return button->object->Get<LanguageButton>() || (quits && Says(*button, {"Yes"})) ||
         Says(*button, {"EXIT", "DELETE", "SIGN OUT", "Close Game"});
}

class Wanderer {
 public:
  Wanderer(int presses, unsigned seed) : left(presses), chance(seed), cards(InCards()) {}

  // True once all presses are done and he is back where he began.
  bool Play(float now) {
    if (LetGo(now)) return false;
    const bool watches = Find<services::AdCard>();
    if (watches || Fader::Covering()) {
      wrongSince.clear();
      if (watches && Any(200) == 0) Back();
      return false;
    }
    if (Judge(now) || now < next) return false;
    next = now + (Any(4) ? looks : 0);
    const bool away = InCards() != cards;
    if (left == 0 && !away && AtHome()) return true;
    if (left == 0 || away) return GoHome(now), false;
    if (LooksForPage(now)) return false;
    --left;
    leaves = now;
    Act(now);
    return false;
  }

 private:
  static bool InCards() { return ProjectControl::IsOwnScene(Scene::Active()); }
  bool AtHome() const {
    return cards ? StandardUIController::Available() && !QvModal::ModalOpen() : SelfOpening::Free();
  }

  int Any(int count) { return int(chance() % unsigned(count)); }
  template <class All>
  const auto& OneOf(const All& all) {
    return all[size_t(Any(int(std::size(all))))];
  }

  // --- Finger and keys

  void Tap(vec2 place, float now) {
    tapped = now;
    last = place;
    finger = place;
    Input::SetPointer(0, place, true);
  }
  void Hold(const char* name, float until = 0) {
    key = name;
    keyUntil = until;
    Input::SetKey(key, true);
  }
  // Ends a tap, or a key press whose time is over. True if there was one.
  bool LetGo(float now) {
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

  // --- What he does

  void Act(float now) {
    std::vector<Pressable*> buttons = FindAll<Pressable>();
    std::erase_if(buttons, [](const Pressable* button) { return !PlayEyes::OnScreen(button); });
    const bool careful = std::erase_if(buttons, EndsTheWalk) > 0;
    if (Any(8) == 0) return Back();
    if (!careful && now < tapped + looks / 2 && Any(2)) return Tap(last, now);
    if (GameplayManager::IsIn(GameState::IN_PLAYING) && Any(3) > 0) {
      constexpr const char* pedals[] = {"W", "W", "W", "A", "D", "S", "Space", "F", "C", "M"};
      return Hold(OneOf(pedals), now + float(Any(20)) * 0.1f);
    }
    constexpr const char* keys[] = {"Pad A",    "Return", "Space",    "Tab",    "Left",   "Right",
                                    "Pad Left", "Pad Up", "Pad Down", "Pad RB", "Pad LB", "Pad X"};
    if (!careful && Any(6) == 0) return Hold(OneOf(keys));
    if (!careful && (buttons.empty() || Any(10) == 0)) return Tap({Any(Window::Size().x), Any(Window::Size().y)}, now);
    if (buttons.empty()) return Back();

    // Drives, matches and the way into the other game take longer than all else.
    const auto name = [](const Pressable* button) { return button->object->name + " " + button->label; };
    const auto often = [&](const Pressable* button) {
      const bool takesLong = button->object->Get<GameDoor>() || button->object->GetInParents<NavBarPlayButton>();
      return (pressed[name(button)] + takesLong) * (takesLong ? 8 : 1);
    };
    std::ranges::shuffle(buttons, chance);
    const Pressable* button = *std::ranges::min_element(buttons, {}, often);
    ++pressed[name(button)];
    Log("[Play] {} '{}'", button->object->Path(), button->label);
    Tap(*button, now);
  }

  // In the card game's menu, now and then: two taps lead to any page, whatever the guides say. True while he is at it.
  bool LooksForPage(float now) {
    constexpr int each = 20;                         // presses
    constexpr float pageTurns = 0.8f, longest = 40;  // seconds
    const StandardUIController* menu = StandardUIController::IfAvailable();
    if (!menu || QvModal::ModalOpen()) page = nullptr;
    if (!menu || QvModal::ModalOpen() || (!page && left % each != 0)) return false;
    if (!page) {
      page = dynamic_cast<StandardMenuPageToggle*>(OneOf(menu->navBarButtons).Get());
      tapsForPage = 0;
      pageSince = now;
    }
    if (!page || !page->Active() || menu->CurrentPage() == page->toPage) {
      page = nullptr;
      return false;
    }
    if (tapsForPage == 2) throw std::runtime_error("two taps do not lead to the page " + page->object->name);
    const Pressable* way = nullptr;
    for (const auto& tab : menu->navBarButtons)  // a guide may want another one first
      if (tab && tab->interactable && tab->Reachable() && (!way || tab == page.Get())) way = tab.Get();
    if (!way && now - pageSince > longest) throw std::runtime_error("no tab can be tapped");
    if (!way) return true;
    ++tapsForPage;
    next = now + pageTurns;
    Tap(*way, now);
    return true;
  }

  // Presses what leads back, and the back key where nothing says so.
  void GoHome(float now) {
    constexpr float longestWay = 400;  // seconds: there may be a match to play
    if (now - leaves > longestWay) throw std::runtime_error("there is no way back");
    next = now + 1;
    std::vector<Pressable*> ways = FindAll<Pressable>();
    std::erase_if(ways, [&](const Pressable* button) {
      if (!PlayEyes::OnScreen(button)) return true;
      if (button->object->Get<GameDoor>()) return InCards() == cards;
      if (InCards()) return !button->IsNext();
      return !Says(*button, {"GARAGE", "ABANDON", "NEXT", "OKAY", "SKIP", "LATER", "Ok", "CRATES", "FREE"});
    });
    if (ways.empty() || Any(4) == 0) return Back();
    Tap(*OneOf(ways), now);
  }

  // --- What must not be

  static constexpr float passes = 8;  // seconds, within which a window has slid in and a notice has gone

  // True while something looks wrong: he waits whether it is only sliding in, or a notice that goes by itself.
  bool Judge(float now) {
    // What, and the seconds for which it may be so: if more than `passes`, he plays on meanwhile.
    std::map<std::string, float> wrong;
    LookAtWindows(wrong);
    const Rect* lit = PlayEyes::Lit();
    const auto* light = Find<StandardUI::HighlightOverlay>();
    const std::optional<vec2> middle = PlayEyes::MiddleOf(lit);
    if (light && light->Lit() && !(middle && Within(BelowPointer(*middle), lit->object)))
      wrong["it is dark around " + (lit ? lit->object->Path() : "nothing")] = 40;
    if (now >= looksAgain) {
      looksAgain = now + 0.25f;
      faults = ScreenFaults();
    }
    for (const std::string& fault : faults)
      if (fault.find(" lies under ") != std::string::npos) wrong[fault] = passes;

    std::erase_if(wrongSince, [&](const auto& entry) { return !wrong.contains(entry.first); });
    for (const auto& [what, patience] : wrong)
      if (now - wrongSince.try_emplace(what, now).first->second > patience) throw std::runtime_error(what);
    return std::ranges::any_of(wrong, [](const auto& entry) { return entry.second <= passes; });
  }

  // The last one that has opened lies above all others, and can be closed.
  void LookAtWindows(std::map<std::string, float>& wrong) {
    std::vector<Component*> open;
    for (QvModal* window : FindAll<QvModal>()) open.push_back(window);
    for (QvDialogMono* window : FindAll<QvDialogMono>()) open.push_back(window);
    std::erase_if(windows, [&](const Ref<Component>& window) { return std::ranges::count(open, window.Get()) == 0; });
    for (Component* window : open)
      if (std::ranges::count(windows, window) == 0) windows.push_back(window);
    if (windows.empty() || SystemDialog::Current()) return;

    const SceneObject* top = windows.back()->object;
    wrong["nothing closes " + top->Path()] = 60;
    const auto* panel = dynamic_cast<const QvWindow*>(windows.back().Get());
    const Rect* rect = Rect::Of(panel && panel->windowRect ? panel->windowRect->object : top);
    const std::optional<vec2> middle = rect && rect->object->Active() ? PlayEyes::MiddleOf(rect) : std::nullopt;
    const SceneObject* above = middle ? BelowPointer(*middle) : nullptr;
    for (const Ref<Component>& other : windows)
      if (above && !Within(above, top) && !Within(top, other->object) && Within(above, other->object))
        wrong[top->Path() + " has opened below " + other->object->Path()] = passes;
  }

  static constexpr float looks = 0.8f;  // seconds before most presses
  int left;                             // presses
  std::mt19937 chance;
  bool cards;  // where he began
  float next = 0, leaves = 0, tapped = 0, looksAgain = 0;
  std::optional<vec2> finger;
  vec2 last{0};
  std::string key;
  float keyUntil = 0;
  std::map<std::string, int> pressed;
  Ref<StandardMenuPageToggle> page;  // that he looks for
  int tapsForPage = 0;
  float pageSince = 0;
  std::vector<Ref<Component>> windows;  // in the order in which they have opened
  std::vector<std::string> faults;
  std::map<std::string, float> wrongSince;
};

const PlayVerb wanderVerb("wander", [](PlayStep& step) {
  static std::optional<Wanderer> player;
  if (step.frame++ == 0) player.emplace(std::stoi(step.Need(1)), step.words.size() > 2 ? std::stoi(step.words[2]) : 1);
  if (!player->Play(step.spent)) return false;
  player.reset();
  return true;
});

}  // namespace
