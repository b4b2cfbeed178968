#include "services/Database.h"

#include <sys/stat.h>

#include <deque>

#include "engine/base/Crypto.h"
#include "engine/base/Time.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"

using engine::Json;

namespace services {
namespace {

constexpr const char* databaseService = "database";
constexpr double lookAgainAfter = 0.25;  // seconds between looks for what other programs wrote

std::vector<std::string> Steps(const std::string& path) {
  std::vector<std::string> steps;
  for (size_t start = 0; start <= path.size();) {
    const size_t end = std::min(path.find('/', start), path.size());
    if (end > start) steps.push_back(path.substr(start, end - start));
    start = end + 1;
  }
  return steps;
}

}  // namespace

// Work on the file is done one after the other, away from the main thread.
struct Database::Tree : std::enable_shared_from_this<Tree> {
  using Whole = std::shared_ptr<const Json>;
  std::filesystem::path file;
  std::mutex lock;
  std::deque<std::function<void()>> jobs;
  bool working = false, online = true;

  struct Heard {
    int number;
    std::string path;
    Listener listener;
    std::optional<std::pair<Json, std::string>> told;  // value and error
  };
  // Of the main thread
  std::vector<Heard> listeners;
  int lastNumber = 0;
  double lookedAt = 0;
  bool looking = false;
  Whole seen;

  // Of the jobs
  Whole loaded;
  using Version = std::tuple<ino_t, time_t, long>;
  Version version;

  void Do(std::function<void()> job) {
    std::lock_guard guard(lock);
    jobs.push_back(std::move(job));
    Start();
  }
  void Start() {  // with the lock held
    if (working || !online || jobs.empty()) return;
    working = true;
    engine::detail::RunOnPool([self = shared_from_this()] { self->Work(); });
  }
  void Work() {
    std::unique_lock guard(lock);
    while (online && !jobs.empty()) {
      const std::function<void()> job = std::move(jobs.front());
      jobs.pop_front();
      guard.unlock();
      engine::Guard("[Database]", job);
      guard.lock();
    }
    working = false;
  }

  Version Stored() const {
    struct stat found {};
    ::stat(file.c_str(), &found);
    return {found.st_ino, found.st_mtim.tv_sec, found.st_mtim.tv_nsec};
  }
  // The file is read again only when somebody has written it, which puts a new one in its place. One that is there but
  // cannot be read is no empty tree: the next change would lose all others.
  Whole Load() {
    const Version now = Stored();
    if (loaded && now == version) return loaded;
    loaded = std::make_shared<Json>(engine::Files::ReadJson(file));
    version = now;
    return loaded;
  }
  Json Node(const Json& all, const std::string& path) const {
    const Json* node = &all;
    for (const std::string& step : Steps(path)) {
      const auto found = node->is_object() ? node->find(step) : node->end();
      if (!node->is_object() || found == node->end()) return {};
      node = &*found;
    }
    return *node;
  }
  void Change(const std::string& path, Json value) {
    const engine::FileLock held(file.string() + ".lock");
    const auto changed = std::make_shared<Json>(*Load());
    Json& all = *changed;
    if (value.is_null() && Node(all, path).is_null()) return;  // the way there is not made, nor put in a value's place
    Json* node = &all;
    const std::vector<std::string> steps = Steps(path);
    if (steps.empty()) throw std::runtime_error("a path is needed");
    for (const std::string& step : steps) {
      if (!node->is_object()) *node = Json::object();
      if (&step == &steps.back() && value.is_null()) {
        node->erase(step);
        break;
      }
      node = &(*node)[step];
    }
    if (!value.is_null()) *node = std::move(value);
    if (!engine::Files::WriteJson(file, all.dump())) throw std::runtime_error("the database cannot be written");
    loaded = changed;  // what this program wrote itself it need not read again
    version = Stored();
  }

  template <class T>
  engine::Task<T> Ask(std::function<T(Tree&)> work, const char* call = databaseService) {
    const auto task = engine::Task<T>::Begin();
    Answers::Later(call, [self = shared_from_this(), task, work = std::move(work)](const std::string& failure) {
      if (!failure.empty()) return void(task.Fail(failure));
      self->Do([self, task, work] {
        try {
          task.Complete(work(*self));
        } catch (...) {
          task.Fail(std::current_exception());
        }
      });
    });
    return task;
  }

