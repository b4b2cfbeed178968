#pragma once
#include "game/Game.h"

// Defines the errors of checking a new name, for PlayerProfileForm. The component itself does nothing yet.
class NicknameController : public Component {
 public:
  enum class UsernameFetchError { ErrorNotInit, ErrorUsernameNullOrEmpty, ErrorExceptionWhileChecking, NoError };
  static inline const Ref<NicknameController> Instance;  // always null so far
  MEMBERS(NicknameController, Component)
};
