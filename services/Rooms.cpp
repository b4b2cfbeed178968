/*
 * Reports each call to NotBuilt(). Calls that return a task get one that has already failed.
 */
#include "services/Rooms.h"

namespace services {
namespace {

// Failing the task lets waiting code go on with an error, such as "Rooms::Join is not built",
// instead of waiting forever.
template <class T>
engine::Task<T> Missing(const char* what) {
  engine::NotBuilt(what);
  const auto task = engine::Task<T>::Begin();
  task.Fail(std::string(what) + " is not built");
  return task;
}

}  // namespace

engine::Task<bool> Rooms::Connect(const std::string&, const std::string&) { return Missing<bool>("Rooms::Connect"); }
void Rooms::Disconnect() { engine::NotBuilt("Rooms::Disconnect"); }
engine::Task<RoomInfo> Rooms::Join(const std::string&) { return Missing<RoomInfo>("Rooms::Join"); }
engine::Task<RoomInfo> Rooms::Create(const std::string&, RoomInfo) { return Missing<RoomInfo>("Rooms::Create"); }
void Rooms::Leave() { engine::NotBuilt("Rooms::Leave"); }

}  // namespace services
