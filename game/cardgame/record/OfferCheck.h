#pragma once

// Comes before every price that is taken. A window may stay open while what it sells ends, or comes to cost something
// else; whoever presses then is told so, and keeps his money:
//
//   if (!ConnectionCheck() || !OfferCheck(!sale->IsOver())) return;
bool OfferCheck(bool asShown);
