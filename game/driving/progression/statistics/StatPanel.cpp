#include "game/driving/progression/statistics/StatPanel.h"

REGISTER(StandardModules::QvStats::StatBox)
REGISTER(StandardModules::QvStats::LineChart)
REGISTER(StandardModules::QvStats::StatPanel)

namespace StandardModules::QvStats {

void StatBox::OnCreate() {
  for (const Ref<Text>& label : {statValue, richValue})
    if (label) _initialAlignment = label->alignY;
}

void StatBox::Init(const std::string& name, const std::string& value) {
  object->SetActive(true);  // first, since a new box saves its alignment in OnCreate()
  for (const Ref<Text>& label : {statName, richName}) {
    if (!label) continue;
    label->object->SetActive(!name.empty());
    label->SetWords(name);
  }
  const bool nameIsHidden = name.empty() && (statName || richName);
  for (const Ref<Text>& label : {statValue, richValue}) {
    if (!label) continue;
    label->alignY = nameIsHidden ? AlignY::Middle : _initialAlignment;
    label->SetWords(value);
  }
}

void LineChart::Draw(const Brush& brush) {
  if (values.size() < 2) return;
  const vec2 low = GetRect().Low(), size = GetRect().Extent();
  const auto [lowest, highest] = std::minmax_element(values.begin(), values.end());
  const float bottom = std::min(0.f, *lowest), range = std::max(*highest - bottom, 1e-3f);
  const auto pointAt = [&](size_t i) {
    return low + size * vec2(float(i) / float(values.size() - 1), (values[i] - bottom) / range);
  };
  for (size_t i = 1; i < values.size(); ++i) {
    const vec2 start = pointAt(i - 1), segment = pointAt(i) - start;
    Brush segmentBrush = brush;  // its x axis follows the segment
    segmentBrush.toPixels =
        glm::rotate(glm::translate(brush.toPixels, vec3(start, 0)), std::atan2(segment.y, segment.x), vec3(0, 0, 1));
    const float halfThickness = thickness / 2;
    segmentBrush.Box({-halfThickness, -halfThickness}, {glm::length(segment) + halfThickness, halfThickness},
                     halfThickness, colour);
  }
}

void StatPanel::Init(const std::string& iconName, const std::string& titleText, const std::vector<Display>& displays,
                     std::vector<float> chartData) {
  if (icon && !iconName.empty()) icon->icon = iconName;
  if (title && !titleText.empty()) title->SetWords(titleText);
  ShowParts(_statBoxes, false);  // StatBox::Init() shows those that are needed
  for (size_t i = 0; i < displays.size(); ++i) {
    if (i == _statBoxes.size())
      _statBoxes.push_back(CopyObject(statBoxPrefab.Get(), statBoxContainer.Get())->Get<StatBox>());
    _statBoxes[i]->Init(displays[i].name, displays[i].value);
  }
  if (chartContainer) chartContainer->SetActive(!chartData.empty());
  if (chart) chart->values = std::move(chartData);
}

}  // namespace StandardModules::QvStats
