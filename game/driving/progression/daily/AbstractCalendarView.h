#pragma once
#include "engine/interface/Theme.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

class CellView;

// Draws the calendar of the daily challenges. Portrait and landscape screens can have separate layouts. Cells are
// counted from the top left. Pictures are icons of the theme; an empty name means none.
class AbstractCalendarView : public Component {
 public:
  virtual void ShowMainPanel(bool isCalendar) = 0;  // false = the panel about the selected day
  virtual void InitView() = 0;                      // call this before using any cell
  virtual void HideAllCells() = 0;

  virtual void CellObjSetActive(int index, bool isActive) = 0;
  virtual void CellViewHideComponents(int index) = 0;  // resets it to a grey cell without a day
  virtual void CellViewSetDate(int index, int date, const std::string& bgImage) = 0;
  virtual void CellViewSetActiveCell(int index, bool isActive) = 0;             // can be selected
  virtual void CellViewUpdateSprite(int index, const std::string& sprite) = 0;  // replaces the number
  virtual void CellViewMarkCompleted(int index) = 0;
  virtual void CellViewMarkIncompleted(int index) = 0;
  virtual void CellViewAnimateGoldMedal(int index) = 0;
  virtual void CellViewShowHalo(int index, bool visible) = 0;
  virtual bool CellViewIsActiveCell(int index) = 0;
  virtual int CellViewGetDate(int index) = 0;
  virtual std::vector<CellView*> GetCells() = 0;

  virtual void ShowMonthYear(const std::string& info) = 0;  // "March 2025"
  virtual void ShowArrows(bool isPrev, bool isNext) = 0;
  virtual void ShowRankingPanel(const std::string& name, bool isMonthRanking, const std::string& medalSpr,
                                const std::string& rankText, const std::string& progressText) = 0;
  virtual void InitTournamentManager(Action<> OnChalengeBack, Action<> OnChalengePlay, bool hasMedal) = 0;
  virtual void InitTournamentRecord() = 0;
  virtual void ShowDateSolved(bool solved) = 0;
  virtual void UpdateCellColors(Colour active, Colour inactive) = 0;
  virtual void SetPlayButtonActive(bool active) = 0;
  virtual void SetCheckButtonActive(bool active) = 0;
  virtual void UpdatePlayButtonText(const std::string& text) = 0;
  MEMBERS(AbstractCalendarView, Component)
};

// Several layouts that show the same content. Getters return the values of the first one. Implemented in
// CalendarLayoutView.cpp.
class ViewCollection : public AbstractCalendarView {
 public:
  std::vector<Ref<AbstractCalendarView>> collection;

  void ShowMainPanel(bool isCalendar) override { Each(&View::ShowMainPanel, isCalendar); }
  void InitView() override { Each(&View::InitView); }
  void HideAllCells() override { Each(&View::HideAllCells); }
  void CellObjSetActive(int index, bool on) override { Each(&View::CellObjSetActive, index, on); }
  void CellViewHideComponents(int index) override { Each(&View::CellViewHideComponents, index); }
  void CellViewSetDate(int index, int date, const std::string& image) override {
    Each(&View::CellViewSetDate, index, date, image);
  }
  void CellViewSetActiveCell(int index, bool on) override { Each(&View::CellViewSetActiveCell, index, on); }
  void CellViewUpdateSprite(int index, const std::string& sprite) override {
    Each(&View::CellViewUpdateSprite, index, sprite);
  }
  void CellViewMarkCompleted(int index) override { Each(&View::CellViewMarkCompleted, index); }
  void CellViewMarkIncompleted(int index) override { Each(&View::CellViewMarkIncompleted, index); }
  void CellViewAnimateGoldMedal(int index) override { Each(&View::CellViewAnimateGoldMedal, index); }
  void CellViewShowHalo(int index, bool visible) override { Each(&View::CellViewShowHalo, index, visible); }
  bool CellViewIsActiveCell(int index) override {
    return First("CellViewIsActiveCell error").CellViewIsActiveCell(index);
  }
  int CellViewGetDate(int index) override { return First("CellViewGetDate error").CellViewGetDate(index); }
  std::vector<CellView*> GetCells() override;
  void ShowMonthYear(const std::string& info) override { Each(&View::ShowMonthYear, info); }
  void ShowArrows(bool previous, bool next) override { Each(&View::ShowArrows, previous, next); }
  void ShowRankingPanel(const std::string& name, bool isMonthRanking, const std::string& medal, const std::string& rank,
                        const std::string& progress) override {
    Each(&View::ShowRankingPanel, name, isMonthRanking, medal, rank, progress);
  }
  void InitTournamentManager(Action<> back, Action<> play, bool hasMedal) override {
    Each(&View::InitTournamentManager, back, play, hasMedal);
  }
  void InitTournamentRecord() override { Each(&View::InitTournamentRecord); }
  void ShowDateSolved(bool solved) override { Each(&View::ShowDateSolved, solved); }
  void UpdateCellColors(Colour active, Colour inactive) override { Each(&View::UpdateCellColors, active, inactive); }
  void SetPlayButtonActive(bool active) override { Each(&View::SetPlayButtonActive, active); }
  void SetCheckButtonActive(bool active) override { Each(&View::SetCheckButtonActive, active); }
  void UpdatePlayButtonText(const std::string& text) override { Each(&View::UpdatePlayButtonText, text); }
  MEMBERS(ViewCollection, AbstractCalendarView, collection)

 private:
  using View = AbstractCalendarView;
  template <class... P, class... A>
  void Each(void (View::*operation)(P...), const A&... arguments) {
    for (const Ref<View>& view : collection) ((*view).*operation)(arguments...);
  }
  View& First(const char* errorText);  // throws this text if there is no layout
};

}  // namespace Standardmodules::QvDailyChallenge
