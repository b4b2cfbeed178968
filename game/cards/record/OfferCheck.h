#pragma once

// Call it before taking any price. A window may stay open after its offer has ended or its price has changed; a player
// who presses then is told that the offer is over, and keeps his money:
//
//   if (!ConnectionCheck() || !OfferCheck(!sale->IsOver())) return;
bool OfferCheck(bool asShown);
