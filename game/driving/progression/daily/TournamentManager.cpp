#include "game/driving/progression/daily/TournamentManager.h"

#include "engine/base/DateTime.h"
#include "engine/base/Format.h"
#include "game/driving/progression/daily/CalendarIOManager.h"
#include "game/driving/progression/daily/GameSettings.h"

REGISTER(Standardmodules::QvDailyChallenge::ResultButtonIniter)
REGISTER(Standardmodules::QvDailyChallenge::ResultTextLineIniter)
REGISTER(Standardmodules::QvDailyChallenge::TournamentManager)
REGISTER(Standardmodules::QvDailyChallenge::CollectionWindowScreen)

namespace Standardmodules::QvDailyChallenge {

void ResultButtonIniter::Show(ResultButtonData newData) {
  data = std::move(newData);
  label->SetWords(data.Name);
  image->icon = skin.at(size_t(data.Color));
  OnUp();
}
void ResultButtonIniter::OnClick(bool showAds) {
  if (showAds) OnUp();
  data.Callback();
}

void ResultTextLineIniter::Show(const ResultTextLineData& data) {
  const auto write = [](Text& text, const std::string& words, Colour colour) {
    text.SetWords(words);
    text.colour = colour;
  };
  if (data.IsOneString) return write(*text0, data.Text1, data.ColorText1);
  write(*text1, data.Text1, data.ColorText1);
  write(*text2, data.Text2, data.ColorText2);
  cupObj->SetActive(data.IsImageMark);
}

void TournamentManager::Init(Action<> onBack, Action<> onPlay, bool hasMedal) {
  constexpr int playSkin = 1, backSkin = 2;
  OnBackCallback = std::move(onBack);
  OnPlayCallback = std::move(onPlay);
  BackRBI->Show({"Back", backSkin, {this, &TournamentManager::OnBack}});
  // The condition looks reversed, and the texts aren't translated. No screen shows this yet. Fix it before one does.
  PlayRBI->Show({hasMedal ? "Play" : "Replay", playSkin, {this, &TournamentManager::OnPlay}});
  ShowDay();
}

void TournamentManager::ShowDay() {
  const GameSettings& chosen = GameSettings::Instance();
  const int day = chosen.GetGameDay(), month = chosen.GetGameMonth();
  data->SetWords(fmt::format("{}, {}", UpperCase(CalendarIOManager::monthName[month - 1]), day));
  const bool today = CalendarIOManager::IsToday(day, month, chosen.GetGameYear());
  pointsInfoDoubleObj->SetActive(today);
  pointsInfoSingleObj->SetActive(!today);
}

void TournamentManager::ShowTextLineData(const std::vector<ResultTextLineData>& lines) {
  for (const ResultTextLineData& line : lines) Copy(linePref.Get(), parentListLineRT.Get())->Show(line);
}
void TournamentManager::OnClearText() {
  const std::vector<SceneObject*> lines = parentListLineRT->Children();
  for (SceneObject* line : lines) Destroy(line);
}

std::vector<CollectionData> CollectionWindowScreen::UpTo(int month, int year) {
  std::vector<CollectionData> collection;
  for (int back = int(months) - 1; back >= 0; --back)
    collection.push_back({"", UpperCase(DateTime(year, month, 1).AddMonths(-back).Text("MMM yyyy"))});
  return collection;
}

void CollectionWindowScreen::Init(const std::string& head, std::vector<CollectionData> collection,
                                  std::vector<ResultButtonData> buttons) {
  headText->SetWords(head);
  collectionData = std::move(collection);
  buttonData = std::move(buttons);
}

void CollectionWindowScreen::Build() {
  if (collectionData.size() != months) throw std::runtime_error("range error.");
  for (size_t i = 0; i < months; ++i) {
    medalImage.at(i)->icon = collectionData[i].MedalImage;
    monthText.at(i)->SetWords(collectionData[i].MonthText);
  }
  for (const ResultButtonData& button : buttonData) Copy(buttonPref.Get(), buttonsRT.Get())->Show(button);
}

}  // namespace Standardmodules::QvDailyChallenge
