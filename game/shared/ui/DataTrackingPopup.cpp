#include "game/shared/ui/DataTrackingPopup.h"

#include "engine/platform/Device.h"
#include "services/Attribution.h"

REGISTER(DataTrackingPopup)

using services::Attribution;

namespace {

const char* AnswerText(Attribution::Tracking answer) {
  switch (answer) {
    case Attribution::Tracking::NotAsked:
      return "The user hasn't responded to the access prompt yet.";
    case Attribution::Tracking::Restricted:
      return "Access to app-related data is blocked at the device level.";
    case Attribution::Tracking::Denied:
      return "The user has denied access to app-related data for device measurement.";
    case Attribution::Tracking::Approved:
      return "The user has approved access to app-related data for device measurement.";
  }
  return "";
}

}  // namespace

std::string DataTrackingPopup::Accent(const std::string& words) const {
  return "<color=" + Theme::CodeOf(textAccentColor) + ">" + words + "</color>";
}

void DataTrackingPopup::ShowOnly(const std::vector<Ref<Text>>& shown) {
  for (const Ref<Text>& text : {statementStyleText, questionStyleText, questionStyleTextB, statisticStyleText})
    ShowPart(text, std::ranges::count(shown, text) > 0);
}

void DataTrackingPopup::ChooseTexts() {
  const auto customOr = [](const std::string& custom, const std::string& otherwise) {
    return custom.empty() ? otherwise : custom;
  };
  if (statementStyle) {
    ShowOnly({statementStyleText});
    bodyTextB = nullptr;
    displayText_Title = customOr(customTitleText, Accent("Thank You For Downloading " + Device::productName));
    displayText_Body = customOr(customBodyText, Accent("Allow Access") + " to gain a personalized user experience.");
  }
  if (questionStyle) {
    ShowOnly({questionStyleText, questionStyleTextB});
    displayText_Title = customOr(customTitleText, Accent("Your Data"));
    displayText_Body = customOr(customBodyText, "Do you want ads tailored to your specific needs and interests?");
    displayText_BodyB = customBodyText.empty()
                            ? "If the answer is YES, select " + Accent("Allow Tracking") +
                                  " when prompted and your ad experience will be personalized to you."
                            : customBodyTextB;
  }
  if (statisticStyle) {
    ShowOnly({statisticStyleText});
    bodyTextB = nullptr;
    displayText_Title = customOr(customTitleText, Accent("Your Data"));
    displayText_Body =
        customOr(customBodyText, "Over " + Accent("86%") + " of all app users have opted in for tracking.");
  }
}

void DataTrackingPopup::OnStart() {
  ChooseTexts();
  if (!customButtonText.empty()) SetText(buttonText, customButtonText);
  for (const Ref<Image>& button : {learnMoreButtonGraphic, OKButtonGraphic})
    if (colorButtons && button) button->colour = textAccentColor;
  if (!GameRelevantImageSet) LogError("Tracking IMAGE MISSING");
  if (GameRelevantGraphic) GameRelevantGraphic->picture = GameRelevantImageSet;

  SetText(titleText, displayText_Title);
  for (const Ref<Text>& body : {statementStyleText, questionStyleText, statisticStyleText, bodyText})
    SetText(body, displayText_Body);
  SetText(questionStyleTextB, displayText_BodyB);
  if (questionStyle) SetText(bodyTextB, displayText_BodyB);
}

void DataTrackingPopup::OkPressed() {
  Attribution::AskForTracking().Then([](const Task<Attribution::Tracking>& asked) {
    if (asked.Succeeded()) Log("{}", AnswerText(asked.Value()));
  });
}
