#pragma once
#include <random>

#include "engine/platform/Input.h"
#include "engine/play/PlayScript.h"
#include "game/Game.h"

// The finger and the keys of a simulated player who acts at random.
class PlayHands {
 public:
  explicit PlayHands(unsigned seed) : chance(seed) {}

  int Any(int count) { return int(chance() % unsigned(count)); }
  template <class T>
  const T& OneOf(const std::vector<T>& all) {
    return all[size_t(Any(int(all.size())))];
  }
  void Tap(vec2 place) {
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

  // The verb of a `Player`, whose constructor takes a number of taps and a seed: `stubborn 500 [7]`.
  template <class Player>
  static bool Play(PlayStep& step) {
    static std::unique_ptr<Player> player;
    if (step.frame++ == 0) {
      const unsigned seed = step.words.size() > 2 ? unsigned(std::stoi(step.words[2])) : 1;
      player = std::make_unique<Player>(std::stoi(step.Need(1)), seed);
    }
    if (!player->Play(step.spent)) return false;
    player = nullptr;
    return true;
  }

 private:
  std::mt19937 chance;
  std::optional<vec2> finger;
  std::string key;
  float keyUntil = 0;
};
