#pragma once
#include "game/Game.h"

// Does nothing yet. Players choose their name in PlayerProfileForm, which only uses the error codes below.
class NicknameController : public Component {
 public:
  enum class UsernameFetchError { ErrorNotInit, ErrorUsernameNullOrEmpty, ErrorExceptionWhileChecking, NoError };
  static inline const Ref<NicknameController> Instance;  // always null so far
  MEMBERS(NicknameController, Component)
};
