#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// A picture for menus that code can turn grey.
class QvImage : public Image {
 public:
  bool RenderGrayscale() const { return grey; }
  void SetRenderGrayscale(bool on) { grey = on; }
  MEMBERS(QvImage, Image, RenderGrayscale)
};
