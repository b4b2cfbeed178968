#pragma once

// Slows down, stops or speeds up game time. Make it a member of a window, so that time continues however that window is
// closed. Of several holds, the slowest counts. Other code should not set Time::scale.
//
//   TimeHold hold;                                        // in the class
//   void OnEnable() override { hold.Hold(); }
//   void OnDisable() override { hold.Release(); }
class TimeHold {
 public:
  TimeHold() = default;
  ~TimeHold() { Release(); }
  TimeHold(const TimeHold&) : TimeHold() {}  // a copied window doesn't hold anything yet
  TimeHold& operator=(const TimeHold&) { return *this; }

  void Hold(float speed = 0);  // 0 stops the clock, 0.2 is slow motion, 3 a time lapse; a second call changes the speed
  void Release();
  bool Holding() const;
};
