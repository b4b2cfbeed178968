#include "game/cards/record/player/UserDataInfo.h"

bool UserDataInfo::operator==(const UserDataInfo& other) const {
  return JsonText(ToJson(*this)) == JsonText(ToJson(other));
}
