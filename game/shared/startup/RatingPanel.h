#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/TextField.h"
#include "game/shared/ui/QvDialogMono.h"

// Asks for a rating in stars. A good rating leads to the store's own rating dialog, a bad one to a page that asks what
// could be better. After a good rating, the player can also open the game's page in the store.
class RatingPanel : public QvDialogMono {
 public:
  static constexpr const char* panelExperiment = "showNewRatePopUpAndroid";  // 1: the panel of 2025

  Ref<SceneObject> mainPage, feedbackPage, storePage;
  std::string link;  // opened from the store page; empty: the game's page in the store that installed it
  std::vector<Ref<Image>> stars;
  Ref<Button> acceptButton;
  Ref<SceneObject> storeButton;  // opens the store page
  Ref<TextField> feedback;

  void Choose(int count);
  void Accept();
  void SendFeedback();
  void SkipFeedback();
  void ShowStore();
  void OpenStore();
  void Later();
  void Close();  // reports that the player has given no rating; Later() doesn't

  void OnAndroidBackButtonPressed() override;
  void OnStart() override { Choose(0); }
  MEMBERS(RatingPanel, QvDialogMono, mainPage, feedbackPage, storePage, link, stars, acceptButton, storeButton,
          feedback, Choose, Accept, SendFeedback, SkipFeedback, ShowStore, OpenStore, Later, Close)

 private:
  void CloseAs(bool rated);
  int chosenStars = 0;
};
