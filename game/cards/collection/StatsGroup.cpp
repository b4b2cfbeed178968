#include "game/cards/collection/StatsWindow.h"
#include "game/shared/core/text/Say.h"

REGISTER(StatsGroup)

namespace {

constexpr Colour gainColour = Colour::Hex(0xFFDC07), lossColour = Colour::Hex(0xE81106);

std::string ShortNumber(float value) { return NumberText(value, "0.##"); }

void FillTo(const Ref<Slider>& bar, float target, float speed) {
  if (bar && bar->Value() < target) bar->SetValue(std::min(bar->Value() + speed * Time::delta, target));
}

}  // namespace

void StatsGroup::Initialize(const std::vector<float>& values, int level, float fullBarValue, bool upgradeable) {
  statRange = values;
  currentLevel = level;
  range = fullBarValue;
  canUpgrade = upgradeable;
  SetStat(/*useRedForDecreasingStat*/ true);
}

void StatsGroup::SetStat(bool useRedForDecreasingStat) {
  const auto fraction = [this](size_t level) { return range > 0 ? statRange[level] / range : 0; };
  const auto startBar = [this](const Ref<Slider>& bar, float target) {
    if (bar) bar->SetValue(animateFill ? std::min(bar->Value(), target) : target);
  };
  Current_targetProgress = Next_targetProgress = Potential_targetProgress = 0;
  ShowPart(overallUpgradeText, false);
  if (!statRange.empty()) Potential_targetProgress = fraction(statRange.size() - 1);
  if (currentLevel >= 0 && size_t(currentLevel) < statRange.size()) {
    const size_t level = size_t(currentLevel);
    Current_targetProgress = fraction(level);
    SetText(overallText, ShortNumber(statRange[level]));
    if (canUpgrade && level + 1 < statRange.size()) {
      Next_targetProgress = fraction(level + 1);
      const float gain = statRange[level + 1] - statRange[level];
      const Colour colour = useRedForDecreasingStat && gain < 0 ? lossColour : gainColour;
      ShowPart(overallUpgradeText, std::abs(gain) > 1e-5f);
      SetText(overallUpgradeText,
              SayTagged("txtNextLevelGain", "next level {0}", (gain > 0 ? "+" : "") + ShortNumber(gain)));
      if (overallUpgradeText) overallUpgradeText->colour = colour;
      if (nextProgressGraphic) nextProgressGraphic->fill = colour;
    }
  }
  startBar(progressGraphic, Current_targetProgress);
  startBar(nextProgressGraphic, Next_targetProgress);
  startBar(potentialGraphic, Potential_targetProgress);
}

void StatsGroup::FillAtOnce() {
  if (progressGraphic) progressGraphic->SetValue(Current_targetProgress);
  if (nextProgressGraphic) nextProgressGraphic->SetValue(Next_targetProgress);
  if (potentialGraphic) potentialGraphic->SetValue(Potential_targetProgress);
}

void StatsGroup::OnUpdate() {
  if (!animateFill) return;
  FillTo(progressGraphic, Current_targetProgress, fillSpeedCurrent);
  FillTo(nextProgressGraphic, Next_targetProgress, fillSpeedNext);
  FillTo(potentialGraphic, Potential_targetProgress, fillSpeedPotential);
}
