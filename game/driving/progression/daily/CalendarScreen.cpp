#include "game/driving/progression/daily/CalendarScreen.h"

#include "engine/platform/Screen.h"
#include "game/driving/progression/daily/DailyChallengeController.h"
#include "game/driving/progression/daily/GameSettings.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(Standardmodules::QvDailyChallenge::CalendarScreen)

namespace Standardmodules::QvDailyChallenge {
namespace {

DateTime Today() { return GameClock::UtcNow().ToLocal().Date(); }
DateTime MonthOf(DateTime day) { return DateTime(day.Year(), day.Month(), 1); }
DateTime FirstChallenge() {
  const GameSettings& settings = GameSettings::Instance();
  return DateTime(settings.startYear, settings.startMonth, settings.startDay);
}

// True for today, earlier days since the first challenge, and all days of past months.
bool CanBePlayed(DateTime day, DateTime today) {
  return day == today || (day >= FirstChallenge() && day < today) || day < MonthOf(GameClock::UtcNow());
}

}  // namespace

void CalendarScreen::OnCreate() {
  if (!DeviceInfo::IsDevicePhone()) Screen::changed.Add(this, &CalendarScreen::UpdateOrientation);
}

void CalendarScreen::OnStart() {
  isCalendarPanel = true;
  view->ShowMainPanel(true);
  view->InitView();
  currentMonth = Today().Month();
  currentYear = Today().Year();
  RefreshCalendar();
  UpdateOrientation();
}

void CalendarScreen::UpdateOrientation() {
  const bool portrait = Screen::IsPortrait();
  const auto& fitting = portrait ? portraitView : landscapeView;
  const auto& other = portrait ? landscapeView : portraitView;
  if (!fitting) return;
  const bool otherIsShown = other && other->object->ActiveSelf();
  if (fitting->object->ActiveSelf() && !otherIsShown) return;
  if (other) other->object->SetActive(false);
  fitting->object->SetActive(true);
  view->InitView();
  RefreshCalendar();
}

void CalendarScreen::ShowMonth(int steps) {
  const DateTime month = DateTime(currentYear, currentMonth, 1).AddMonths(steps);
  currentMonth = month.Month();
  currentYear = month.Year();
  RefreshCalendar();
}

void CalendarScreen::RefreshCalendar() {
  if (!currentMonth) return;
  // From now on the month is part of the history, even without a medal.
  if (!CalendarIOManager::HasMonthRanking(currentMonth, currentYear))
    CalendarIOManager::SaveMonthRanking(currentMonth, currentYear, {});
  tournamentData = CalendarIOManager::InitTournament();

  view->HideAllCells();
  view->ShowMonthYear(fmt::format("{} {}", CalendarIOManager::monthName[currentMonth - 1], currentYear));
  ShowCalendar();
  SetCalendar();
  ShowArrowsPrevNextMonth();
  onDateChanged(currentMonth, currentYear);
  isMonthRankingPanel = true;
}

void CalendarScreen::ShowCalendar() {
  const DateTime month(currentYear, currentMonth, 1);
  const int days = CalendarIOManager::DaysIn(currentMonth, currentYear);
  cellBaseShift = month.DayOfWeek();
  cellClickIndex = -1;
  if (showPrevMonth) {
    const DateTime previous = month.AddMonths(-1);
    const int last = CalendarIOManager::DaysIn(previous.Month(), previous.Year());
    ShowNeighbours(previous, last - cellBaseShift + 1, 0, cellBaseShift);
  }
  for (int day = 1; day <= days; ++day)
    ShowCell(cellBaseShift + day - 1, day, CanBePlayed(month.AddDays(day - 1), Today()));
  if (showNextMonth) ShowNeighbours(month.AddMonths(1), 1, cellBaseShift + days, numViewCells);
}

void CalendarScreen::ShowCell(int cell, int day, bool active) {
  view->CellObjSetActive(cell, true);
  view->CellViewHideComponents(cell);
  view->CellViewSetDate(cell, day, dateBGImage);
  view->CellViewSetActiveCell(cell, active);
}

void CalendarScreen::ShowNeighbours(DateTime month, int firstDay, int firstCell, int endCell) {
  for (int cell = firstCell, day = firstDay; cell < endCell; ++cell, ++day) {
    ShowCell(cell, day, false);
    view->CellViewShowHalo(cell, false);
    if (CalendarIOManager::GetDayMedal(day, month.Month(), month.Year()))
      view->CellViewMarkCompleted(cell);
    else
      view->CellViewMarkIncompleted(cell);
  }
}

void CalendarScreen::SetCalendar() {
  GameSettings& settings = GameSettings::Instance();
  const CalendarIOManager::Ranking medals = CalendarIOManager::LoadMonthRanking(currentMonth, currentYear);
  for (int cell = 0; cell < numViewCells; ++cell) view->CellViewShowHalo(cell, false);

  int lastOpen = -1, lastSolved = -1;  // cells
  for (int day = 1; day <= CalendarIOManager::DaysIn(currentMonth, currentYear); ++day) {
    const int cell = cellBaseShift + day - 1, medal = medals[day - 1];
    if (view->CellViewIsActiveCell(cell)) {
      if (!medal) {
        lastOpen = cell;
        view->CellViewMarkIncompleted(cell);
      } else {
        lastSolved = cell;
        if (useSolvedSprite)
          view->CellViewUpdateSprite(cell, solvedSprite);
        else
          view->CellViewMarkCompleted(cell);
      }
    }
    const std::tuple chosen(settings.GetGameYear(), settings.GetGameMonth(), settings.GetGameDay());
    if (chosen == std::tuple(currentYear, currentMonth, day)) {
      if (medal == 1) view->CellViewAnimateGoldMedal(cell);
      settings.SetGameDate(0, 0, 0);  // the animation is only played once
    }
  }
  const int selected = lastOpen >= 0 ? lastOpen : lastSolved;
  if (selected >= 0) OnCellCick(selected);
}

void CalendarScreen::ShowArrowsPrevNextMonth() {
  const DateTime month(currentYear, currentMonth, 1);
  view->ShowArrows(month > MonthOf(FirstChallenge()), month < MonthOf(Today()));
}

void CalendarScreen::OnCellCick(int clickCellIndex) {
  if (!view->CellViewIsActiveCell(clickCellIndex)) return;
  if (cellClickIndex >= 0) view->CellViewShowHalo(cellClickIndex, false);
  cellClickIndex = clickCellIndex;
  ShowHalo();

  const int day = view->CellViewGetDate(clickCellIndex);
  const bool solved = CalendarIOManager::GetDayMedal(day, currentMonth, currentYear) == 1;
  view->ShowDateSolved(solved);
  ShowButtons(solved && allowCheckButton);
  DailyChallengeController::Instance()->OnNewDateSelected(currentYear, currentMonth, day);
}

void CalendarScreen::ShowHalo() {
  if (cellClickIndex < 0) return;
  const int day = view->CellViewGetDate(cellClickIndex);
  const bool completed = day >= 1 && CalendarIOManager::GetDayMedal(day, currentMonth, currentYear);
  view->CellViewShowHalo(cellClickIndex, !hideHaloOnCompletedDay || !completed);
}
void CalendarScreen::SetHideHaloOnCompletedDay(bool hide) {
  hideHaloOnCompletedDay = hide;
  if (currentMonth) ShowHalo();
}

void CalendarScreen::ShowButtons(bool solved) {
  const bool visible = view->Active();
  if (playButton)
    playButton->SetActive(visible && !solved);
  else
    view->SetPlayButtonActive(visible && !solved);
  if (checkButton)
    checkButton->SetActive(visible && solved);
  else
    view->SetCheckButtonActive(visible && solved);
}

void CalendarScreen::OnPlay() {
  DailyChallengeController::Instance()->OnPlayClicked();
  End();
}
void CalendarScreen::OnCheck() {
  DailyChallengeController::Instance()->OnCheckClicked();
  End();
}
void CalendarScreen::Close() {
  DailyChallengeController::Instance()->OnCloseClicked();
  End();
}
void CalendarScreen::CloseDelayed(float time) {
  DailyChallengeController::Instance()->OnCloseClicked();
  Destroy(object->Parent(), time);
}
void CalendarScreen::End() {
  if (destroyOnClose) Destroy(object->Parent());
}

void CalendarScreen::OnChalengeBack() {
  isCalendarPanel = true;
  view->ShowMainPanel(true);
}

void CalendarScreen::OnSave() {
  if (!std::ranges::all_of(editName, [](unsigned char letter) { return letter < 128 && std::isalnum(letter); })) return;
  QvPrefs::SetString("Name", editName);
  if (!isCalendarPanel) view->InitTournamentRecord();
}

}  // namespace Standardmodules::QvDailyChallenge
