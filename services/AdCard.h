#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "services/Ads.h"

namespace services {

// Pictures that follow each other, content/templates/ads/slides.json; the next advertisement begins with the next one.
// They count real seconds, since the game may stand still behind them.
class AdSlides : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Group>> slides;
  std::vector<engine::Ref<engine::Rect>> pictures;  // of the slides; they cover the screen, whatever its shape
  std::vector<engine::Ref<engine::Image>> bars;     // one for each slide, filled while it shows
  float slideSeconds = 5;

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(AdSlides, Component, slides, pictures, bars, slideSeconds)

 private:
  void Show() const;
  float shown = 0;  // seconds
};

// A layer of such a picture. Near ones move faster than those far away, which gives the picture its depth. It is in
// memory only while its slide is shown.
class AdLayer : public engine::Component {
 public:
  std::string picture;
  engine::vec2 drift{0};  // units a second
  float growth = 0;       // a second, as a share of its size
  float spin = 0;         // degrees a second, to the right

  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;
  MEMBERS(AdLayer, Component, picture, drift, growth, spin)

 private:
  engine::Ref<engine::Image> image;  // on the same object
};

// The local advertisement, content/templates/ads/card.json: such pictures over all there is to see. A player who
// watches them to the end gets his reward.
class AdCard : public engine::Component {
 public:
  engine::Ref<engine::Button> closeButton;
  engine::Ref<engine::SceneObject> rewardWaits, rewardComes;
  engine::Ref<engine::Text> secondsLeft;
  float closeAfter = 5, rewardAfter = 15, endAfter = 16;  // real seconds; what pays nothing ends at rewardAfter

  // False when there is no card: then neither is called. Else `closed` always follows, after `rewarded` if he earns it.
  static bool Show(AdKind kind, engine::Action<> rewarded, engine::Action<> closed);
  void Close();

  void OnUpdate() override;
  MEMBERS(AdCard, Component, closeButton, rewardWaits, rewardComes, secondsLeft, closeAfter, rewardAfter, endAfter)

 private:
  float watched = 0;  // seconds
  bool pays = false;
  engine::Action<> rewarded, closed;
};

}  // namespace services
