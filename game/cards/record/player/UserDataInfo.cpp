#include "game/cards/record/player/UserDataInfo.h"

#include "engine/base/EveryField.h"

static_assert(engine::ListsEveryField<UserDataInfo>() && engine::ListsEveryField<LeftCardSeason>(),
              "what FIELDS leaves out is not stored");

bool UserDataInfo::operator==(const UserDataInfo& other) const {
  return JsonText(ToJson(*this)) == JsonText(ToJson(other));
}
