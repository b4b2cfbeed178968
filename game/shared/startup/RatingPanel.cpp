#include "game/shared/startup/RatingPanel.h"

#include "engine/base/Format.h"
#include "engine/platform/OpenAddress.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/RatePromptGate.h"

REGISTER(RatingPanel)

namespace {

constexpr size_t maxFeedbackLength = 200;  // characters that fit into the event

// Stored in the save data, but nothing depends on them: RatePromptGate decides whether to ask again.
constexpr const char *laterKey = "remindRating", *ratedKey = "isAppRated";

using StandardModule::PlayerStat;

}  // namespace

void RatingPanel::Choose(int count) {
  chosenStars = count;
  acceptButton->interactable = count > 0;
  if (storeButton) storeButton->SetActive(count >= Remote().minAcceptableRatingForFakePopup);
  for (int i = 0; i < int(stars.size()); ++i) stars[i]->colour = Theme::ColourNamed(i < count ? "star" : "faint");
}

void RatingPanel::Accept() {
  QvGameManager& manager = *QvGameManager::Instance();
  Log("[Rating] : Fake rate popup got a rating of {}", chosenStars);
  // The variant has no column of its own, so `currentBalance` contains it.
  const int variant = manager.GetExperimentValue(panelExperiment);
  PlayerStat::Report("Rating",
                     {.counter = "rate_me", .type = "rated", .score = chosenStars, .currentBalance = variant});
  if (chosenStars < Remote().minAcceptableRatingForFakePopup) {
    RatePromptGate::AskLater();
    mainPage->SetActive(false);
    feedbackPage->SetActive(true);
    return;
  }
  Log("[Rating] : Showing a real rate popup because ratedApp was {}", chosenStars);
  RatePromptGate::SetFakeReviewPopupShownAndroid();
  manager.ShowRatePopup();
  CloseAs(true);
}

void RatingPanel::SendFeedback() {
  const std::string words = FirstCharacters(feedback->Words(), maxFeedbackLength);
  PlayerStat::Report("Rating", {.counter = "rate_me", .type = "rated_mail", .end_state = words, .score = chosenStars});
  CloseAs(false);
}

void RatingPanel::SkipFeedback() {
  PlayerStat::Report("Rating", {.counter = "rate_me", .type = "rated_skip", .score = chosenStars});
  CloseAs(false);
}

void RatingPanel::ShowStore() {
  mainPage->SetActive(false);
  storeButton->SetActive(false);
  storePage->SetActive(true);
}

void RatingPanel::OpenStore() {
  OpenAddress(link.empty() ? QvGameManager::Instance()->GetGameRatingLink() : link);
  RatePromptGate::RegisterUserRated();
  CloseAs(true);
}

void RatingPanel::Later() {
  QvPrefs::SetInt(laterKey, QvPrefs::GetInt(laterKey) + 1);
  RatePromptGate::AskLater();  // otherwise it would ask again after the next mission
  Destroy(object);
}

void RatingPanel::Close() {
  RatePromptGate::AskLater();
  PlayerStat::Report("Rating", {.counter = "rate_me", .type = "not_rated"});
  CloseAs(false);
}

void RatingPanel::OnAndroidBackButtonPressed() { feedbackPage->ActiveSelf() ? SkipFeedback() : Close(); }

void RatingPanel::CloseAs(bool rated) {
  QvPrefs::SetBool(ratedKey, rated);
  Destroy(object);
}
