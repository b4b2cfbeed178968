#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Prepares the player for the system's question whether the game may track them across other apps. Content chooses one
// of three styles. Not used so far.
class DataTrackingPopup : public Component {
 public:
  Ref<Text> titleText, bodyText, bodyTextB;  // bodyTextB: only for questionStyle
  Ref<Text> statementStyleText, questionStyleText, questionStyleTextB, statisticStyleText, buttonText;
  Colour textAccentColor{1, 1, 1, 1};
  std::shared_ptr<Texture> GameRelevantImageSet;
  Ref<Image> GameRelevantGraphic, learnMoreButtonGraphic, OKButtonGraphic;
  bool statementStyle = false, questionStyle = false, statisticStyle = false;
  bool colorButtons = false;  // uses the accent colour
  // Replace the default texts. customBodyTextB only counts if customBodyText is set, and then even if it is empty.
  std::string customTitleText, customBodyText, customBodyTextB, customButtonText;

  std::string displayText_Title, displayText_Body, displayText_BodyB;  // what is shown

  void OkPressed();
  void OnStart() override;
  MEMBERS(DataTrackingPopup, Component, titleText, bodyText, bodyTextB, statementStyleText, questionStyleText,
          questionStyleTextB, statisticStyleText, buttonText, textAccentColor, GameRelevantImageSet,
          GameRelevantGraphic, learnMoreButtonGraphic, OKButtonGraphic, statementStyle, questionStyle, statisticStyle,
          colorButtons, customTitleText, customBodyText, customBodyTextB, customButtonText, OkPressed)

 private:
  std::string Accent(const std::string& words) const;
  void ChooseTexts();
  void ShowOnly(const std::vector<Ref<Text>>& shown);
};
