#include "services/Database.h"

#include <sys/stat.h>

#include <deque>

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/base/Time.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"

using engine::Json;

namespace services {
namespace {

constexpr const char* databaseService = "database";
constexpr double pollInterval = 0.25;  // seconds between checks for changes by other programs

std::vector<std::string> Steps(const std::string& path) {
  std::vector<std::string> steps = engine::SplitAt(path, '/');
  std::erase(steps, "");
  return steps;
}

// The node with a file of its own that contains this path: "saves/USER". Empty for paths in the common file.
std::string BranchOf(const std::string& path) {
  const std::vector<std::string> steps = Steps(path);
  return steps.size() > 1 && steps.front() == Database::saves ? steps[0] + "/" + steps[1] : "";
}

// Whether this path contains players who have their own files.
bool HoldsPlayers(const std::string& path) {
  const std::vector<std::string> steps = Steps(path);
  return steps.empty() || (steps.size() == 1 && steps.front() == Database::saves);
}

using Snapshot = std::shared_ptr<const Json>;

// Runs jobs on another thread, one at a time. While offline, they wait.
class JobQueue : public std::enable_shared_from_this<JobQueue> {
 public:
  void Add(std::function<void()> job) {
    std::lock_guard guard(lock);
    jobs.push_back(std::move(job));
    Start();
  }
  void SetOnline(bool on) {
    std::lock_guard guard(lock);
    online = on;
    Start();
  }

 private:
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

  std::mutex lock;
  std::deque<std::function<void()>> jobs;
  bool working = false, online = true;
};

// The files of a database. Only used by jobs, except for Node().
class TreeFiles {
 public:
  explicit TreeFiles(std::filesystem::path common) : common(std::move(common)) {}

