#include "game/shared/liveevents/dailygoals/DailyGoalConfig.h"

#include "engine/base/Format.h"

namespace StandardModules::DailyGoals {
namespace {

// Accepts numbers written as strings, and truncates fractions where an integer is expected. Anything else in place of a
// number is an error.
class GoalReader : public ReadContext {
 public:
  explicit GoalReader(Nulls onNull) { nulls = onNull; }
  std::optional<Json> Convert(const Json& json, Json::value_t kind) override {
    if (json.type() == kind) return {};
    if (kind == Json::value_t::string) return json.is_null() ? Json("") : Json(TextOf(json));
    if (kind == Json::value_t::boolean) return !json.is_null() && LowerCase(TextOf(json)) != "false";
    std::optional<double> number;
    if (json.is_number()) number = json.get<double>();
    if (json.is_string()) number = ParseNumber(json.get_ref<const std::string&>());
    if (!number) throw std::runtime_error("expected a number, found " + json.dump());
    if (kind == Json::value_t::number_float) return Json(*number);
    constexpr double maxInteger = 9e18;
    if (std::abs(*number) > maxInteger) throw std::runtime_error(json.dump() + " does not fit");
    return Json(int64_t(*number));
  }
  static std::string TextOf(const Json& json) { return json.is_string() ? json.get<std::string>() : json.dump(); }
};

// Missing fields keep their values. With Nulls::Ignore, null counts as missing, too.
template <class T>
void ReadFields(const Json& json, T& record, ReadContext::Nulls onNull = ReadContext::Nulls::Read) {
  GoalReader reader(onNull);
  ReadValue(json, record, reader);
  if (!reader.errors.empty()) throw std::runtime_error(reader.errors[0]);
}

const Json nothing;
// Returns the field if it has this type, and null otherwise.
const Json& Part(const Json& record, const char* key, Json::value_t kind) {
  const auto found = record.is_object() ? record.find(key) : record.end();
  return found != record.end() && found->type() == kind ? *found : nothing;
}
const Json& ListIn(const Json& record, const char* key) { return Part(record, key, Json::value_t::array); }
const Json& RecordIn(const Json& record, const char* key) { return Part(record, key, Json::value_t::object); }

template <class T>
void ReadList(const Json& list, std::vector<T>& items) {
  for (const Json& entry : list) ReadFields(entry, items.emplace_back());
}

// Reads an enum by name, ignoring case, or by number. Any other value is logged and ignored.
template <class E>
void ReadChoice(const Json& record, const char* key, E& choice) {
  const auto found = record.find(key);
  if (found == record.end() || found->is_null()) return;
  const std::string text = GoalReader::TextOf(*found);
  if (const std::optional<E> known = ParseAnyCase<E>(text))
    choice = *known;
  else
    LogError("[DailyGoals] '{}' is no {}; it stays {}.", text, key, NameOf(choice));
}

// Reads "#4A90D9", the short form "#49D", either of them with alpha, or the name of a colour.
std::optional<Colour> ReadHtmlColour(std::string text) {
  static const std::map<std::string, const char*> names = {
      {"black", "#000000"}, {"silver", "#C0C0C0"}, {"gray", "#808080"},    {"white", "#FFFFFF"},
      {"red", "#FF0000"},   {"maroon", "#800000"}, {"yellow", "#FFFF00"},  {"olive", "#808000"},
      {"lime", "#00FF00"},  {"green", "#008000"},  {"aqua", "#00FFFF"},    {"teal", "#008080"},
      {"blue", "#0000FF"},  {"navy", "#000080"},   {"fuchsia", "#FF00FF"}, {"purple", "#800080"}};
  if (const char* const* named = Lookup(names, LowerCase(text))) text = *named;
  if (text[0] == '#' && (text.size() == 4 || text.size() == 5)) {
    std::string full = "#";
    for (const char digit : text.substr(1)) full += {digit, digit};
    text = full;
  }
  const bool isHex = text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
  Colour colour;
  if (!isHex || !FromJson(Json(text), colour).empty()) return {};
  return colour;
}

void ReadCategory(const Json& entry, DailyGoalCategoryData& category) {
  if (const auto name = entry.find("category"); name != entry.end()) ReadFields(*name, category.category);
  std::string text;
  if (const auto colour = entry.find("color"); colour != entry.end()) ReadFields(*colour, text);
  if (text.empty()) return;
  if (const auto colour = ReadHtmlColour(text))
    category.color = *colour;
  else
    LogError(
        "[DailyGoals] Category '{}' has an unreadable colour '{}'; expected a value like \"#4A90D9\". Falling back to "
        "white.",
        category.category, text);
}

// Ticks are written as a string, because a number could lose its last digits.
std::optional<int64_t> ReadTicks(const Json& range, const char* key) {
  const auto found = range.find(key);
  if (found != range.end() && found->is_string())
    if (const auto ticks = ParseInteger(found->get_ref<const std::string&>())) return ticks;
  LogError("[DailyGoals] scheduling range '{}' must be a quoted string of ticks, but was '{}'. The range is ignored.",
           key, found == range.end() ? "" : GoalReader::TextOf(*found));
  return {};
}

void ReadScheduling(const Json& record, DailyGoalSchedulingData& scheduling) {
  ReadChoice(record, "mode", scheduling.mode);
  ReadChoice(record, "startDay", scheduling.startDay);
  ReadChoice(record, "endDay", scheduling.endDay);
  for (const Json& range : ListIn(record, "ranges")) {
    const auto start = ReadTicks(range, "startTicks");
    const auto end = start ? ReadTicks(range, "endTicks") : std::nullopt;
    if (end) scheduling.ranges.push_back({*start, *end});
  }
}

DailyGoalConfigData ParseConfig(const std::string& json) {
  const Json root = ParseJson(json, "daily goals");
  DailyGoalConfigData config;
  ReadFields(root, config, ReadContext::Nulls::Ignore);
  for (const Json& entry : ListIn(root, "goalCategories")) ReadCategory(entry, config.goalCategories.emplace_back());
  ReadChoice(root, "selectionMode", config.selectionMode);
  ReadList(ListIn(root, "categoryQuotas"), config.categoryQuotas);

  const Json& pool = ListIn(root, "goalPool");
  ReadList(pool, config.goalPool);
  for (size_t i = 0; i < pool.size(); ++i) {
    ReadChoice(pool[i], "progressMode", config.goalPool[i].progressMode);
    ReadChoice(pool[i], "targetSource", config.goalPool[i].targetSource);
  }

  if (const Json& engagement = RecordIn(root, "engagementConfig"); !engagement.is_null()) {
    ReadFields(engagement, config.engagementConfig, ReadContext::Nulls::Ignore);
    for (const auto& [key, threshold] : RecordIn(engagement, "tierThresholds").items())
      if (const auto tier = ParseInteger(key))
        ReadFields(threshold, config.engagementConfig.tierThresholds[int(*tier)]);
      else
        LogError("[DailyGoals] '{}' in tierThresholds is no number of a tier. It is left out.", key);
  }
  if (const Json& curve = RecordIn(root, "levelCurve"); !curve.is_null())
    ReadFields(curve, config.levelCurve, ReadContext::Nulls::Ignore);

  const Json& rewards = ListIn(root, "levelRewards");
  ReadList(rewards, config.levelRewards);
  for (size_t i = 0; i < rewards.size(); ++i) ReadList(ListIn(rewards[i], "rewards"), config.levelRewards[i].rewards);
  ReadScheduling(RecordIn(root, "scheduling"), config.scheduling);
  return config;
}

}  // namespace

void DailyGoalConfig::Reset() {
  config = {};
  loaded = false;
  OnConfigReloaded();
}

void DailyGoalConfig::LoadFromJson(const std::string& json) {
  if (Trimmed(json).empty()) return Reset();
  try {
    config = ParseConfig(json);
    loaded = true;
  } catch (const std::exception& error) {
    LogError("[DailyGoals] Failed to parse config: {}", error.what());
    return Reset();
  }
  OnConfigReloaded();
}

int DailyGoalConfig::MinHistoryRunsFor(const DailyGoalDefinition& definition) {
  return definition.minHistoryRuns > 0 ? definition.minHistoryRuns : config.minHistoryRuns;
}

std::optional<Colour> DailyGoalConfig::CategoryColor(const std::string& category) {
  for (const DailyGoalCategoryData& known : config.goalCategories)
    if (known.category == category) return known.color;
  return {};
}

const DailyGoalDefinition* DailyGoalConfig::GetDefinition(const std::string& goalId) {
  for (const DailyGoalDefinition& definition : config.goalPool)
    if (definition.goalId == goalId) return &definition;
  return nullptr;
}

int DailyGoalConfig::GetLevelCost(int level) {
  if (level < 1) return -1;
  const DailyGoalLevelCurveData& curve = config.levelCurve;
  const double levelsBefore = level - 1;
  const double cost =
      (curve.basePoints + curve.increment * levelsBefore) * std::pow(double(curve.multiplier), levelsBefore);
  if (!(cost > 1)) return 1;  // no level is free, even if the curve is invalid
  return int(std::min(std::nearbyint(cost), double(std::numeric_limits<int>::max())));
}

int DailyGoalConfig::GetPointsForLevel(int level) {
  if (level < 1) return -1;
  int64_t points = 0;
  for (int i = 1; i <= level; ++i) points += GetLevelCost(i);
  return int(std::min<int64_t>(points, std::numeric_limits<int>::max()));
}

}  // namespace StandardModules::DailyGoals
