#include "engine/scene/Template.h"

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/base/Format.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SlicedJob.h"
#include "engine/scene/TemplateReader.h"

namespace engine {
namespace {

std::string FileOf(std::string_view path) {
  if (path.starts_with('/')) path.remove_prefix(1);
  return path.starts_with("scenes/") ? std::string(path) + ".json" : Resources::FileOf(path, "template");
}

}  // namespace

SceneObject* Template::Load(std::string_view path) {
  static std::unordered_map<std::string, SceneObject*> loaded;
  const std::string file = FileOf(path);
  const auto known = loaded.find(file);
  if (known != loaded.end()) return known->second;
  const SlicedJob::Uninterrupted untilLoaded;
  loaded[file] = nullptr;  // so that a template that contains itself doesn't load forever
  SceneObject* made = nullptr;
  Guard("[Template] " + file, [&] {
    std::vector<std::string> errors;
    made = FromJson(ParseJson(Content::ReadOrThrow(file), file), path, errors);
    for (const std::string& fault : errors) LogError("[Template] {}: {}", file, fault);
  });
  if (made)
    loaded[file] = made;
  else
    loaded.erase(file);  // it may come later, with a bundle
  return made;
}

SceneObject* Template::FromJson(const Json& node, std::string_view name, std::vector<std::string>& errors) {
  TemplateReader reader;
  SceneObject* made = reader.Read(Json::array({node}), nullptr).front();
  if (!node.contains("name")) made->name = name.substr(name.rfind('/') + 1);
  errors = std::move(reader.errors);
  return made;
}

std::vector<std::string> Template::Check(std::string_view path) {
  std::vector<std::string> errors;
  try {
    const std::string file = FileOf(path);
    const Json json = ParseJson(Content::ReadOrThrow(file), file);
    TemplateReader reader;
    reader.Read(path.starts_with("scenes/") ? json.at("objects") : Json::array({json}), nullptr);
    errors = std::move(reader.errors);
  } catch (const std::exception& error) {
    errors.push_back(error.what());
  }
  return errors;
}

// Parses "Coin, 3". Arguments that aren't valid JSON are strings.
static Json ArgumentsIn(std::string_view list) {
  Json arguments = Json::array();
  while (!list.empty()) {
    const size_t comma = std::min(list.find(','), list.size());
    const std::string_view item = Trimmed(list.substr(0, comma));
    const Json value = Json::parse(item, nullptr, false);
    arguments.push_back(value.is_discarded() ? Json(std::string(item)) : value);
    list.remove_prefix(std::min(comma + 1, list.size()));
  }
  return arguments;
}

void Operation::operator()() const {
  if (target) CallMember(*target, function, arguments);
}

// "Shop.Buy(Coin)" or "Panel:Shop.Buy(Coin)"
void Operation::ReadJson(const Json& json, ReadContext& context) {
  *this = {};
  text = json.get<std::string>();
  if (text.empty()) return;
  std::string_view rest = text;
  std::string from = ".";
  if (const size_t colon = rest.find(':'); colon < rest.find('(')) {
    from = rest.substr(0, colon);
    rest.remove_prefix(colon + 1);
  }
  const size_t dot = rest.find('.'), open = std::min(rest.find('('), rest.size());
  const Type* type = dot < open ? Type::Named(rest.substr(0, dot)) : nullptr;
  if (!type) throw std::runtime_error("no such component: " + text);
  function = rest.substr(dot + 1, open - dot - 1);
  const Member* member = type->Find(function);
  if (!member || !member->call) throw std::runtime_error("no such operation: " + text);
  if (open < rest.size()) arguments = ArgumentsIn(rest.substr(open + 1, rest.rfind(')') - open - 1));
  member->call(nullptr, arguments);  // only checks the arguments
  context.Resolve(from, [&](Object* found) {
    const SceneObject* object = dynamic_cast<SceneObject*>(found);
    for (; object && !target; object = object->Parent())
      for (const auto& component : object->Components())
        if (component->GetType().IsA(*type) && !target) target = component.get();
    return true;
  });
  if (!target) throw std::runtime_error("nobody here answers to " + text);
}

void Operation::Remap(const Remapping& remap) {
  if (target)
    if (Object* copy = remap(target.Get())) target = static_cast<Component*>(copy);
}

void Operations::operator()() const {
  const std::vector<Operation> all = list;  // a copy, since an operation may destroy the owner of this list
  for (const Operation& operation : all) operation();
}

void Operations::ReadJson(const Json& json, ReadContext& context) {
  list.clear();
  if (json.is_array())
    for (const Json& item : json) list.emplace_back().ReadJson(item, context);
  else
    list.emplace_back().ReadJson(json, context);
}

Json Operations::WriteJson() const {
  if (list.size() == 1) return list[0].WriteJson();
  Json all = Json::array();
  for (const Operation& operation : list) all.push_back(operation.WriteJson());
  return all;
}

void Operations::Remap(const Remapping& remap) {
  for (Operation& operation : list) operation.Remap(remap);
}

}  // namespace engine
