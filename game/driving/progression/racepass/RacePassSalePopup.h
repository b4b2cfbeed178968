#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/motion/Animator.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/ui/QvDialogMono.h"

class QuestsRacePassScreen;

// Sells the premium pass of the season. Leads to the season pass once the player has it.
class RacePassSalePopup : public QvDialogMono {
 public:
  // Set by content; all are optional
  Ref<Text> seasonText, buttonTxtTitle;
  Ref<Button> multiImageButton;  // buys the premium pass, or leads to the season pass once the player has it
  Ref<Image> seasonCar;          // the car at the end of the premium track
  Ref<LocalizedText> carWords;   // text that promises this car
  Ref<QuestsRacePassScreen> questsRacePassScreen;
  Ref<Animator> animator;
  Ref<ButtonAudio> buttonAudio;

  void UpdateSeasonText();
  void OnButtonPressed();  // opens the season pass
  void Close();

  void OnEnable() override;
  void OnDisable() override;
  void OnAndroidBackButtonPressed() override { Close(); }
  MEMBERS(RacePassSalePopup, QvDialogMono, seasonText, buttonTxtTitle, multiImageButton, seasonCar, carWords,
          questsRacePassScreen, animator, buttonAudio, Close)

 private:
  void OnItemPurchased(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                       const services::Product& product);
};
