#pragma once

// What the player is busy with. Whatever comes by itself asks here whether it may.
struct Attention {
  static bool OnCountdown();  // or on other large words across the road
  static bool OnWindow();     // wherever he is
  static bool OnNotice();     // a message or a finished quest
  static bool OnRoad();       // or on his way there, paused or not; in free roaming only while he steers
  static bool Free();         // and he sees the game, not its loading screen
};
