#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/progression/daily/AbstractCalendarView.h"
#include "game/driving/progression/daily/CalendarIOManager.h"
#include "game/shared/ui/QvDialogMono.h"

namespace Standardmodules::QvDailyChallenge {

// Shows one month of daily challenges, and buttons to play or view the selected day.
class CalendarScreen : public QvDialogMono {
 public:
  // Set by content
  Ref<AbstractCalendarView> view;                         // draws the month; for two layouts, a ViewCollection of both
  Ref<AbstractCalendarView> portraitView, landscapeView;  // the one that fits the screen is shown; optional
  Ref<SceneObject> playButton, checkButton;               // replace those of the view
  int numViewCells = 42;                                  // six weeks; not more than `cells` of the view
  std::string solvedSprite, dateBGImage;                  // icons of the theme
  bool useSolvedSprite = true;                        // solved days show `solvedSprite`, otherwise the cell's own mark
  bool allowCheckButton = true;                       // solved days can only be viewed
  bool showPrevMonth = false, showNextMonth = false;  // fill the rows with days of neighbouring months
  bool destroyOnClose = true;                         // together with its parent

  static inline Event<int, int> onDateChanged;                                        // month, year
  static void InvokeDateChanged(int year, int month) { onDateChanged(month, year); }  // note the reversed order

  // Called by its buttons
  void OnCellCick(int clickCellIndex);
  void OnPrevMonthClick() { ShowMonth(-1); }
  void OnNextMonthClick() { ShowMonth(1); }
  void OnPlay();
  void OnChalengePlay() { OnPlay(); }
  void OnCheck();
  void Close();
  void CloseDelayed(float time);
  void OnAndroidBackButtonPressed() override { Close(); }
  void OnChalengeBack();
  void OnRanking(bool isMonth) { isMonthRankingPanel = isMonth; }
  void OnInputField(const std::string& line) { editName = line; }
  void OnSave();  // saves the player's name: letters and digits only

  // For the game that plays the challenges
  void RefreshCellVisualsOnly() { SetCalendar(); }  // call after a medal was won
  void UpdateCellColors(Colour active, Colour inactive) { view->UpdateCellColors(active, inactive); }
  void UpdatePlayButtonText(const std::string& text) { view->UpdatePlayButtonText(text); }
  void SetDateBGImage(const std::string& icon) { dateBGImage = icon; }
  void HideAllCells() { view->HideAllCells(); }
  void InitView() { view->InitView(); }
  bool HideHaloOnCompletedDay() const { return hideHaloOnCompletedDay; }
  void SetHideHaloOnCompletedDay(bool hide);

  // For a popup with rankings
  std::vector<CalendarMonthData> tournamentData;  // all months so far
  bool isMonthRankingPanel = false;               // it ranks the shown month, otherwise all months

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(CalendarScreen, QvDialogMono, view, portraitView, landscapeView, playButton, checkButton, numViewCells,
          solvedSprite, dateBGImage, useSolvedSprite, allowCheckButton, showPrevMonth, showNextMonth, destroyOnClose,
          HideHaloOnCompletedDay, OnCellCick, OnPrevMonthClick, OnNextMonthClick, OnPlay, OnChalengePlay, OnCheck,
          Close, CloseDelayed, OnChalengeBack, OnRanking, OnInputField, OnSave)

 private:
  void ShowMonth(int steps);
  void UpdateOrientation();
  void RefreshCalendar();
  void ShowCalendar();  // shows the days
  void ShowCell(int cell, int day, bool active);
  void ShowNeighbours(DateTime month, int firstDay, int firstCell, int endCell);
  void SetCalendar();  // shows their medals, and selects a day
  void ShowArrowsPrevNextMonth();
  void ShowHalo();
  void ShowButtons(bool solved);
  void End();

  int currentMonth = 0, currentYear = 0;  // the month that is shown; 0 before OnStart()
  int cellBaseShift = 0;                  // cell of the first day
  int cellClickIndex = -1;                // selected cell; −1 = none
  bool isCalendarPanel = false, hideHaloOnCompletedDay = false;
  std::string editName;
};

}  // namespace Standardmodules::QvDailyChallenge
