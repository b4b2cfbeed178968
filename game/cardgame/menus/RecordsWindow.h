#pragma once
#include "game/Game.h"

enum class NotifyOption : int;

// The player's profile: his records, avatars and emotes. Dots on its tabs can be lit before it is open.
class RecordsWindow : public Component {
 public:
  static inline bool notifyAvatar = false, notifyEmotes = false;
  static void NotifyContainer(NotifyOption container, bool notify);  // other options than these two change nothing
  MEMBERS(RecordsWindow, Component)
};
