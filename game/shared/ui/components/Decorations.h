#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Turns without end about its own axes.
class AutoRotate : public Component {
 public:
  float rotateX = 0, rotateY = 0, rotateZ = 0;  // degrees a second, times `speed`
  float speed = 100;
  void OnUpdate() override;
  MEMBERS(AutoRotate, Component, rotateX, rotateY, rotateZ, speed)
};

// Circles clockwise around the place where it began, from the top.
class RotateCircular : public Component {
 public:
  static constexpr bool flat = true;
  float rotateSpeed = 5;  // radians a second
  float radius = 5;       // canvas units
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(RotateCircular, Component, rotateSpeed, radius)

 private:
  vec2 center{0};
  float angle = 0;
};

// An image that fades in and out, each time over another random time.
class RandomFade : public Component {
 public:
  float minFadeDuration = 2, maxFadeDuration = 5;  // seconds
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(RandomFade, Component, minFadeDuration, maxFadeDuration)

 private:
  Ref<Image> imageToFade;
  float currentDuration = 1, currentTime = 0;
  bool fadeIn = true;
};

// Words on something that stands in the scene.
class SpriteText : public Component {
 public:
  std::string DisplayText = "1";
  void UpdateText(const std::string& text);
  void OnStart() override { UpdateText(DisplayText); }
  MEMBERS(SpriteText, Component, DisplayText)
};

// One colour for a picture and its outline.
class SpriteOutlineTintOverride : public Component {
 public:
  bool OverrideSpriteColour = false;  // else the picture keeps its colour, and the outline takes that
  Colour overrideSpriteColour;
  void SetColours(Colour colour);
  void OnCreate() override { SetColours(overrideSpriteColour); }
  MEMBERS(SpriteOutlineTintOverride, Component, OverrideSpriteColour, overrideSpriteColour)
};

// A line on the map that goes from one colour to the other and back.
class MiniMap_LineColor : public Component {
 public:
  Colour colorA{1, 1, 1, 1}, colorB{0, 0, 0, 1};
  float duration = 2;  // seconds, one way
  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(MiniMap_LineColor, Component, colorA, colorB, duration)

 private:
  Ref<Image> _image;
};
