#pragma once

// While an object of this class exists, chests show their contents directly, without the opening screen.
class SkipChestOpening {
 public:
  static bool IsActive();
  SkipChestOpening();
  ~SkipChestOpening();
  SkipChestOpening(const SkipChestOpening&) = delete;
  SkipChestOpening& operator=(const SkipChestOpening&) = delete;

 private:
  int previous;
};
