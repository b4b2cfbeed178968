#pragma once
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "engine/scene/Template.h"

namespace engine {

// A simple button. When pressed, it runs `click`, which content sets, and then raises `onClick` for code.
class Button : public Pressable {
 public:
  Operations click;
  Event<> onClick;

  void Press() override;
  MEMBERS(Button, Pressable, click)
};

}  // namespace engine
