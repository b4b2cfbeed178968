#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Panels and charts for the player's statistics. Not used so far.

namespace StandardModules::QvStats {

// A value with its name above it. Without a name, the value is centred vertically.
class StatBox : public Component {
 public:
  Ref<Text> statName, richName, statValue, richValue;  // the `rich` ones are for text with markup; all are optional

  void Init(const std::string& name, const std::string& value);
  void OnCreate() override;
  MEMBERS(StatBox, Component, statName, richName, statValue, richValue)

 private:
  AlignY _initialAlignment = AlignY::Top;  // of the value, if it has a name above it
};

// A line chart. The values are evenly spaced from left to right, and the highest one reaches the top.
class LineChart : public Widget {
 public:
  Tint colour;
  float thickness = 4;
  std::vector<float> values;

  void Draw(const Brush& brush) override;
  MEMBERS(LineChart, Widget, colour, thickness, values)
};

// Shows an icon, a title, some values and a chart.
class StatPanel : public Component {
 public:
  Ref<Image> icon;
  Ref<Text> title;
  Ref<SceneObject> statBoxPrefab;  // with a StatBox
  Ref<LineChart> chart;
  Ref<SceneObject> chartContainer, statBoxContainer;

  struct Display {
    std::string name, value;
  };
  void Init(const std::string& iconName, const std::string& titleText, const std::vector<Display>& displays,
            std::vector<float> chartData = {});
  MEMBERS(StatPanel, Component, icon, title, statBoxPrefab, chart, chartContainer, statBoxContainer)

 private:
  std::vector<Ref<StatBox>> _statBoxes;
};

}  // namespace StandardModules::QvStats
