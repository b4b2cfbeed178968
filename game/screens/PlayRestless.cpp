// For play scripts, in the driving game:
//   restless 300 [7]           taps on anything so many times, drives a little, presses the back key now and then, and
//                              goes back to the garage. The second number makes other taps. Fails when there is no way
//                              back.
#include <random>

#include "engine/interface/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayScript.h"
#include "game/gameplay/GameDoor.h"
#include "game/gameplay/GameplayManager.h"
#include "game/screens/SelfOpening.h"
#include "game/tutorial/menu/PlayEyes.h"

namespace {

class RestlessPlayer {
 public:
  RestlessPlayer(int taps, unsigned seed) : chance(seed), left(taps) {}

  // Gives true when he has had enough and stands in the garage.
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

  int Any(int count) { return int(chance() % unsigned(count)); }

  bool LetGo(float now) {
    if (finger) {
      Input::SetPointer(0, *std::exchange(finger, {}), false);
      return true;
    }
    if (key.empty()) return false;
    if (now >= keyUntil) Input::SetKey(std::exchange(key, {}), false);
    return true;
  }
  void Hold(const char* name, float now, float seconds) {
    key = name;
    keyUntil = now + seconds;
    Input::SetKey(key, true);
  }
  void Tap(vec2 place) {
    finger = place;
    Input::SetPointer(0, place, true);
  }

  static std::string WordsOn(const Pressable& button) {
    std::string words = button.label;
    button.object->Visit([&](SceneObject& part) {
      if (const Text* text = part.Get<Text>()) words += " " + text->Words();
      return true;
    });
    return words;
  }
  // Or turns its words into others, by which he could not find back.
  static bool EndsTheGame(const Pressable& button) {
    const std::string words = WordsOn(button);
    return std::ranges::any_of(std::array{"EXIT", "QUIT", "DELETE", "Deutsch", "हि"},
                               [&](const char* end) { return words.find(end) != std::string::npos; });
  }

  void Anything(float now) {
    if (Any(8) == 0) return Hold("Escape", now, 0);
    if (GameplayManager::IsIn(GameState::IN_PLAYING) && Any(3) > 0) {
      constexpr const char* keys[] = {"W", "W", "W", "A", "D", "S", "Space", "F", "C", "M"};
      return Hold(keys[Any(std::size(keys))], now, float(Any(20)) * 0.1f);
    }
    std::vector<Pressable*> buttons = FindAll<Pressable>();
    std::erase_if(buttons, [](const Pressable* button) {
      return !PlayEyes::OnScreen(button) || button->object->Get<GameDoor>() || EndsTheGame(*button);
    });
    if (buttons.empty() || Any(4) == 0) return Tap({Any(Window::Size().x), Any(Window::Size().y)});
    Tap(*PlayEyes::MiddleOf(&buttons[size_t(Any(int(buttons.size())))]->GetRect()));
  }

  // What he reads on the buttons leads him; else the back key.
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
      Hold("Escape", now, 0);
    else
      Tap(*PlayEyes::MiddleOf(&ways[size_t(Any(int(ways.size())))]->GetRect()));
    return false;
  }

  std::mt19937 chance;
  int left;  // taps
  float next = 0, leaves = 0, keyUntil = 0;
  std::optional<vec2> finger;
  std::string key;
};

const PlayVerb restlessVerb("restless", [](PlayStep& step) {
  static std::unique_ptr<RestlessPlayer> player;
  if (step.frame++ == 0)
    player = std::make_unique<RestlessPlayer>(std::stoi(step.Need(1)),
                                              step.words.size() > 2 ? unsigned(std::stoi(step.words[2])) : 1u);
  if (!player->Play(step.spent)) return false;
  player = nullptr;
  return true;
});

}  // namespace
