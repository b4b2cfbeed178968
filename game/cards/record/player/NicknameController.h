#pragma once
#include "game/Game.h"

// Lets players choose a nickname.
class NicknameController : public Component {
 public:
  enum class UsernameFetchError { ErrorNotInit, ErrorUsernameNullOrEmpty, ErrorExceptionWhileChecking, NoError };
  static inline const Ref<NicknameController> Instance;  // there is none yet
  MEMBERS(NicknameController, Component)
};
