#pragma once
#include <functional>

namespace engine {

// Calls work(0) … work(count − 1) on all cores and returns when all are done; then the first that failed throws. The
// caller works too. For short, even jobs; one that may block belongs into a Task.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace engine
