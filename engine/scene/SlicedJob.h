#pragma once
#include <functional>
#include <memory>

namespace engine {

// A long job on the main thread that is spread over several frames. It has its own stack, so that YieldPoint() can
// suspend it anywhere once its time in the frame is used up. Outside of such a job, YieldPoint() does nothing.
class SlicedJob {
 public:
  explicit SlicedJob(std::function<void()> work);  // `work` must catch its own exceptions
  ~SlicedJob();
  bool Continue(float milliseconds);  // returns true once the work is done
  static void YieldPoint();  // never call it with a lock held or in a catch block, since other code runs in between
  // Set while something covers the whole screen, so that long frames don't matter.
  static inline bool screenCovered = false;

  // While one of these exists, YieldPoint() doesn't suspend: for handlers and other code that must not be interrupted.
  struct Uninterrupted {
    Uninterrupted();
    ~Uninterrupted();
  };

 private:
  struct Stack;
  std::unique_ptr<Stack> stack;
};

}  // namespace engine
