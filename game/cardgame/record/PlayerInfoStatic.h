#pragma once

// A card as the catalogue describes it, the same for everybody.
struct PlayerInfoStatic {
  int id = 0;
};
