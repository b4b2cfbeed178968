#pragma once
#include <functional>

namespace engine {

// All game state belongs to the main thread. Others hand their results over with PostToMain, from any thread; the work
// runs at the beginning of the next frame, in the order it was posted.
void PostToMain(std::function<void()> work);
bool OnMainThread();
void RunPostedWork();  // called in each frame
void ForgetPostedWork();

}  // namespace engine
