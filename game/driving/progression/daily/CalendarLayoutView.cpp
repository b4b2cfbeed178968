#include "game/driving/progression/daily/CalendarLayoutView.h"

#include "engine/base/Format.h"
#include "game/driving/progression/daily/CalendarScreen.h"
#include "game/driving/progression/daily/TournamentManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(Standardmodules::QvDailyChallenge::AbstractCalendarView)
REGISTER(Standardmodules::QvDailyChallenge::ViewCollection)
REGISTER(Standardmodules::QvDailyChallenge::CellView)
REGISTER(Standardmodules::QvDailyChallenge::CalendarLayoutView)

namespace Standardmodules::QvDailyChallenge {
namespace {

// Shows or hides a group. While it is hidden, it keeps its space in the layout.
void ShowInPlace(Group& group, bool shown) {
  group.alpha = shown ? 1 : 0;
  group.interactable = group.blocksPointer = shown;
}

}  // namespace

AbstractCalendarView& ViewCollection::First(const char* errorText) {
  if (collection.empty()) throw std::runtime_error(errorText);
  return *collection.front();
}
std::vector<CellView*> ViewCollection::GetCells() {
  return collection.empty() ? std::vector<CellView*>() : collection.front()->GetCells();
}

void CellView::HideComponents() {
  constexpr Colour grey{0.5f, 0.5f, 0.5f, 1};
  dateText->object->SetActive(true);
  dateText->colour = grey;
  isActiveCell = false;
  dateNumb = -1;
  ShowPart(completedObj, false);
}

void CellView::SetDate(int date, const std::string& bgImage) {
  dateNumb = date;
  dateText->SetWords(std::to_string(date));
  ShowPicture(bgImage);
}
void CellView::ClearDate() {
  dateNumb = -1;
  dateText->SetWords("");
}

void CellView::SetActiveCell(bool active) {
  isActiveCell = active;
  button->interactable = active;
  dateText->colour = active ? colorDayShow : colorDayHide;
}
void CellView::UpdateColors(Colour active, Colour inactive) {
  colorDayShow = active;
  colorDayHide = inactive;
  dateText->colour = isActiveCell ? colorDayShow : colorDayHide;
}

void CellView::ShowCompleted(bool completed) {
  if (!completedObj) return;
  completedObj->SetActive(completed);
  dateText->object->SetActive(!completed);
}
void CellView::UpdateSprite(const std::string& sprite) {
  dateText->object->SetActive(false);
  ShowPicture(sprite);
}
void CellView::ShowPicture(const std::string& icon) {
  if (!bkg) return;
  bkg->icon = icon;
  bkg->SetEnabled(!icon.empty());
}

void CellView::Choose() {
  CalendarLayoutView* layout = object->GetInParents<CalendarLayoutView>();
  CalendarScreen* screen = object->GetInParents<CalendarScreen>();
  if (!layout || !screen) return;
  const std::vector<CellView*> cells = layout->GetCells();
  screen->OnCellCick(int(std::ranges::find(cells, this) - cells.begin()));
}

void CalendarLayoutView::InitView() {
  if (!cellView.empty()) return;
  while (int(cellObj.size()) < cells) cellObj.push_back(CopyObject(cellObj.front().Get(), cellObj.front()->Parent()));
  for (const Ref<SceneObject>& cell : cellObj) {
    cellView.push_back(cell->Get<CellView>());
    cellView.back()->HideComponents();
  }
}
std::vector<CellView*> CalendarLayoutView::GetCells() {
  std::vector<CellView*> found;
  for (const Ref<CellView>& cell : cellView) found.push_back(cell.Get());
  return found;
}

void CalendarLayoutView::ShowMainPanel(bool isCalendar) {
  ShowPart(calendarObj, isCalendar);
  ShowPart(tournamentObj, !isCalendar);
}
void CalendarLayoutView::HideAllCells() {
  for (int i = 0; i < int(cellObj.size()); ++i) CellObjSetActive(i, false);
}
void CalendarLayoutView::CellObjSetActive(int index, bool isActive) {
  ShowInPlace(*cellObj[index]->GetOrAdd<Group>(), isActive);
}

void CalendarLayoutView::ShowMonthYear(const std::string& info) {
  const bool isMonthAndYear = std::ranges::count(info, ' ') == 1;
  if (!isMonthAndYear) return monthYear->SetWords(info);
  const size_t blank = info.find(' ');
  const std::string month = info.substr(0, blank);
  monthYear->SetWords(Say(month) + info.substr(blank));
}
void CalendarLayoutView::ShowArrows(bool isPrev, bool isNext) {
  ShowInPlace(*arrowPrev, isPrev);
  ShowInPlace(*arrowNext, isNext);
}
void CalendarLayoutView::ShowDateSolved(bool solved) {
  ShowPart(solvedIcon, solved);
  ShowPart(unsolvedIcon, !solved);
}
void CalendarLayoutView::UpdateCellColors(Colour active, Colour inactive) {
  for (const Ref<CellView>& cell : cellView) cell->UpdateColors(active, inactive);
}

void CalendarLayoutView::ShowRankingPanel(const std::string&, bool, const std::string&, const std::string&,
                                          const std::string& progressText) {
  rankProgressText->SetWords(progressText);  // "12/31"
  const size_t slash = progressText.find('/');
  const auto earned = ParseNumber(progressText.substr(0, slash)), total = ParseNumber(progressText.substr(slash + 1));
  const float fraction = earned && total && *total > 0 ? float(*earned / *total) : 0;
  for (size_t i = 0; i < std::min(rankFills.size(), rankLastPoint.size()); ++i) rankFills[i]->amount = fraction;
}

void CalendarLayoutView::InitTournamentManager(Action<> back, Action<> play, bool hasMedal) {
  if (tournamentManager) tournamentManager->Init(std::move(back), std::move(play), hasMedal);
}

}  // namespace Standardmodules::QvDailyChallenge
