#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "services/Ads.h"

namespace services {

// The slide show of an advertisement, content/templates/ads/slides.json. Each time, it begins one slide later. It uses
// real time, because the game may be paused behind it.
class AdSlides : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Group>> slides;
  std::vector<engine::Ref<engine::Rect>> pictures;  // one per slide, scaled to cover the screen
  std::vector<engine::Ref<engine::Image>> bars;     // one per slide, which fills up while the slide is shown
  float slideSeconds = 5;

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(AdSlides, Component, slides, pictures, bars, slideSeconds)

 private:
  void Show() const;
  float position = 0;  // in the slide show, in seconds
};

// A layer of a slide. Near layers move faster than distant ones, which gives the picture its depth. A layer's texture
// is only in memory while its slide is shown.
class AdLayer : public engine::Component {
 public:
  std::string picture;
  engine::vec2 drift{0};  // units per second
  float growth = 0;       // per second, as a fraction of its size
  float spin = 0;         // degrees per second, clockwise

  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(AdLayer, Component, picture, drift, growth, spin)

 private:
  engine::Ref<engine::Image> image;  // on the same object
};

// The local advertisement, content/templates/ads/card.json: a slide show that covers the whole screen. A player who
// watches it long enough gets the reward.
class AdCard : public engine::Component {
 public:
  engine::Ref<engine::Button> closeButton;
  // `rewardWaits` is shown until the player has earned the reward, `rewardComes` afterwards.
  engine::Ref<engine::SceneObject> rewardWaits, rewardComes;
  engine::Ref<engine::Text> secondsLeft;
  float closeAfter = 5;    // real seconds until the close button appears
  float rewardAfter = 15;  // real seconds until the reward is earned; ads without a reward end here
  float endAfter = 16;     // real seconds until the ad closes by itself

  // Returns false if the card can't be loaded. Otherwise `closed` is called at the end, after `rewarded` if the player
  // has earned the reward.
  static bool Show(AdKind kind, engine::Action<> rewarded, engine::Action<> closed);
  void Close();

  void OnUpdate() override;
  MEMBERS(AdCard, Component, closeButton, rewardWaits, rewardComes, secondsLeft, closeAfter, rewardAfter, endAfter)

 private:
  float watched = 0;  // seconds
  bool hasReward = false;
  engine::Action<> rewarded, closed;
};

}  // namespace services
