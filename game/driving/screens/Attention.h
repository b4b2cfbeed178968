#pragma once

// What the player is busy with. Whatever comes by itself asks here whether it may.
struct Attention {
  static bool OnCountdown();  // or on other large words across the road
  static bool OnWindow();     // wherever he is
  static bool OnNotice();     // of GenericInfoManager
  static bool OnRoad();       // in a mission or a race, paused or not; in free roaming only while he steers
  static bool Free() { return !OnCountdown() && !OnWindow() && !OnNotice() && !OnRoad(); }
};
