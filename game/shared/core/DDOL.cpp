#include "game/shared/core/DDOL.h"

REGISTER(DDOL)

void DDOL::OnStart() {
  const std::string& tag = uniqueTagForThisDDOL;
  if (destroyDuplicates) {
    if (tag.empty()) return LogWarning("Forgot to define DDOL tag for {}!", object->name);
    if (object->tag != tag) return LogWarning("Forgot to tag {} with {}!", object->name, tag);
    if (FindAllByTag(tag).size() > 1) return Destroy(object);
  }
  object->KeepAcrossScenes();
}
