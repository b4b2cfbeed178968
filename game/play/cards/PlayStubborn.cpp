// For play scripts, in the card game:
//   stubborn 500 [7]           taps 500 times on anything, and presses the back key now and then, whatever guides say;
//                              comes back from the garage and from matches. Another seed (7) makes other taps. Fails
//                              when two taps do not lead to a page while no window is open, when it stays dark around
//                              something that is not there, and when a window can't be closed.
#include "engine/platform/Window.h"
#include "game/cards/guides/HighlightOverlay.h"
#include "game/cards/matches/arenas/ArenaScreen.h"
#include "game/cards/matches/streets/HandCard.h"
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/door/GameDoor.h"
#include "game/play/cards/PlayEyes.h"
#include "game/play/cards/PlayHands.h"
#include "game/shared/ui/QvModal.h"

namespace {

// Seconds
constexpr float betweenTaps = 0.12f, pageTurns = 0.8f;
constexpr float longestAd = 40;  // an advertisement is no window, but covers everything
constexpr float longestDark = longestAd, longestWindow = 240, longestAway = 400;

class StubbornPlayer : PlayHands {
 public:
  StubbornPlayer(int taps, unsigned seed) : PlayHands(seed), left(taps) {}

  // True once all taps are used up.
  bool Play(float now) {
    if (LetGo(now)) return false;
    Judge(now);
    if (now < next) return false;
    next = now + betweenTaps;
    StandardUIController* menu = StandardUIController::IfAvailable();
    if (!menu) {
      ComeBack(now);
      return false;
    }
    away = now;
    if (wanted) {
      LookForPage(*menu, now);
      return false;
    }
    if (left == 0) return true;
    --left;
    if (left % checkEvery == 0 && !QvModal::ModalOpen()) ChoosePage(*menu, now);
    if (!wanted) TapAnything();
    return false;
  }

 private:
  static constexpr int checkEvery = 20;  // taps

  void Back() { Hold("Escape"); }

  // PLAY is tapped rarely: a match takes longer than everything else.
  void TapAnything() {
    // With no window open the back key asks whether to quit, and there he says no.
    if (sayNo > 0) {
      --sayNo;
      if (QvModal::ModalOpen()) Back();
      return;
    }
    if (Any(10) == 0) {
      sayNo = QvModal::ModalOpen() ? 0 : 6;
      return Back();
    }
    vec2 place(Any(Window::Size().x), Any(Window::Size().y));
    if (Any(3) > 0) {
      std::vector<Pressable*> buttons = FindAll<Pressable>();
      std::erase_if(buttons, [](const Pressable* button) { return !PlayEyes::OnScreen(button); });
      if (!buttons.empty()) place = *PlayEyes::MiddleOf(&OneOf(buttons)->GetRect());
    }
    const SceneObject* below = BelowPointer(place);
    if (below && below->GetInParents<NavBarPlayButton>() && Any(10) > 0) return;
    Tap(place);
  }

  // From a match or from the driving game
  void ComeBack(float now) {
    if (now - away > longestAway) throw std::runtime_error("there is no way back to the menu");
    if (const MatchScreen* match = Find<MatchScreen>()) {
      const std::vector<HandCard*> trucks = FindAll<HandCard>();
      if (match->CanSend() && !trucks.empty()) return OneOf(trucks)->Press();
      for (Pressable* button : FindAll<Pressable>())
        if (button->look == "next" && button->Reachable()) return button->Press();
      return;
    }
    const GameDoor* door = Find<GameDoor>();
    Pressable* button = door ? door->object->Get<Pressable>() : nullptr;
    if (button && button->Reachable()) {
      Log("[Play] back from the garage");
      return button->Press();
    }
    if (QvModal::ModalOpen() && Any(5) == 0) Back();
  }

  void ChoosePage(const StandardUIController& menu, float now) {
    const auto* tab =
        dynamic_cast<StandardMenuPageToggle*>(menu.navBarButtons[size_t(Any(int(menu.navBarButtons.size())))].Get());
    if (!tab || !tab->object->Active()) return;
    wanted = tab;
    tapsForPage = 0;
    wantedAt = now;
  }

  void LookForPage(const StandardUIController& menu, float now) {
    if (!wanted || QvModal::ModalOpen() || menu.CurrentPage() == wanted->toPage) {
      wanted = nullptr;
      return;
    }
    if (tapsForPage == 2) throw std::runtime_error("two taps do not lead to the page " + wanted->object->name);
    const auto open = [](const Pressable* tab) { return tab && tab->interactable && tab->Reachable(); };
    const Pressable* way = open(wanted.Get()) ? wanted.Get() : nullptr;
    for (const auto& other : menu.navBarButtons)  // a guide may want another one first
      if (!way && open(other.Get())) way = other.Get();
    if (!way && now - wantedAt > longestAd) throw std::runtime_error("no tab can be tapped");
    if (!way) return;
    ++tapsForPage;
    Log("[Play] for {}: {}", wanted->object->name, way->object->name);
    next += pageTurns;
    Tap(*PlayEyes::MiddleOf(&way->GetRect()));
  }

  void Judge(float now) {
    const auto* light = Find<StandardUI::HighlightOverlay>();
    const Rect* part = PlayEyes::Lit();
    const std::optional<vec2> middle = PlayEyes::MiddleOf(part);
    const SceneObject* below = middle ? BelowPointer(*middle) : nullptr;
    while (below && below != part->object) below = below->Parent();
    if (!light || !light->Lit() || below) brightAt = now;
    if (now - brightAt > longestDark)
      throw std::runtime_error("it is dark around " + (part ? part->object->Path() : "nothing"));

    const QvModal* top = QvModal::Top();
    if (!top || top != window.Get()) openedAt = now;
    window = top;
    if (now - openedAt > longestWindow) throw std::runtime_error("nothing closes " + top->object->Path());
  }

  int left;  // taps
  float next = 0, away = 0, brightAt = 0, openedAt = 0;
  int sayNo = 0;  // presses of the back key
  Ref<const StandardMenuPageToggle> wanted;
  int tapsForPage = 0;
  float wantedAt = 0;
  Ref<const QvModal> window;
};

const PlayVerb stubbornVerb("stubborn", PlayHands::Play<StubbornPlayer>);

}  // namespace
