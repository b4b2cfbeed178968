#include "game/ui/RatingPanel.h"

#include "engine/base/Format.h"
#include "game/analytics/PlayerStat.h"
#include "game/save/QvPrefs.h"
#include "game/startup/QvGameManager.h"
#include "game/ui/RatePromptGate.h"

REGISTER(RatingPanel)

namespace {

constexpr size_t longestFeedback = 200;  // letters that the event holds

StandardModule::PlayerStat Answer(const char* type, int stars = 0) {
  StandardModule::PlayerStat stat;
  stat.counter = "rate_me";
  stat.type = type;
  stat.score = stars;
  return stat;
}

}  // namespace

void RatingPanel::Choose(int count) {
  chosen = count;
  acceptButton->interactable = count > 0;
  for (int i = 0; i < int(stars.size()); ++i)
    stars[size_t(i)]->colour = Theme::ColourNamed(i < count ? "star" : "faint");
}

void RatingPanel::Accept() {
  QvGameManager& manager = *QvGameManager::Instance();
  Log("[Rating] : Fake rate popup got a rating of {}", chosen);
  StandardModule::PlayerStat stat = Answer("rated", chosen);
  stat.currentBalance = manager.GetExperimentValue("showNewRatePopUpAndroid");
  stat.SendEvent("Rating");
  if (chosen < manager.minAcceptableRatingForFakePopup) {
    RatePromptGate::AskLater();
    mainPage->SetActive(false);
    feedbackPage->SetActive(true);
    return;
  }
  Log("[Rating] : Showing a real rate popup because ratedApp was {}", chosen);
  RatePromptGate::SetFakeReviewPopupShownAndroid();
  manager.ShowRatePopup();
  CloseAs(true);
}

void RatingPanel::SendFeedback() {
  StandardModule::PlayerStat stat = Answer("rated_mail", chosen);
  stat.end_state = FirstCharacters(feedback->Words(), longestFeedback);
  stat.SendEvent("Rating");
  CloseAs(false);
}

void RatingPanel::SkipFeedback() {
  Answer("rated_skip", chosen).SendEvent("Rating");
  CloseAs(false);
}

void RatingPanel::Later() {
  QvPrefs::SetInt("remindRating", QvPrefs::GetInt("remindRating") + 1);
  Destroy(object);
}

void RatingPanel::Close() {
  RatePromptGate::AskLater();
  Answer("not_rated").SendEvent("Rating");
  CloseAs(false);
}

void RatingPanel::CloseAs(bool rated) {
  QvPrefs::SetBool("isAppRated", rated);
  Destroy(object);
}
