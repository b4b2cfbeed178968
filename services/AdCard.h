#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "services/Ads.h"

namespace services {

// The local advertisement, content/templates/ads/card.json: pictures that follow each other over all there is to see.
// Who watches it to the end gets his reward. It counts real seconds, since the game may stand still behind it.
class AdCard : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Group>> slides;
  std::vector<engine::Ref<engine::Rect>> pictures;  // theirs: cover the screen, whatever its shape
  std::vector<engine::Ref<engine::Image>> bars;     // one for each slide, filled while it shows
  engine::Ref<engine::Button> closeButton;
  engine::Ref<engine::SceneObject> rewardWaits, rewardComes;
  engine::Ref<engine::Text> secondsLeft;
  float slideSeconds = 5, closeAfter = 5, rewardAfter = 15, endAfter = 16;

  // False when there is no card. `closed` follows in any case, after `rewarded`.
  static bool Show(AdKind kind, engine::Action<> rewarded, engine::Action<> closed);
  void Close();

  void OnUpdate() override;
  MEMBERS(AdCard, Component, slides, pictures, bars, closeButton, rewardWaits, rewardComes, secondsLeft, slideSeconds,
          closeAfter, rewardAfter, endAfter)

 private:
  void ShowSlides() const;
  float watched = 0;  // seconds
  bool pays = false;
  engine::Action<> rewarded, closed;
};

// A layer of such a picture. Near ones move faster than those far away, which gives the picture its depth.
class AdLayer : public engine::Component {
 public:
  engine::vec2 drift{0};  // units a second
  float growth = 0;       // a second, as a share of its size
  float spin = 0;         // degrees a second, to the right

  void OnUpdate() override;
  MEMBERS(AdLayer, Component, drift, growth, spin)
};

}  // namespace services
