#pragma once
#include "game/driving/progression/crates/CratesListItem.h"

// What the crates popup and the shop have in common: rows of crates, and what happens when one is pressed.
struct CrateCounter {
  // Shows the first crates of the catalogue; rows beyond them stay as they are.
  static void Fill(const std::vector<Ref<CratesListItem>>& rows, Component* owner, std::function<void(int)> onClick);
  static bool Open(int crateId);       // free of charge if that is due, else for keys; false: too few keys
  static void OfferKeys(int crateId);  // as many as are missing
};
