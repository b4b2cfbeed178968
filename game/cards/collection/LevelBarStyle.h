#pragma once
#include "engine/interface/Slider.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows the level of a card. The experiment "playerStyle" selects one entry of each list.
class LevelBarStyle : public Component {
 public:
  int playerStyle = 0;
  bool displayLevel = true, displayFill = false;
  std::vector<Ref<Slider>> progressGraphic;
  std::vector<Ref<Text>> levelText, progressText;
  std::vector<Ref<SceneObject>> levelProgressBarBar, levelPlate, FillBarArr;

  Ref<Slider> ProgressGraphic() const { return OfStyle(progressGraphic, playerStyle); }
  Ref<Text> LevelText() const { return OfStyle(levelText, playerStyle); }
  Ref<Text> ProgressText() const { return OfStyle(progressText, playerStyle); }
  Ref<SceneObject> LevelProgressBarBar() const { return OfStyle(levelProgressBarBar, playerStyle); }
  Ref<SceneObject> LevelPlate() const { return OfStyle(levelPlate, playerStyle); }
  template <class T>
  static Ref<T> OfStyle(const std::vector<Ref<T>>& parts, int style) {  // the first one if this style has none
    if (parts.empty()) return nullptr;
    return parts[style >= 0 && size_t(style) < parts.size() ? size_t(style) : 0];
  }

  void SetLevel(int level);
  void GetPlayerStyle();  // reads `playerStyle`, and shows its parts
  void OnCreate() override { GetPlayerStyle(); }
  MEMBERS(LevelBarStyle, Component, displayLevel, displayFill, progressGraphic, levelText, progressText,
          levelProgressBarBar, levelPlate, FillBarArr)
};
