#pragma once
#include "engine/draw/Texture.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// Draws a picture that repeats in both directions, like tiles.
class RawImage : public Widget {
 public:
  std::shared_ptr<Texture> picture;
  Tint colour;
  vec2 uvPosition{0}, uvSize{1};  // the part to show, in widths and heights of the picture; a size above 1 repeats it

  void Draw(const Brush& brush) override;
  MEMBERS(RawImage, Widget, picture, colour, uvPosition, uvSize)
};

// Scrolls a RawImage all the time, for moving backgrounds.
class ScrollingRawImage : public Component {
 public:
  Ref<RawImage> scrollingImage;
  float scrollingSpeedY = 5e-4f, scrollingSpeedX = 5e-4f;  // fractions of the picture per frame

  void OnUpdate() override;
  MEMBERS(ScrollingRawImage, Component, scrollingImage, scrollingSpeedY, scrollingSpeedX)
};