  static Json Node(const Json& all, const std::string& path) {
    const Json* node = &all;
    for (const std::string& step : Steps(path)) {
      const auto found = node->find(step);
      if (found == node->end()) return {};  // also if the node isn't an object
      node = &*found;
    }
    return *node;
  }
  // Returns the content of the file that contains this path, or of all files if the path contains players.
  Snapshot LoadFor(const std::string& path) {
    if (!HoldsPlayers(path)) return Load(BranchOf(path));
    const auto all = std::make_shared<Json>(*Load(""));
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), error)) {
      if (entry.path().extension() != ".json") continue;
      const Json one = engine::Files::ReadJson(entry.path());
      if (one.is_object() && one.contains(Database::saves)) (*all)[Database::saves].update(one[Database::saves]);
    }
    return all;
  }
  // What to keep of the old value. OtherNodes: nodes that the new value doesn't contain.
  enum class Keep { Nothing, OtherNodes };
  void Change(const std::string& path, Json value, Keep keep = Keep::Nothing) {
    if (HoldsPlayers(path)) throw std::runtime_error("a path is needed, and below \"saves\" a player");
    const std::string branch = BranchOf(path);
    // Earlier versions stored all players in the common file. Moves such a player to a file of their own, which is
    // written first, because it takes precedence if the program is killed in between.
    const bool hasFile = VersionOf(FileOf(branch)) != Version();
    const bool movesPlayer = !branch.empty() && !hasFile && !Node(*Load(""), branch).is_null();
    const bool deletesPlayer = path == branch && value.is_null();
    const bool hasChanged = Store(branch, path, std::move(value), keep);
    if (hasChanged && movesPlayer) Store("", branch, {});  // deletes the old copy
    // The previous version of the file still contains everything.
    if (deletesPlayer) engine::Files::Delete(FileOf(branch).string() + ".old");
  }

 private:
  using Version = std::tuple<ino_t, time_t, long>;
  struct Loaded {
    Snapshot all;
    Version version;
  };

  std::filesystem::path Folder() const { return std::filesystem::path(common).replace_extension(); }
  std::filesystem::path FileOf(const std::string& branch) const {
    return branch.empty() ? common : Folder() / (engine::ToHex(engine::Md5(branch)) + ".json");
  }
  // Changes with each write. Version() if there is no such file.
  static Version VersionOf(const std::filesystem::path& file) {
    struct stat found{};
    ::stat(file.c_str(), &found);
    return {found.st_ino, found.st_mtim.tv_sec, found.st_mtim.tv_nsec};
  }
  // Only reads a file again if it has been replaced, which every write does. Throws if the file exists but can't be
  // read. If it counted as an empty tree, the next change would delete everything in it.
  Snapshot Load(const std::string& branch) {
    const std::filesystem::path own = FileOf(branch);
    const bool inCommon = !branch.empty() && VersionOf(own) == Version();  // earlier versions stored all players there
    const Version now = VersionOf(inCommon ? common : own);
    Loaded& known = loaded[branch];
    if (known.all && now == known.version) return known.all;
    const auto read = std::make_shared<Json>();
    if (!inCommon)
      *read = engine::Files::ReadJson(own);
    else if (Json node = Node(*Load(""), branch); !node.is_null())
      Put(*read, branch, std::move(node));
    known = {read, now};
    return read;
  }
  // Deletes the node if the value is null.
  static void Put(Json& all, const std::string& path, Json value) {
    Json* node = &all;
    const std::vector<std::string> steps = Steps(path);
    for (const std::string& step : steps) {
      if (!node->is_object()) *node = Json::object();
      const bool isLast = &step == &steps.back();
      if (isLast && value.is_null()) return void(node->erase(step));
      node = &(*node)[step];
    }
    *node = std::move(value);
  }
  // Returns false if the value is null, and there is no node to delete.
  bool Store(const std::string& branch, const std::string& path, Json value, Keep keep = Keep::Nothing) {
    const std::filesystem::path own = FileOf(branch);
    if (!branch.empty()) std::filesystem::create_directories(own.parent_path());
    const engine::FileLock held(own.string() + ".lock");
    const auto changed = std::make_shared<Json>(*Load(branch));
    Json old = Node(*changed, path);
    // Put() would create the parents of a missing node, and overwrite a value in their place.
    if (value.is_null() && old.is_null()) return false;
    if (keep == Keep::OtherNodes && old.is_object()) {
      old.update(value);
      value = std::move(old);
    }
    Put(*changed, path, std::move(value));
    if (!engine::Files::WriteJson(own, changed->dump())) throw std::runtime_error("the database cannot be written");
    loaded[branch] = {changed, VersionOf(own)};  // so that this program doesn't have to read its own changes
    return true;
  }

  const std::filesystem::path common;    // players' files are in a folder of the same name
  std::map<std::string, Loaded> loaded;  // by branch
};

}  // namespace

struct Database::Tree : std::enable_shared_from_this<Tree> {
  TreeFiles files;
  const std::shared_ptr<JobQueue> queue = std::make_shared<JobQueue>();
  explicit Tree(std::filesystem::path file) : files(std::move(file)) {}

  template <class T>
  engine::Task<T> Ask(std::function<T(TreeFiles&)> work, const char* call = databaseService) {
    const auto task = engine::Task<T>::Begin();
    Answers::Later(call, [self = shared_from_this(), task, work = std::move(work)](const std::string& failure) {
      if (!failure.empty()) return void(task.Fail(failure));
      self->queue->Add([self, task, work] {
        try {
          task.Complete(work(self->files));
        } catch (...) {
          task.Fail(std::current_exception());
        }
      });
    });
    return task;
  }

  // The rest is only used on the main thread
  struct Subscription {
    std::string path;
    Listener listener;
    std::optional<std::pair<Json, std::string>> reported;  // the last value and error that the listener got
  };
  std::map<int, Subscription> listeners;  // by number
  int lastNumber = 0;
  double lastPoll = 0;
  bool polling = false;
  using Paths = std::map<int, std::string>;   // of the nodes, by the listener's number
  using Snapshots = std::map<int, Snapshot>;  // the files that contain them
  Snapshots snapshots;

