#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// A picture of the menus that code may turn grey.
class QvImage : public Image {
 public:
  bool RenderGrayscale() const { return grey; }
  void SetRenderGrayscale(bool on) { grey = on; }
  MEMBERS(QvImage, Image, RenderGrayscale)
};
