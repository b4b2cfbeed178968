#include "game/online/social/QuickMatchPopup.h"

REGISTER(QuickMatchPopup)

void QuickMatchPopup::Init(MatchType mode, const std::string&, const Action<>& callback) {
  matchMode = mode;
  onButtonClicked = callback;
  NotBuilt("QuickMatchPopup::Init");
}
void QuickMatchPopup::StartGame() { NotBuilt("QuickMatchPopup::StartGame"); }
void QuickMatchPopup::CustomMatch() { CreateCustomMatch(matchMode); }
void QuickMatchPopup::CreateCustomMatch(MatchType) { NotBuilt("QuickMatchPopup::CreateCustomMatch"); }
void QuickMatchPopup::HighlightQuickMatch() { NotBuilt("QuickMatchPopup::HighlightQuickMatch"); }
