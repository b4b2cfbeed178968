#pragma once

// Call this before charging the player. A window may still be open after its offer has ended or its price has changed.
// In that case a toast says that the offer is over, and the player keeps their money:
//
//   if (!ConnectionCheck() || !OfferCheck(!sale->IsOver())) return;
bool OfferCheck(bool isStillValid);
