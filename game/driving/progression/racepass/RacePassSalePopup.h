#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/motion/Animator.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/ui/QvDialogMono.h"

class QuestsRacePassScreen;

// Sells the premium pass of the season, and leads to the race pass once it is bought.
class RacePassSalePopup : public QvDialogMono {
 public:
  // What content sets; anything may be missing
  Ref<Text> seasonText, buttonTxtTitle;
  Ref<Button> multiImageButton;  // buys
  Ref<Image> seasonCar;          // waits at the end of the premium track
  Ref<LocalizedText> carWords;   // promise that car
  Ref<QuestsRacePassScreen> questsRacePassScreen;
  Ref<Animator> animator;
  Ref<ButtonAudio> buttonAudio;

  void UpdateSeasonText();
  void OnButtonPressed();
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
