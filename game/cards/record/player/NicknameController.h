#pragma once
#include "game/Game.h"

// Lets players choose a nickname.
class NicknameController : public Component {
 public:
  enum class UsernameFetchError { ErrorNotInit, ErrorUsernameNullOrEmpty, ErrorExceptionWhileChecking, NoError };
  static inline const Ref<NicknameController> Instance;  // always null so far
  MEMBERS(NicknameController, Component)
};
