#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Theme.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"

// What is shown and what is right, wherever the two differ. A fault has to last, since screens slide in and their parts
// change one after another.
class Differences {
 public:
  explicit Differences(float patience) : patience(patience) {}
  void Compare(const std::string& what, const std::string& shown, const std::string& right) {
    if (shown != right) found[what] = fmt::format("{}: the player reads \"{}\" for \"{}\"", what, shown, right);
  }
  void Compare(const std::string& what, bool shown, bool right) {
    Compare(what, std::string(shown ? "yes" : "no"), std::string(right ? "yes" : "no"));
  }
  void Judge(float passed) {
    std::erase_if(lasting, [this](const auto& entry) { return !found.contains(entry.first); });
    for (const auto& [what, words] : std::exchange(found, {}))
      if ((lasting[what] += passed) > patience) throw std::runtime_error(words);
  }

 private:
  const float patience;  // seconds
  std::map<std::string, std::string> found;
  std::map<std::string, float> lasting;  // seconds
};

inline bool IsShown(const Ref<SceneObject>& part) { return part && part->Active(); }

// Of a row of stars or pips
inline int Lit(const std::vector<Ref<Image>>& marks) {
  return int(std::ranges::count_if(
      marks, [](const Ref<Image>& mark) { return mark && Colour(mark->colour) != Theme::ColourNamed("track"); }));
}

inline std::string LastWord(const std::string& words) { return words.substr(words.rfind(' ') + 1); }

// True every tenth of a second, when `passed` tells the time since the last look. The first steps show and hide things
// of their own.
inline bool IsTimeToLook(float seconds, float& passed) {
  constexpr float often = 0.1f;
  passed += std::min(seconds, Time::longestFrame);
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const bool plays = player && player->userData && CanvasManager::Available() && GameplayManager::Available();
  if (!plays || !GameplayManager::IsTutorialShown()) passed = 0;
  return passed >= often;
}
