#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/progression/daily/AbstractCalendarView.h"

namespace Standardmodules::QvDailyChallenge {

class TournamentManager;

// One day on the calendar: its number, or the medal that was won on it.
class CellView : public Component {
 public:
  Ref<Text> dateText;
  Ref<Image> bkg;  // a picture in place of the number, or behind it
  Ref<SceneObject> haloObj, completedObj;
  Ref<Button> button;
  Tint colorDayShow{Colour{1, 1, 1, 1}}, colorDayHide{Colour{0, 0, 0, 1}};  // for selectable days, and for others

  int DateNumb() const { return dateNumb; }  // −1 = none
  bool IsActiveCell() const { return isActiveCell; }

  void HideComponents();  // resets it to a grey cell without a day
  void SetDate(int date, const std::string& bgImage);
  void ClearDate();
  void SetActiveCell(bool active);
  void MarkCompleted() { ShowCompleted(true); }
  void MarkIncomplete() { ShowCompleted(false); }
  void UpdateSprite(const std::string& sprite);
  void ShowHalo(bool visible) { haloObj->SetActive(visible); }
  void UpdateColors(Colour active, Colour inactive);
  void Choose();  // called by its button

  void OnCreate() override { HideComponents(); }
  MEMBERS(CellView, Component, dateText, bkg, haloObj, completedObj, button, colorDayShow, colorDayHide, Choose)

 private:
  void ShowPicture(const std::string& icon);
  void ShowCompleted(bool completed);
  int dateNumb = -1;
  bool isActiveCell = false;
};

// Shows the whole calendar in one window.
class CalendarLayoutView : public AbstractCalendarView {
 public:
  std::vector<Ref<SceneObject>> cellObj;  // the first is copied until there are `cells`
  int cells = 42;                         // at least `numViewCells` of the CalendarScreen
  Ref<SceneObject> calendarObj, tournamentObj, solvedIcon, unsolvedIcon;
  Ref<Button> playButton, checkButton;
  Ref<Text> monthYear, rankProgressText;
  Ref<Group> arrowPrev, arrowNext;
  std::vector<Ref<Text>> rankLastPoint;  // limits how many of the fills are used
  std::vector<Ref<Image>> rankFills;
  Ref<TournamentManager> tournamentManager;

  void ShowMainPanel(bool isCalendar) override;
  void InitView() override;
  void HideAllCells() override;
  void CellObjSetActive(int index, bool isActive) override;
  void CellViewHideComponents(int index) override { cellView[index]->HideComponents(); }
  void CellViewSetDate(int index, int date, const std::string& bg) override { cellView[index]->SetDate(date, bg); }
  void CellViewSetActiveCell(int index, bool isActive) override { cellView[index]->SetActiveCell(isActive); }
  void CellViewUpdateSprite(int index, const std::string& icon) override { cellView[index]->UpdateSprite(icon); }
  void CellViewMarkCompleted(int index) override { cellView[index]->MarkCompleted(); }
  void CellViewMarkIncompleted(int index) override { cellView[index]->MarkIncomplete(); }
  void CellViewAnimateGoldMedal(int) override {}  // this layout has no animated medals
  void CellViewShowHalo(int index, bool visible) override { cellView[index]->ShowHalo(visible); }
  bool CellViewIsActiveCell(int index) override { return cellView[index]->IsActiveCell(); }
  int CellViewGetDate(int index) override { return cellView[index]->DateNumb(); }
  std::vector<CellView*> GetCells() override;
  void ShowMonthYear(const std::string& info) override;
  void ShowArrows(bool isPrev, bool isNext) override;
  void ShowRankingPanel(const std::string& name, bool isMonthRanking, const std::string& medalSpr,
                        const std::string& rankText, const std::string& progressText) override;
  void InitTournamentManager(Action<> back, Action<> play, bool hasMedal) override;
  void InitTournamentRecord() override {}  // no game has tournament records
  void ShowDateSolved(bool solved) override;
  void UpdateCellColors(Colour active, Colour inactive) override;
  void SetPlayButtonActive(bool active) override { playButton->object->SetActive(active); }
  void SetCheckButtonActive(bool active) override { checkButton->object->SetActive(active); }
  void UpdatePlayButtonText(const std::string& text) override { playButton->label = text; }
  MEMBERS(CalendarLayoutView, AbstractCalendarView, cellObj, cells, calendarObj, tournamentObj, solvedIcon,
          unsolvedIcon, playButton, checkButton, monthYear, rankProgressText, arrowPrev, arrowNext, rankLastPoint,
          rankFills, tournamentManager)

 private:
  std::vector<Ref<CellView>> cellView;
};

}  // namespace Standardmodules::QvDailyChallenge
