#pragma once
#include "game/driving/progression/crates/CratesListItem.h"

// Used by the crates popup and by the shop: fills a list of crates, and handles a press on one of them.
struct CratesList {
  // Shows one crate per row. If there are more rows than crates, the rest stay as they are.
  static void Fill(const std::vector<Ref<CratesListItem>>& rows, Component* owner, std::function<void(int)> onClick);
  static bool Open(int crateId);       // free if possible, otherwise for keys; returns false if there are too few keys
  static void OfferKeys(int crateId);  // opens the popup that sells the missing keys
};
