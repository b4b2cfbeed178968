#include <pthread.h>

#include <cerrno>
#include <ctime>

// Works around a race in Mesa's software renderer: it destroys a mutex as soon as a picture is finished, while the
// thread that has drawn it may still be unlocking that mutex. On a busy machine the thread then writes to memory that
// is already in use for something else, and the program crashes some time later. This function replaces the system's,
// for all libraries, and waits until the mutex is free.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept {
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
