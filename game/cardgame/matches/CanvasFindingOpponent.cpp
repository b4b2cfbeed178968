#include "game/cardgame/matches/CanvasFindingOpponent.h"

REGISTER(CanvasFindingOpponent)

void CanvasFindingOpponent::Initialize(MatchType, bool, bool, int) { NotBuilt("CanvasFindingOpponent::Initialize"); }
void CanvasFindingOpponent::CancelMatchmaking() { NotBuilt("CanvasFindingOpponent::CancelMatchmaking"); }
void CanvasFindingOpponent::OnUpdate() { NotBuilt("CanvasFindingOpponent::OnUpdate"); }
