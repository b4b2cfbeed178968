#pragma once
#include "engine/base/DateTime.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

// A mark on the bar.
class CalendarProgressMilestone : public Component {
 public:
  Ref<Text> numDisplay;
  Ref<Image> milestoneIcon;
  void Display(int days, const std::string& icon);
  MEMBERS(CalendarProgressMilestone, Component, numDisplay, milestoneIcon)
};

// On how many days of the shown month a challenge was won, with marks along the way. It may lie outside the calendar.
class CalendarProgressBar : public Component {
 public:
  struct ProgressMilestone {
    int numDays = -1;
    bool isLastDay = false;  // of the month, instead of a number
    std::string markerIcon;  // of the theme
  };
  Ref<Rect> ProgressBarBG;
  Ref<Image> barFillImage;
  Ref<Text> ProgressText;
  Ref<CalendarProgressMilestone> milestonePrefab;
  Ref<SceneObject> milestoneContainer;
  std::vector<ProgressMilestone> milestones;
  std::vector<Ref<Rect>> milestoneTransforms;  // where each stands; else by its number along the bar
  bool usePrefabMilestones = false;            // content has placed them

  void Configure(int month, int year);

  void OnEnable() override;
  void OnResize() override { Draw(); }
  MEMBERS(CalendarProgressBar, Component, ProgressBarBG, barFillImage, ProgressText, milestonePrefab,
          milestoneContainer, milestones, milestoneTransforms, usePrefabMilestones)

 private:
  void Draw();
  void PlaceMilestones();
  int highestDay = 0, completedDays = 0;
  std::vector<Ref<CalendarProgressMilestone>> activeMilestoneObjs;
};
FIELDS(CalendarProgressBar::ProgressMilestone, numDays, isLastDay, markerIcon)

// How long it takes until midnight UTC. But CalendarScreen opens the next day at the player's own midnight: decide
// which it shall be before a screen shows both to players.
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
