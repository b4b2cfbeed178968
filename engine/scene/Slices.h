#pragma once
#include <functional>
#include <memory>

namespace engine {

// Long work on the main thread that gives way whenever its share of a frame is used up, and goes on in the next one. It
// has a stack of its own and may be interrupted wherever it calls Point(), which costs nothing in other code.
class Slices {
 public:
  explicit Slices(std::function<void()> work);  // which catches its own failures
  ~Slices();
  bool Continue(float milliseconds);  // true once it has ended
  static void Point();                // with no lock held and outside of any `catch`, since other code runs meanwhile
  static inline bool unseen = false;  // something hides the whole screen: nobody minds a long frame

  // While one lives, Point() does not interrupt: for handlers and other code that must run in one piece.
  struct Whole {
    Whole();
    ~Whole();
  };

 private:
  struct Stack;
  std::unique_ptr<Stack> stack;
};

}  // namespace engine
