#pragma once
#include "engine/draw/Texture.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// A picture that repeats itself in every direction.
class RawImage : public Widget {
 public:
  std::shared_ptr<Texture> picture;
  Tint colour;
  vec2 uvPosition{0}, uvSize{1};  // which part is seen, in widths and heights of the picture

  void Draw(const Brush& brush) override;
  MEMBERS(RawImage, Widget, picture, colour, uvPosition, uvSize)
};

// Lets such a picture pass by, for backgrounds.
class ScrollingRawImage : public Component {
 public:
  Ref<RawImage> scrollingImage;
  float scrollingSpeedY = 5e-4f, scrollingSpeedX = 5e-4f;  // pictures a frame

  void OnUpdate() override;
  MEMBERS(ScrollingRawImage, Component, scrollingImage, scrollingSpeedY, scrollingSpeedX)
};
