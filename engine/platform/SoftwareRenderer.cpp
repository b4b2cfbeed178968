#include <dlfcn.h>
#include <pthread.h>

#include <cerrno>
#include <ctime>

#include "engine/platform/Window.h"

// Works around a race in Mesa's software renderer: it destroys a mutex as soon as a picture is finished, while the
// thread that has drawn it may still be unlocking that mutex. On a busy machine the thread then writes to memory that
// is already in use for something else, and the program crashes some time later. This function replaces the system's,
// for all libraries. It waits until the mutex is free. With a graphics card, it only calls the system's.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept {
  static const auto original =
      reinterpret_cast<decltype(&pthread_mutex_destroy)>(::dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
  if (!engine::Window::SoftwareRenderer()) return original(mutex);
  constexpr int maxTries = 5000;
  // Gives up after half a second in all, because the calling thread may itself hold the mutex.
  constexpr timespec pause{0, 100'000};
  for (int i = 0; i < maxTries; ++i) {
    const int taken = pthread_mutex_trylock(mutex);
    if (taken == 0) pthread_mutex_unlock(mutex);
    if (taken != EBUSY) return 0;  // the system's function would only mark it as destroyed
    nanosleep(&pause, nullptr);
  }
  return EBUSY;
}
