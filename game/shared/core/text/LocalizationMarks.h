#pragma once
#include "game/Game.h"

// Components without behaviour, which mark objects with texts. Not used so far.

// The object's texts are never translated.
class IgnoreLocalization : public Component {
 public:
  MEMBERS(IgnoreLocalization, Component)
};

// The object's texts still have to be translated.
class NotYetLocalized : public Component {
 public:
  MEMBERS(NotYetLocalized, Component)
};
