#include "game/cards/record/chests/SkipChestOpening.h"

#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char* skipChestOpening = "SkipChestOpening";

}  // namespace

SkipChestOpening::SkipChestOpening() : previous(QvPrefs::GetInt(skipChestOpening)) {
  QvPrefs::SetInt(skipChestOpening, 1);
}

bool SkipChestOpening::IsActive() { return QvPrefs::GetInt(skipChestOpening) == 1; }

SkipChestOpening::~SkipChestOpening() { QvPrefs::SetInt(skipChestOpening, previous); }
