#pragma once
#include <functional>

namespace engine {

// All game state belongs to the main thread. Other threads pass their results to it with PostToMain(). The work runs at
// the beginning of the next frame, in the order in which it was posted.
void PostToMain(std::function<void()> work);
bool OnMainThread();
void RunPostedWork();  // called every frame
void ClearPostedWork();

}  // namespace engine
