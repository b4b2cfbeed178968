#pragma once
#include <functional>

namespace engine {

// Calls work(0) … work(count − 1) on all cores, including the calling thread, and returns when all are done. If any
// calls throw, it rethrows the exception of the one with the lowest number. For short jobs of similar length; use a
// Task for jobs that may block.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace engine
