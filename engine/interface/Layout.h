#pragma once
#include "engine/interface/Rect.h"

namespace engine {

// How a child is treated by the layout above it.
class LayoutHint : public Component {
 public:
  bool ignore = false;  // not arranged by the layout
  float grow = 0;       // its share of the remaining space, relative to the other children that grow
  // Width and height; −1 = not set. `preferred` replaces the child's own size, and shrinks down to `least` if space is
  // short.
  vec2 least{-1}, preferred{-1};
  MEMBERS(LayoutHint, Component, ignore, grow, least, preferred)
};

// Arranges its active children in a row, a column or a grid.
class StackLayout : public Component {
 public:
  static constexpr bool isUI = true;
  enum class Way { Row, Column, Grid };
  Way way = Way::Column;
  vec4 padding{0};  // left, bottom, right, top
  vec2 gap{16};
  vec2 cell{0};            // size of a grid's cells
  bool downFirst = false;  // fills a grid by columns instead of rows
  vec2 align{0, 1};        // where the children are if there is space left: 0 = left or bottom, 1 = right or top
  bool stretch = false;    // a row's children fill its height, and a column's its width
  // Resizes the layout to its children. A grid with less than a full line stays that narrow, so reset its size before
  // you add more children.
  bool fit = false;

  virtual void Arrange();
  static void ArrangeAll();  // immediately, instead of at the end of the frame
  MEMBERS(StackLayout, Component, way, padding, gap, cell, downFirst, align, stretch, fit)

 private:
  struct Item;
  std::vector<Item>& Items() const;
  vec2 ArrangeGrid(const std::vector<Item>& items) const;  // both return the size of what they have arranged
  vec2 ArrangeLine(std::vector<Item>& items) const;
  vec2 InnerSize() const;  // inside the padding
};

// Destroys an object and frees its space in a layout immediately. Does nothing if it is already destroyed.
void Discard(const Ref<SceneObject>& part);
void Discard(std::vector<Ref<SceneObject>>& parts);  // also clears the list

}  // namespace engine