  bool HasNewListener() const {
    return std::ranges::any_of(listeners, [](const auto& entry) { return !entry.second.reported; });
  }
  void Poll() {  // called in each frame
    const double now = engine::Time::RealNow();
    const bool isDue = now - lastPoll >= pollInterval || HasNewListener();
    if (polling || listeners.empty() || !isDue) return;
    lastPoll = now;
    polling = true;
    Paths wanted;
    for (const auto& [number, subscription] : listeners) wanted[number] = subscription.path;
    Ask<Snapshots>([wanted](TreeFiles& files) {
      Snapshots found;
      for (const auto& [number, path] : wanted) found[number] = files.LoadFor(path);
      return found;
    }).Then([self = shared_from_this(), wanted](const engine::Task<Snapshots>& read) {
      self->polling = false;
      self->Notify(read.Succeeded() ? read.Value() : Snapshots(), read.Error(), wanted);
    });
  }
  void Notify(const Snapshots& all, const std::string& error, const Paths& wanted) {
    // Load() returns the same snapshot until the file changes.
    if (snapshots == all && !all.empty() && !HasNewListener()) return;
    // Frees the old trees on another thread, because that takes longer than a frame.
    engine::detail::RunOnPool([old = std::exchange(snapshots, all)] {});
    for (const auto& [number, path] : wanted) {
      const auto found = listeners.find(number);
      if (found == listeners.end()) continue;  // it has been removed, perhaps by an earlier listener
      Subscription& subscription = found->second;
      const auto file = all.find(number);
      const std::pair news(file != all.end() ? TreeFiles::Node(*file->second, path) : Json(), error);
      if (subscription.reported == news) continue;
      subscription.reported = news;
      engine::Guard("[Database] listener", [&] { subscription.listener(news.first, news.second); });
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

// The address determines the file name. If it changes in the settings, players lose everything that they have stored.
Database::Database(const std::string& address)
    : tree(std::make_shared<Tree>(engine::Files::SharedFolder() /
                                  ("database-" + engine::ToHex(engine::Md5(address)) + ".json"))) {}

Database& Database::At(const std::string& address) {
  static const engine::AtFrame poll(engine::FramePhase::Begin, [] {
    for (const auto& [known, database] : Databases())
      if (database->tree) database->tree->Poll();
  });
  auto& database = Databases()[address];
  for (const auto& [beginning, maker] : Makers())
    if (!database && address.starts_with(beginning)) database = maker();
  if (!database) database.reset(new Database(address));
  return *database;
}

void Database::Provide(const std::string& beginning, Maker maker) { Makers()[beginning] = std::move(maker); }

engine::Task<Json> Database::Read(const std::string& path) {
  return tree->Ask<Json>([path](TreeFiles& files) { return TreeFiles::Node(*files.LoadFor(path), path); });
}
engine::Task<> Database::Write(const std::string& path, Json value) {
  return tree->Ask<std::monostate>([path, value = std::move(value)](TreeFiles& files) {
    files.Change(path, value);
    return std::monostate();
  });
}
engine::Task<> Database::WriteText(const std::string& path, std::string json) {
  return tree->Ask<std::monostate>([path, json = std::move(json)](TreeFiles& files) {
    files.Change(path, engine::ParseJson(json, path));
    return std::monostate();
  });
}
engine::Task<> Database::WriteTogether(const std::string& path, std::map<std::string, std::string> texts) {
  if (!tree) throw std::logic_error("this database has no saves");
  return tree->Ask<std::monostate>([path, texts = std::move(texts)](TreeFiles& files) {
    Json nodes = Json::object();
    for (const auto& [name, text] : texts) nodes[name] = engine::ParseJson(text, path + "/" + name);
    files.Change(path, std::move(nodes), TreeFiles::Keep::OtherNodes);
    return std::monostate();
  });
}
engine::Task<> Database::Delete(const std::string& path) {
  const auto erase = [path](TreeFiles& files) {
    files.Change(path, {});
    return std::monostate();
  };
  return tree->Ask<std::monostate>(erase, "database.delete");
}

int Database::Listen(const std::string& path, Listener listener) {
  tree->listeners[++tree->lastNumber] = {path, std::move(listener), {}};
  return tree->lastNumber;
}
void Database::StopListening(int number) { tree->listeners.erase(number); }
void Database::GoOnline() { tree->queue->SetOnline(true); }
void Database::GoOffline() { tree->queue->SetOnline(false); }

}  // namespace services
