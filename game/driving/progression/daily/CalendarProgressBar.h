#pragma once
#include "engine/base/DateTime.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

// A mark on the progress bar.
class CalendarProgressMilestone : public Component {
 public:
  Ref<Text> numDisplay;
  Ref<Image> milestoneIcon;
  void Display(int days, const std::string& icon);
  MEMBERS(CalendarProgressMilestone, Component, numDisplay, milestoneIcon)
};

// Shows on how many days of the month a challenge was won, with marks along the bar. Can be outside the calendar.
class CalendarProgressBar : public Component {
 public:
  struct ProgressMilestone {
    int numDays = -1;
    bool isLastDay = false;  // use the last day of the month instead of `numDays`
    std::string markerIcon;  // icon of the theme
  };
  Ref<Rect> ProgressBarBG;
  Ref<Image> barFillImage;
  Ref<Text> ProgressText;
  Ref<CalendarProgressMilestone> milestonePrefab;
  Ref<SceneObject> milestoneContainer;
  std::vector<ProgressMilestone> milestones;
  std::vector<Ref<Rect>> milestoneTransforms;  // fixed positions; marks without one are placed by `numDays`
  bool usePrefabMilestones = false;            // content has already placed them

  void Configure(int month, int year);

  void OnEnable() override;
  void OnResize() override { Draw(); }
  MEMBERS(CalendarProgressBar, Component, ProgressBarBG, barFillImage, ProgressText, milestonePrefab,
          milestoneContainer, milestones, milestoneTransforms, usePrefabMilestones)

 private:
  void Draw();
  void PlaceMilestones();
  int highestDay = 0, completedDays = 0;  // `highestDay` ends the bar
  std::vector<Ref<CalendarProgressMilestone>> activeMilestoneObjs;
};
FIELDS(CalendarProgressBar::ProgressMilestone, numDays, isLastDay, markerIcon)

// Shows the time until the next challenge. It counts down to midnight UTC, although CalendarScreen opens the next day
// at local midnight. Choose one of the two before players can see both.
class CalendarResetTimer : public Component {
 public:
  Ref<Text> label;
  std::string timeFormat = "hh\\:mm\\:ss";

  void OnEnable() override { BeginDay(); }
  void OnUpdate() override;
  MEMBERS(CalendarResetTimer, Component, label, timeFormat)

 private:
  void BeginDay();
  DateTime nextResetTime;
};

}  // namespace Standardmodules::QvDailyChallenge
