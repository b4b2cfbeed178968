// For play scripts, in the driving game:
//   restless 300 [7]           taps on anything 300 times, drives a little, presses the back key now and then, and goes
//                              back to the garage. Another second number makes other taps. Fails when there is no way
//                              back.
#include "engine/interface/Text.h"
#include "engine/platform/Window.h"
#include "game/door/GameDoor.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/SelfOpening.h"
#include "game/play/cards/PlayEyes.h"
#include "game/play/cards/PlayHands.h"
#include "game/shared/core/text/LanguageSelection.h"

namespace {

class RestlessPlayer : PlayHands {
 public:
  RestlessPlayer(int taps, unsigned seed) : PlayHands(seed), left(taps) {}

  // True once all taps are done and the player is back in the garage.
  bool Play(float now) {
    if (LetGo(now) || now < next) return false;
    next = now + betweenTaps;
    if (left > 0) {
      --left;
      leaves = now;
      Anything(now);
      return false;
    }
    return GoHome(now);
  }

 private:
  static constexpr float betweenTaps = 0.15f, betweenWays = 1.2f, longestWay = 180;  // seconds

  static std::string WordsOn(const Pressable& button) {
    std::string words = button.label;
    button.object->Visit([&](SceneObject& part) {
      if (const Text* text = part.Get<Text>()) words += " " + text->Words();
      return true;
    });
    return words;
  }
  // Buttons that change the language count, too: the way back is found by the words on the buttons.
  static bool EndsTheGame(const Pressable& button) {
    if (button.object->Get<LanguageButton>()) return true;
    const std::string words = WordsOn(button);
    return std::ranges::any_of(std::array{"EXIT", "QUIT", "DELETE"},
                               [&](const char* end) { return words.find(end) != std::string::npos; });
  }

  void Anything(float now) {
    if (Any(8) == 0) return Hold("Escape");
    if (GameplayManager::IsIn(GameState::IN_PLAYING) && Any(3) > 0) {
      constexpr const char* keys[] = {"W", "W", "W", "A", "D", "S", "Space", "F", "C", "M"};
      return Hold(keys[Any(std::size(keys))], now + float(Any(20)) * 0.1f);
    }
    std::vector<Pressable*> buttons = FindAll<Pressable>();
    std::erase_if(buttons, [](const Pressable* button) {
      return !PlayEyes::OnScreen(button) || button->object->Get<GameDoor>() || EndsTheGame(*button);
    });
    if (buttons.empty() || Any(4) == 0) return Tap({Any(Window::Size().x), Any(Window::Size().y)});
    Tap(*PlayEyes::MiddleOf(&OneOf(buttons)->GetRect()));
  }

  // Taps a button whose words lead back to the garage; when there is none, presses the back key.
  bool GoHome(float now) {
    if (SelfOpening::Free()) return true;
    next = now + betweenWays;
    std::string seen;
    std::vector<Pressable*> ways;
    for (Pressable* button : FindAll<Pressable>()) {
      if (!PlayEyes::OnScreen(button)) continue;
      const std::string words = WordsOn(*button);
      seen += "[" + button->object->name + ":" + words + "] ";
      for (const char* way : {"GARAGE", "ABANDON", "NEXT", "OKAY", "SKIP", "LATER", "Ok", "CRATES", "FREE"})
        if (words.find(way) != std::string::npos) ways.push_back(button);
    }
    if (now - leaves > longestWay) throw std::runtime_error("there is no way back to the garage: " + seen);
    if (ways.empty() || Any(2) == 0)
      Hold("Escape");
    else
      Tap(*PlayEyes::MiddleOf(&OneOf(ways)->GetRect()));
    return false;
  }

  int left;  // taps
  float next = 0, leaves = 0;
};

const PlayVerb restlessVerb("restless", PlayHands::Play<RestlessPlayer>);

}  // namespace
