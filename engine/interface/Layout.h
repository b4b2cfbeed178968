#pragma once
#include "engine/interface/Rect.h"

namespace engine {

// How a child wants to be treated by the layout above it.
class LayoutHint : public Component {
 public:
  bool ignore = false;  // it places itself
  float grow = 0;       // its share of the room that is left along the way
  // Widths and heights; −1 for none. The preferred size counts instead of its own, and shrinks to the least one where
  // room is short.
  vec2 least{-1}, preferred{-1};
  MEMBERS(LayoutHint, Component, ignore, grow, least, preferred)
};

// Puts active children one after the other, or into a grid, and may size itself to them.
class StackLayout : public Component {
 public:
  static constexpr bool flat = true;
  enum class Way { Row, Column, Grid };
  Way way = Way::Column;
  vec4 padding{0};  // left, bottom, right, top
  vec2 gap{16};
  vec2 cell{0};            // of a grid
  bool downFirst = false;  // a grid fills its columns, not its rows
  vec2 align{0, 1};        // where the row lies when there is room: 0 left or bottom, 1 right or top
  bool stretch = false;    // children fill the other direction
  // Takes the size of its children. A grid that held less than a whole line stays that narrow: give it its size again
  // before it gets more.
  bool fit = false;

  virtual void Arrange();
  static void ArrangeAll();  // now, instead of at the end of the frame
  MEMBERS(StackLayout, Component, way, padding, gap, cell, downFirst, align, stretch, fit)

 private:
  struct Item;
  std::vector<Item>& Items() const;
  vec2 ArrangeGrid(const std::vector<Item>& items) const;  // both tell the size of what they have arranged
  vec2 ArrangeLine(std::vector<Item>& items) const;
  vec2 Room() const;  // inside the padding
};

// Destroys a part and frees its place in a layout at once. Does nothing when it is destroyed already.
void Discard(const Ref<SceneObject>& part);
void Discard(std::vector<Ref<SceneObject>>& parts);  // all of them; the list is empty then

}  // namespace engine
