#pragma once

// The screen that is shown. Only the first four values are ever set.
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
