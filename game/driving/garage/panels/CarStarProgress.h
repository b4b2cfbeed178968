#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

// Shows the stars of the player's car, such as 12/25. Not used so far.
class CarStarProgress : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<Text> starProgress;
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(CarStarProgress, Component, starProgress)

 private:
  void ShowProgress();
};

// Shows one of several pictures: the one whose path contains the name of the car. Not used so far.
class CarSprite : public Component {
 public:
  std::vector<std::shared_ptr<Texture>> carImages;
  void SetCarSprite(const std::string& carName);
  void OnCreate() override { currentImage = Get<Image>(); }
  MEMBERS(CarSprite, Component, carImages)

 private:
  Ref<Image> currentImage;
};

// Shows a name and its value side by side. Not used so far.
class UIInfoPanel : public Component {
 public:
  Ref<Text> keyText, valueText;
  void SetInfoText(const std::string& key, const std::string& value);
  void OnStart() override { SetInfoText("", ""); }
  MEMBERS(UIInfoPanel, Component, keyText, valueText)
};
