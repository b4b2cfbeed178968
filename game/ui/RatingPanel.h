#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/TextField.h"
#include "game/Game.h"

// Asks how many stars the game deserves. Many lead on to the store's own question, few to what could be better.
class RatingPanel : public Component {
 public:
  Ref<SceneObject> mainPage, feedbackPage;
  std::vector<Ref<Image>> stars;
  Ref<Button> acceptButton;
  Ref<TextField> feedback;

  void Choose(int count);
  void Accept();
  void SendFeedback();
  void SkipFeedback();
  void Later();
  void Close();  // without a rating

  void OnStart() override { Choose(0); }
  MEMBERS(RatingPanel, Component, mainPage, feedbackPage, stars, acceptButton, feedback, Choose, Accept, SendFeedback,
          SkipFeedback, Later, Close)

 private:
  void CloseAs(bool rated);
  int chosen = 0;
};
