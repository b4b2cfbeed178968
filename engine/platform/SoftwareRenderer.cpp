#include <pthread.h>

#include <cerrno>
#include <ctime>

// Mesa's software renderer throws a lock away as soon as a picture is done, while the thread that has drawn it may
// still be about to open it. On a crowded machine that thread then writes into memory that somebody else has by now,
// and the program dies of it some time later. Libraries find this function before the system's: it waits for that
// thread.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept {
  constexpr int mostTries = 5000;
  constexpr timespec pause{0, 100'000};  // half a second in all: who throws away what he holds himself goes on, too
  for (int i = 0; i < mostTries; ++i) {
    const int taken = pthread_mutex_trylock(mutex);
    if (taken == 0) pthread_mutex_unlock(mutex);
    if (taken != EBUSY) return 0;  // the system's only marks it as gone
    nanosleep(&pause, nullptr);
  }
  return EBUSY;
}
