#pragma once

// Which screen the player sees. Only the first four are ever set.
enum class UIState {
  GARAGE,
  CURRENCY_SHOP,
  MISSION_SCREEN,
  GAMEPLAY,
  PAUSE_MENU,
  TIMEOUT,
  MISSION_SUCCESS,
  MISSION_FAIL
};
