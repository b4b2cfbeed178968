/*
 * Holds three sets of values: defaults, fetched and active. Fetch() fills the fetched set,
 * Activate() copies it to the active one, and the getters look in the active set, then in the
 * defaults. Fetched and active values are also written to files and read back at first use, so
 * they outlast a restart. The defaults aren't stored, so SetDefaults() is needed in each run.
 */
#include "services/RemoteConfig.h"

#include <cmath>

#include "engine/assets/Content.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/platform/Files.h"

using engine::Json;

namespace services {
namespace {

constexpr const char* remoteConfigService = "remoteConfig";
constexpr const char *fetchedFile = "remote-fetched.json", *activeFile = "remote-active.json";

struct State {
  Json defaults = Json::object(), fetched = Json::object(), active = Json::object();
  RemoteConfig::FetchInfo info;
};

std::filesystem::path StoredFile(const char* fileName) { return engine::Files::DataFolder() / fileName; }

Json ReadStored(const char* fileName) {
  // Remains an empty object if reading throws, so that a damaged file doesn't keep the game from
  // starting with its defaults.
  Json values = Json::object();
  engine::Guard("[RemoteConfig] reading", [&] { values = engine::Files::ReadJson(StoredFile(fileName)); });
  return values;
}

State& Current() {
  static State state = [] {
    State loaded;
    loaded.fetched = ReadStored(fetchedFile);
    loaded.active = ReadStored(activeFile);
    return loaded;
  }();
  return state;
}

// Takes the place of a server: returns the project's values, overridden by remote.json in the data folder, where users
// can try out others. Throws if one of the files can't be read. The previous values then stay in use.
Json ServerValues() {
  Json values = engine::ParseJson(engine::Content::Read("settings/remote.json").value_or("{}"), "settings/remote.json");
  const Json userValues = engine::Files::ReadJson(StoredFile("remote.json"));
  // Defaults count as known keys, so call SetDefaults() before Fetch() to avoid needless warnings.
  for (const auto& [key, value] : userValues.items())
    if (!values.contains(key) && !Current().defaults.contains(key))
      engine::LogWarning("[RemoteConfig] the game may never ask for \"{}\" of your remote.json: is it misspelt?", key);
  // Replaces whole values by key: an object in the user's file isn't merged with the project's
  // object of the same name.
  values.update(userValues);
  return values;
}

// An active null hides the default, and the getters treat it like an unknown key.
Json Find(std::string_view key) {
  for (const Json* values : {&Current().active, &Current().defaults})
    if (const auto found = values->find(std::string(key)); found != values->end()) return *found;
  return {};
}

[[noreturn]] void ThrowWrongType(std::string_view key, const char* wanted) {
  throw std::runtime_error("the remote value \"" + std::string(key) + "\" is not " + wanted);
}

}  // namespace

engine::Task<> RemoteConfig::SetDefaults(Json values) {
  Current().defaults = std::move(values);
  return engine::Task<>::Of({});
}

engine::Task<> RemoteConfig::Fetch() {
  const auto task = engine::Task<>::Begin();
  Answers::Later(remoteConfigService, [task](const std::string& failure) {
    FetchInfo& info = Current().info;
    try {
      if (!failure.empty()) throw std::runtime_error(failure);
      // If ServerValues() throws, the assignment doesn't take place and the earlier fetched values
      // remain.
      Current().fetched = ServerValues();
      engine::Files::WriteJson(StoredFile(fetchedFile), Current().fetched.dump());
      info = {Status::Success, Reason::Invalid, {}, engine::DateTime::UtcNow()};
      task.Complete({});
    } catch (...) {
      // Only these two fields change, so `lastFetch` still tells the time of the last success.
      info.status = Status::Failure;
      info.reason = Reason::Error;
      task.Fail(std::current_exception());
    }
  });
  return task;
}

engine::Task<bool> RemoteConfig::Activate() {
  State& state = Current();
  // Values fetched in an earlier run can be activated without a new fetch, because both sets were
  // loaded from their files.
  if (state.active == state.fetched) return engine::Task<bool>::Of(false);
  state.active = state.fetched;
  engine::Files::WriteJson(StoredFile(activeFile), state.active.dump());
  return engine::Task<bool>::Of(true);
}

const RemoteConfig::FetchInfo& RemoteConfig::Info() { return Current().info; }

std::string RemoteConfig::Text(std::string_view key) {
  const Json value = Find(key);
  if (value.is_null()) return "";
  // Other types become their JSON text, such as "3" or "true", which Flag() relies on.
  return value.is_string() ? value.get<std::string>() : value.dump();
}
double RemoteConfig::Decimal(std::string_view key) {
  const Json value = Find(key);
  if (value.is_null()) return 0;
  if (value.is_number()) return value.get<double>();
  if (value.is_string())
    if (const auto number = engine::ParseNumber(value.get_ref<const std::string&>())) return *number;
  ThrowWrongType(key, "a number");
}
// Integers and integer texts are read directly, so they keep digits that a double would lose. The
// rest goes through Decimal(): 3.0 gives 3, 2.5 throws, and an unknown key gives 0.
int64_t RemoteConfig::Whole(std::string_view key) {
  constexpr double largestExact = 9e15;  // a larger double can't represent every whole number
  const Json value = Find(key);
  if (value.is_number_integer()) return value.get<int64_t>();
  if (value.is_string())
    if (const auto number = engine::ParseInteger(value.get_ref<const std::string&>())) return *number;
  const double number = Decimal(key);
  // The limit also keeps the conversion below within the range of int64_t.
  if (number != std::floor(number) || std::abs(number) > largestExact) ThrowWrongType(key, "a whole number");
  return int64_t(number);
}
// Compares texts, so the number 1 and the text "1" are both true. Other spellings, such as "TRUE"
// or 1.0, throw.
bool RemoteConfig::Flag(std::string_view key) {
  const std::string text = Text(key);
  for (const char* yes : {"true", "True", "1", "yes", "on"})
    if (text == yes) return true;
  for (const char* no : {"false", "False", "0", "no", "off", ""})
    if (text == no) return false;
  ThrowWrongType(key, "true or false");
}

}  // namespace services
