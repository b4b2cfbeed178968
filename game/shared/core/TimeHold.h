#pragma once

// Slows the game's clock, stops it or hurries it, for as long as a caller needs that. A window has one as a member:
// time runs again however that window is closed. Of several holds the slowest counts. Other code should leave
// Time::scale alone.
//
//   TimeHold hold;                                        // in the class
//   void OnEnable() override { hold.Hold(); }
//   void OnDisable() override { hold.Release(); }
class TimeHold {
 public:
  TimeHold() = default;
  ~TimeHold() { Release(); }
  TimeHold(const TimeHold&) : TimeHold() {}  // a copied window holds nothing yet
  TimeHold& operator=(const TimeHold&) { return *this; }

  void Hold(float speed = 0);  // 0 stops the clock, 0.2 is slow motion, 3 a time lapse; a second call changes the speed
  void Release();
  bool Holding() const;
};
