#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// The plate with the level of a card. The experiment "playerStyle" chooses among the entries of each list.
class LevelBarStyle : public Component {
 public:
  int playerStyle = 0;
  bool displayLevel = true, displayFill = false;
  std::vector<Ref<Image>> progressGraphic;
  std::vector<Ref<Text>> levelText, progressText;
  std::vector<Ref<SceneObject>> levelProgressBarBar, levelPlate, FillBarArr;

  Ref<Image> ProgressGraphic() const { return OfStyle(progressGraphic); }
  Ref<Text> LevelText() const { return OfStyle(levelText); }
  Ref<Text> ProgressText() const { return OfStyle(progressText); }
  Ref<SceneObject> LevelProgressBarBar() const { return OfStyle(levelProgressBarBar); }
  Ref<SceneObject> LevelPlate() const { return OfStyle(levelPlate); }

  void SetLevel(int level);
  void GetPlayerStyle();
  void OnCreate() override { GetPlayerStyle(); }
  MEMBERS(LevelBarStyle, Component, displayLevel, displayFill, progressGraphic, levelText, progressText,
          levelProgressBarBar, levelPlate, FillBarArr)

  // The first part where a style has none of its own.
  template <class T>
  static Ref<T> OfStyle(const std::vector<Ref<T>>& parts, int style) {
    if (parts.empty()) return nullptr;
    return parts[style >= 0 && size_t(style) < parts.size() ? size_t(style) : 0];
  }

 private:
  template <class T>
  Ref<T> OfStyle(const std::vector<Ref<T>>& parts) const {
    return OfStyle(parts, playerStyle);
  }
};
