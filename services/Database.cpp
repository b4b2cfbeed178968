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
constexpr double lookAgainAfter = 0.25;     // seconds between looks for what other programs wrote
constexpr const char* ofPlayers = "saves";  // RootRef() in CloudFiles.h begins with it

std::vector<std::string> Steps(const std::string& path) {
  std::vector<std::string> steps = engine::Pieces(path, '/');
  std::erase(steps, "");
  return steps;
}

// The node that has a file of its own and holds this path: "saves/USER"; empty: the common file.
std::string BranchOf(const std::string& path) {
  const std::vector<std::string> steps = Steps(path);
  return steps.size() > 1 && steps.front() == ofPlayers ? steps[0] + "/" + steps[1] : "";
}

// Whether players' files lie below this path.
bool HoldsPlayers(const std::string& path) {
  const std::vector<std::string> steps = Steps(path);
  return steps.empty() || (steps.size() == 1 && steps.front() == ofPlayers);
}

}  // namespace

// Work on the files is done one after the other, away from the main thread.
struct Database::Tree : std::enable_shared_from_this<Tree> {
  using Whole = std::shared_ptr<const Json>;
  std::filesystem::path file;  // the common one; those of players lie in the folder of the same name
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
  using Seen = std::map<int, Whole>;  // by a listener's number: the file that holds its node
  Seen seen;

  // Of the jobs
  using Version = std::tuple<ino_t, time_t, long>;
  struct Loaded {
    Whole all;
    Version version;
  };
  std::map<std::string, Loaded> loaded;  // by branch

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

  std::filesystem::path Folder() const { return std::filesystem::path(file).replace_extension(); }
  std::filesystem::path FileOf(const std::string& branch) const {
    return branch.empty() ? file : Folder() / (engine::ToHex(engine::Md5(branch)) + ".json");
  }
  // Another one after each write; Version() when there is no such file.
  static Version Stored(const std::filesystem::path& file) {
    struct stat found{};
    ::stat(file.c_str(), &found);
    return {found.st_ino, found.st_mtim.tv_sec, found.st_mtim.tv_nsec};
  }
  // A file is read again only when it was written, which puts a new file in its place. A file that exists but cannot be
  // read must not count as an empty tree: the next change would lose everything in it.
  Whole Load(const std::string& branch) {
    const std::filesystem::path own = FileOf(branch);
    const bool inCommon = !branch.empty() && Stored(own) == Version();  // where earlier versions kept all players
    const Version now = Stored(inCommon ? file : own);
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
  Whole LoadFor(const std::string& path) {
    if (!HoldsPlayers(path)) return Load(BranchOf(path));
    const auto all = std::make_shared<Json>(*Load(""));
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), error)) {
      if (entry.path().extension() != ".json") continue;
      const Json one = engine::Files::ReadJson(entry.path());
      if (one.is_object() && one.contains(ofPlayers)) (*all)[ofPlayers].update(one[ofPlayers]);
    }
    return all;
  }
  static Json Node(const Json& all, const std::string& path) {
    const Json* node = &all;
    for (const std::string& step : Steps(path)) {
      const auto found = node->is_object() ? node->find(step) : node->end();
      if (!node->is_object() || found == node->end()) return {};
      node = &*found;
    }
    return *node;
  }
  // Null erases the node.
  static void Put(Json& all, const std::string& path, Json value) {
    Json* node = &all;
    const std::vector<std::string> steps = Steps(path);
    for (const std::string& step : steps) {
      if (!node->is_object()) *node = Json::object();
      if (&step == &steps.back() && value.is_null()) return void(node->erase(step));
      node = &(*node)[step];
    }
    *node = std::move(value);
  }
  enum class Keep { Nothing, OtherNodes };  // of what lies there; OtherNodes: those that the value does not name
  void Change(const std::string& path, Json value, Keep keep = Keep::Nothing) {
    if (HoldsPlayers(path)) throw std::runtime_error("a path is needed, and below \"saves\" a player");
    const std::string branch = BranchOf(path);
    // The player's own file is written before the common one forgets him: after a kill in between, his own counts.
    const bool moves = !branch.empty() && Stored(FileOf(branch)) == Version() && !Node(*Load(""), branch).is_null();
    if (Store(branch, path, std::move(value), keep) && moves) Store("", branch, {});
  }
  // Whether there was anything to change.
  bool Store(const std::string& branch, const std::string& path, Json value, Keep keep = Keep::Nothing) {
    const std::filesystem::path own = FileOf(branch);
    if (!branch.empty()) std::filesystem::create_directories(own.parent_path());
    const engine::FileLock held(own.string() + ".lock");
    const auto changed = std::make_shared<Json>(*Load(branch));
    // Erasing a node that does not exist must not create its parents, nor put them in a value's place.
    if (value.is_null() && Node(*changed, path).is_null()) return false;
    if (Json all = Node(*changed, path); keep == Keep::OtherNodes && all.is_object()) {
      all.update(value);
      value = std::move(all);
    }
    Put(*changed, path, std::move(value));
    if (!engine::Files::WriteJson(own, changed->dump())) throw std::runtime_error("the database cannot be written");
    loaded[branch] = {changed, Stored(own)};  // what this program wrote itself it need not read again
    return true;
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

  void Look() {  // at once for a new listener
    const double now = engine::Time::RealNow();
    if (looking || listeners.empty() || (now - lookedAt < lookAgainAfter && listeners.back().told)) return;
    lookedAt = now;
    looking = true;
    std::vector<std::pair<int, std::string>> wanted;
    for (const Heard& heard : listeners) wanted.emplace_back(heard.number, heard.path);
    Ask<Seen>([wanted](Tree& tree) {
      Seen found;
      for (const auto& [number, path] : wanted) found[number] = tree.LoadFor(path);
      return found;
    }).Then([self = shared_from_this(), newest = lastNumber](const engine::Task<Seen>& read) {
      self->looking = false;
      self->Tell(read.Succeeded() ? read.Value() : Seen(), read.Error(), newest);
    });
  }
  // A listener newer than `newest` waits for the next look: this one may have missed what was written before it came.
  void Tell(const Seen& all, const std::string& error, int newest) {
    const bool known = seen == all && !all.empty();  // Load gives the same object until somebody writes
    // Freeing a large tree takes longer than a frame.
    if (!known) engine::detail::RunOnPool([old = std::exchange(seen, all)] {});
    if (listeners.empty() || (known && listeners.back().told)) return;
    for (const Heard& heard : std::vector(listeners)) {
      if (heard.number > newest) break;
      const auto kept = std::find_if(listeners.begin(), listeners.end(),
                                     [&](const Heard& one) { return one.number == heard.number; });
      if (kept == listeners.end()) continue;  // an earlier listener has stopped this one
      const auto file = all.find(heard.number);
      const std::pair news(file != all.end() ? Node(*file->second, heard.path) : Json(), error);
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
  // The address names the file: with another one in the settings, players find nothing that they had stored.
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
  return tree->Ask<Json>([path](Tree& tree) { return Tree::Node(*tree.LoadFor(path), path); });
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
engine::Task<> Database::WriteTogether(const std::string& path, std::map<std::string, std::string> texts) {
  if (!tree) throw std::logic_error("this database has no saves");
  return tree->Ask<std::monostate>([path, texts = std::move(texts)](Tree& tree) {
    Json nodes = Json::object();
    for (const auto& [name, text] : texts) nodes[name] = engine::ParseJson(text, path + "/" + name);
    tree.Change(path, std::move(nodes), Tree::Keep::OtherNodes);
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
