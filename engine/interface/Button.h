#pragma once
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "engine/scene/Template.h"

namespace engine {

// Does something when pressed: `click` is bound by content, `onClick` by code.
class Button : public Pressable {
 public:
  Operations click;
  Event<> onClick;

  void Press() override;
  MEMBERS(Button, Pressable, click)
};

}  // namespace engine
