#include "engine/scene/SlicedJob.h"

#include <sys/mman.h>
#include <ucontext.h>

#include "engine/base/Time.h"

namespace engine {
namespace {

constexpr size_t stackSize = 16 << 20;  // only pages that are used take up memory

int uninterrupted = 0;  // number of existing Uninterrupted objects

}  // namespace

struct SlicedJob::Stack {
  std::function<void()> work;
  ucontext_t mainContext{}, workContext{};
  void* memory = nullptr;
  double deadline = 0;  // real time
  bool ended = false;

  static inline Stack* running = nullptr;
  static void Begin() {
    Stack& self = *running;
    self.work();
    self.ended = true;
    ::swapcontext(&self.workContext, &self.mainContext);  // never returns
  }
};

SlicedJob::SlicedJob(std::function<void()> work) : stack(std::make_unique<Stack>()) {
  stack->work = std::move(work);
  stack->memory =
      ::mmap(nullptr, stackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (stack->memory == MAP_FAILED) return;
  ::getcontext(&stack->workContext);
  stack->workContext.uc_stack.ss_sp = stack->memory;
  stack->workContext.uc_stack.ss_size = stackSize;
  ::makecontext(&stack->workContext, Stack::Begin, 0);
}

// Destructors of objects on the stack of unfinished work never run. This is only acceptable when the program ends.
SlicedJob::~SlicedJob() {
  if (stack->memory != MAP_FAILED) ::munmap(stack->memory, stackSize);
}

// Does all the work at once if there is no memory for a stack, or if it is called from inside other sliced work.
bool SlicedJob::Continue(float milliseconds) {
  if (stack->ended) return true;
  if (stack->memory == MAP_FAILED || Stack::running) {
    stack->work();
    stack->ended = true;
    return true;
  }
  stack->deadline = Time::RealNow() + double(milliseconds) / 1000;
  Stack::running = stack.get();
  ::swapcontext(&stack->mainContext, &stack->workContext);
  Stack::running = nullptr;
  return stack->ended;
}

void SlicedJob::YieldPoint() {
  Stack* const current = Stack::running;
  if (current && !uninterrupted && Time::RealNow() > current->deadline)
    ::swapcontext(&current->workContext, &current->mainContext);
}

SlicedJob::Uninterrupted::Uninterrupted() { ++uninterrupted; }
SlicedJob::Uninterrupted::~Uninterrupted() { --uninterrupted; }

}  // namespace engine
