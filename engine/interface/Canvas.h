#pragma once
#include "engine/interface/Rect.h"
#include "engine/interface/Theme.h"

namespace engine {

class Texture;

// What a widget draws with: shapes in its own space, turned into pixels. Colours run from bottom to top.
struct Brush {
  mat4 toPixels{1};
  float scale = 1;  // pixels for each unit
  float alpha = 1;  // of all groups above

  void Box(vec2 low, vec2 high, float radius, Colour bottom, Colour top, float stroke = 0) const;
  void Shadow(vec2 low, vec2 high, float radius, float blur, Colour colour) const;
  void Picture(vec2 low, vec2 high, const Texture& texture, Colour tint, vec2 uvLow = vec2(0),
               vec2 uvHigh = vec2(1)) const;
  void Letter(vec2 pen, const std::string& face, uint32_t codePoint, float size, Colour bottom, Colour top) const;

 private:
  void Quad(const Texture& texture, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Colour bottom, Colour top) const;
};

// Something to see. Widgets draw in hierarchy order, parents first.
class Widget : public Component {
 public:
  Rect& GetRect() const { return static_cast<Rect&>(*transform); }
  virtual void Draw(const Brush&) {}
  MEMBERS(Widget, Component)
};

// Passes its alpha on to everything below, and may take it out of reach.
class Group : public Component {
 public:
  float alpha = 1;
  bool interactable = true, blocksPointer = true;
  MEMBERS(Group, Component, alpha, interactable, blocksPointer)
};

// Cuts what is below it to its rectangle.
class Mask : public Component {
 public:
  MEMBERS(Mask, Component)
};

// The root of an interface: a rectangle as large as the screen, in units that suit its height.
class Canvas : public Component {
 public:
  int layer = 0;           // higher ones lie above
  vec2 least{1600, 1080};  // units that always fit

  float Scale() const;                // pixels for each unit
  vec2 FromPixels(vec2 pixel) const;  // to the canvas's own space
  void OnCreate() override { LayOut(); }
  MEMBERS(Canvas, Component, layer, least)

  static std::vector<Canvas*> InOrder();  // lowest first
  static void LayOut();                   // sizes follow the screen
  static void DrawAll();
};

}  // namespace engine
