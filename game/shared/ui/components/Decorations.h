#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Rotates continuously around its own axes.
class AutoRotate : public Component {
 public:
  float rotateX = 0, rotateY = 0, rotateZ = 0;  // degrees per second, multiplied by `speed`
  float speed = 100;
  void OnUpdate() override;
  MEMBERS(AutoRotate, Component, rotateX, rotateY, rotateZ, speed)
};

// Moves clockwise in a circle around its initial position, starting at the top.
class RotateCircular : public Component {
 public:
  static constexpr bool isUI = true;
  float rotateSpeed = 5;  // radians per second
  float radius = 5;       // canvas units
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(RotateCircular, Component, rotateSpeed, radius)

 private:
  vec2 center{0};
  float angle = 0;
};

// Fades an image in and out, with a new random duration each time.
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

// Text on an object in the scene.
class SpriteText : public Component {
 public:
  std::string DisplayText = "1";
  void UpdateText(const std::string& text);
  void OnStart() override { UpdateText(DisplayText); }
  MEMBERS(SpriteText, Component, DisplayText)
};

// Gives a picture and its outline the same colour.
class SpriteOutlineTintOverride : public Component {
 public:
  bool OverrideSpriteColour = false;  // if not, the picture keeps its colour, and the outline copies it
  Colour overrideSpriteColour;        // for both, if OverrideSpriteColour is set
  void SetColours(Colour colour);
  void OnCreate() override { SetColours(overrideSpriteColour); }
  MEMBERS(SpriteOutlineTintOverride, Component, OverrideSpriteColour, overrideSpriteColour)
};

// Fades a line on the map from one colour to the other and back.
class MiniMap_LineColor : public Component {
 public:
  Colour colorA{1, 1, 1, 1}, colorB{0, 0, 0, 1};
  float duration = 2;  // seconds in one direction
  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(MiniMap_LineColor, Component, colorA, colorB, duration)

 private:
  Ref<Image> _image;
};
