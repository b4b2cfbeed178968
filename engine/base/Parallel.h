#pragma once
#include <functional>

namespace engine {

// Calls work(0) … work(count − 1) on all cores and returns when all are done. The caller works too. For short, even
// jobs that throw nothing; one that may block belongs into a Task.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace engine
