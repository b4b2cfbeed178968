#pragma once
#include <functional>

namespace engine {

// Calls work(0) … work(count − 1) on all cores and returns when all are done; when some failed, it throws what the
// first of them threw. The caller works too. For short jobs of similar length; one that may block belongs in a Task.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace engine
