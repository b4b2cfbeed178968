#pragma once
#include "game/Game.h"

// Where players choose a name.
class NicknameController : public Component {
 public:
  enum class UsernameFetchError { ErrorNotInit, ErrorUsernameNullOrEmpty, ErrorExceptionWhileChecking, NoError };
  static inline const Ref<NicknameController> Instance;  // there is none yet
  MEMBERS(NicknameController, Component)
};
