#include "engine/base/Parallel.h"

#include <gtest/gtest.h>

#include <atomic>

TEST(ParallelFor, ThrowsTheFirstErrorAfterAllWorkIsDone) {
  for (int round = 0; round < 50; ++round) {
    std::atomic<int> done = 0;
    try {
      engine::ParallelFor(100, [&](int i) {
        ++done;
        if (i % 10 == 7) throw std::runtime_error("number " + std::to_string(i));
      });
      FAIL() << "nothing was thrown";
    } catch (const std::runtime_error& error) {
      ASSERT_STREQ(error.what(), "number 7");
    }
    ASSERT_EQ(done, 100);
  }
}