  void Look() {
    const double now = engine::Time::RealNow();
    if (looking || listeners.empty() || (now - lookedAt < lookAgainAfter && listeners.back().told)) return;
    lookedAt = now;
    looking = true;
    Ask<Whole>([](Tree& tree) {
      return tree.Load();
    }).Then([self = shared_from_this(), newest = lastNumber](const engine::Task<Whole>& read) {
      self->looking = false;
      self->Tell(read.Succeeded() ? read.Value() : nullptr, read.Error(), newest);
    });
  }
  // Who came after `newest` waits for the next look: this one may have missed what was written before he came.
  void Tell(const Whole& all, const std::string& error, int newest) {
    const bool known = std::exchange(seen, all) == all && all;
    if (listeners.empty() || (known && listeners.back().told)) return;
    for (const Heard& heard : std::vector(listeners)) {
      if (heard.number > newest) break;
      const auto kept = std::find_if(listeners.begin(), listeners.end(),
                                     [&](const Heard& one) { return one.number == heard.number; });
      if (kept == listeners.end()) continue;  // an earlier one has stopped it
      const std::pair news(all ? Node(*all, heard.path) : Json(), error);
      if (kept->told == news) continue;
      kept->told = news;
      engine::Guard("[Database] listener", [&] { heard.listener(news.first, news.second); });
    }
  }
};

namespace {

std::map<std::string, std::unique_ptr<Database>>& Databases() {
  static std::map<std::string, std::unique_ptr<Database>> all;
  return all;
}
std::map<std::string, Database::Maker>& Makers() {
  static std::map<std::string, Database::Maker> all;
  return all;
}

}  // namespace

Database::Database(const std::string& address) : tree(std::make_shared<Tree>()) {
  tree->file = engine::Files::SharedFolder() / ("database-" + engine::ToHex(engine::Md5(address)) + ".json");
}

Database& Database::At(const std::string& address) {
  static const engine::AtFrame look(engine::FramePhase::Begin, [] {
    for (const auto& [known, database] : Databases())
      if (database->tree) database->tree->Look();
  });
  auto& database = Databases()[address];
  for (const auto& [beginning, maker] : Makers())
    if (!database && address.starts_with(beginning)) database = maker();
  if (!database) database.reset(new Database(address));
  return *database;
}

void Database::Provide(const std::string& beginning, Maker maker) { Makers()[beginning] = std::move(maker); }

engine::Task<Json> Database::Read(const std::string& path) {
  return tree->Ask<Json>([path](Tree& tree) { return tree.Node(*tree.Load(), path); });
}
engine::Task<> Database::Write(const std::string& path, Json value) {
  return tree->Ask<std::monostate>([path, value = std::move(value)](Tree& tree) {
    tree.Change(path, value);
    return std::monostate();
  });
}
engine::Task<> Database::WriteText(const std::string& path, std::string json) {
  return tree->Ask<std::monostate>([path, json = std::move(json)](Tree& tree) {
    tree.Change(path, engine::ParseJson(json, path));
    return std::monostate();
  });
}
engine::Task<> Database::Delete(const std::string& path) {
  const auto erase = [path](Tree& tree) {
    tree.Change(path, {});
    return std::monostate();
  };
  return tree->Ask<std::monostate>(erase, "database.delete");
}

int Database::Listen(const std::string& path, Listener listener) {
  tree->listeners.push_back({++tree->lastNumber, path, std::move(listener), {}});
  return tree->lastNumber;
}
void Database::StopListening(int number) {
  std::erase_if(tree->listeners, [&](const Tree::Heard& heard) { return heard.number == number; });
}
void Database::GoOnline() {
  std::lock_guard guard(tree->lock);
  tree->online = true;
  tree->Start();
}
void Database::GoOffline() {
  std::lock_guard guard(tree->lock);
  tree->online = false;
}

}  // namespace services
