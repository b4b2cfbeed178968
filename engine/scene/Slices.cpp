#include "engine/scene/Slices.h"

#include <sys/mman.h>
#include <ucontext.h>

#include "engine/base/Time.h"

namespace engine {
namespace {

constexpr size_t stackSize = 16 << 20;  // only what is touched takes memory

int whole = 0;  // how many Whole live

}  // namespace

struct Slices::Stack {
  std::function<void()> work;
  ucontext_t frame{}, inside{};
  void* memory = nullptr;
  double until = 0;  // real time
  bool ended = false;

  static inline Stack* running = nullptr;
  static void Begin() {
    Stack& self = *running;
    self.work();
    self.ended = true;
    ::swapcontext(&self.inside, &self.frame);  // never comes back
  }
};

Slices::Slices(std::function<void()> work) : stack(std::make_unique<Stack>()) {
  stack->work = std::move(work);
  stack->memory =
      ::mmap(nullptr, stackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (stack->memory == MAP_FAILED) return;
  ::getcontext(&stack->inside);
  stack->inside.uc_stack.ss_sp = stack->memory;
  stack->inside.uc_stack.ss_size = stackSize;
  ::makecontext(&stack->inside, Stack::Begin, 0);
}

// What stands on the stack of work that has not ended is never destroyed. Only the end of the program may leave such
// work.
Slices::~Slices() {
  if (stack->memory != MAP_FAILED) ::munmap(stack->memory, stackSize);
}

// Without memory for a stack, or when one piece of such work begins another, it is done at once.
bool Slices::Continue(float milliseconds) {
  if (stack->ended) return true;
  if (stack->memory == MAP_FAILED || Stack::running) {
    stack->work();
    return stack->ended = true;
  }
  stack->until = Time::RealNow() + double(milliseconds) / 1000;
  Stack::running = stack.get();
  ::swapcontext(&stack->frame, &stack->inside);
  Stack::running = nullptr;
  return stack->ended;
}

void Slices::Point() {
  Stack* const now = Stack::running;
  if (now && !whole && Time::RealNow() > now->until) ::swapcontext(&now->inside, &now->frame);
}

Slices::Whole::Whole() { ++whole; }
Slices::Whole::~Whole() { --whole; }

}  // namespace engine
