#include "engine/play/PlayScript.h"

#include <fstream>

#include "engine/interface/Button.h"
#include "engine/interface/TextField.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

// Words of a line; what stands in quotes is one, and keeps its opening quote.
std::vector<std::string> Split(const std::string& text) {
  std::vector<std::string> words;
  for (size_t i = 0; i < text.size();) {
    if (text[i] == ' ') {
      ++i;
      continue;
    }
    const bool quoted = text[i] == '"';
    size_t end = text.find(quoted ? '"' : ' ', i + 1);
    if (end == std::string::npos) end = text.size();
    words.push_back(text.substr(i, end - i));
    i = end + quoted;
  }
  return words;
}

// "5s"; nothing else is a time.
std::optional<float> Duration(const std::string& word) {
  float value;
  char unit, more;
  if (std::sscanf(word.c_str(), "%f%c%c", &value, &unit, &more) == 2 && unit == 's') return value;
  return std::nullopt;
}

// What can be seen and has that name, or says those words.
SceneObject* Seen(const std::string& what) {
  const bool words = what[0] == '"';
  SceneObject* found = nullptr;
  const auto search = [&](SceneObject& o) {
    if (!o.Active() || found) return false;
    if (const Group* group = o.Get<Group>(); group && group->alpha < 0.05f) return false;
    std::string says;
    if (const Text* text = o.Get<Text>()) says = text->Words();
    if (const Pressable* control = o.Get<Pressable>()) says += control->label;
    if (const TextField* field = o.Get<TextField>()) says += field->Words().empty() ? field->hint : field->Words();
    if (words ? says.find(what.substr(1)) != std::string::npos : o.name == what) found = &o;
    return true;
  };
  for (const Canvas* canvas : Canvas::InOrder()) canvas->object->Visit(search);
  return found || words ? found : FindByName(what);
}

bool Related(const SceneObject* a, const SceneObject* b) {
  for (const SceneObject* o = a; o; o = o->Parent())
    if (o == b) return true;
  for (const SceneObject* o = b; o; o = o->Parent())
    if (o == a) return true;
  return false;
}

// The pixel in its middle, when a click there would reach it.
std::optional<vec2> Reach(const SceneObject* target) {
  const Canvas* canvas = target ? target->GetInParents<Canvas>() : nullptr;
  const Rect* rect = target ? dynamic_cast<const Rect*>(target->transform) : nullptr;
  if (!canvas || !rect) return std::nullopt;
  const vec2 middle(rect->ToWorld(vec3(rect->Low() + rect->Extent() * 0.5f, 0)));
  const vec2 pixel = canvas->ToPixels(middle);
  if (!Related(BelowPointer(pixel), target)) return std::nullopt;
  return pixel;
}

}  // namespace

PlayScript::PlayScript(const std::filesystem::path& file, std::filesystem::path shots) : shots(std::move(shots)) {
  std::ifstream in(file);
  if (!in) throw std::runtime_error("cannot read " + file.string());
  int number = 0;
  for (std::string text; std::getline(in, text);) {
    ++number;
    text = text.substr(0, text.find('#'));
    if (std::vector<std::string> words = Split(text); !words.empty()) lines.push_back({number, text, std::move(words)});
  }
}

bool PlayScript::Done(const Line& line) {
  const std::vector<std::string>& words = line.words;
  const std::string& verb = words[0];
  const auto need = [&](size_t count) -> const std::string& {
    if (words.size() <= count) throw std::runtime_error("something is missing");
    return words[count];
  };
  const float patience = Duration(words.back()).value_or(10);
  const auto orGiveUp = [&](bool done) {
    // Some things take their time on the real clock, however fast the frames come.
    if (!done && spent > patience && Time::RealNow() - began > double(patience))
      throw std::runtime_error("waited in vain");
    return done;
  };
  if (verb == "wait") {
    if (const auto time = Duration(need(1))) return spent >= *time;
    return orGiveUp(Seen(words[1]) || Scene::Named(words[1]));
  }
  if (verb == "expect") {
    const bool none = need(1) == "no", seen = Seen(need(none ? 3 : 2));
    if (seen == none) throw std::runtime_error(none ? "it is there" : "it is not there");
    return true;
  }
  if (verb == "click") {  // down in one frame, up in the next, and one more in which it is heard
    if (stage == 0) {
      const auto place = Reach(Seen(need(1)));
      if (!orGiveUp(place.has_value())) return false;
      pointer = *place;
    }
    if (stage < 2) Input::SetPointer(0, pointer, stage == 0);
    return ++stage > 2;
  }
  if (verb == "hold" || verb == "press") {
    const bool over = spent >= (verb == "press" ? 0.05f : patience);
    for (int i = 1, finger = 0; i < int(words.size()); ++i) {
      const std::string& word = words[size_t(i)];
      if (word == "and" || Duration(word)) continue;
      if (const std::string key = word.substr(word[0] == '"'); Input::IsKey(key)) {
        Input::SetKey(key, !over);
        continue;
      }
      const bool held = Input::PointerHeld(++finger);
      const std::optional<vec2> place = held ? Input::PointerPosition(finger) : Reach(Seen(word));
      if (!place) throw std::runtime_error(word + " is out of reach");
      Input::SetPointer(finger, *place, !over);
    }
    return over;
  }
  if (verb == "type") {
    Input::typed.Raise(need(1).substr(1));
    return true;
  }
  if (verb == "time") {
    Time::scale = std::stof(need(1).substr(1));
    return true;
  }
  if (verb == "shot") {
    picture = need(1);
    return true;
  }
  throw std::runtime_error("unknown step");
}

bool PlayScript::Step(float seconds) {
  while (picture.empty() && at < lines.size()) {
    const Line& line = lines[at];
    try {
      if (!Done(line)) {
        spent += seconds;
        return true;
      }
    } catch (const std::exception& fault) {
      LogError("[Play] line {}: {}: {}", line.number, line.text, fault.what());
      picture = "failed.png";
      failed = true;
      at = lines.size();
      return true;
    }
    Log("[Play] {}", line.text);
    ++at;
    spent = 0;
    stage = 0;
    began = Time::RealNow();
  }
  return at < lines.size() || !picture.empty();
}

void PlayScript::AfterFrame() {
  if (picture.empty()) return;
  std::filesystem::create_directories(shots);
  const std::string png = Window::Read().Png();
  std::ofstream out(shots / std::exchange(picture, ""), std::ios::binary);
  if (!out.write(png.data(), std::streamsize(png.size())).flush()) {
    LogError("[Play] cannot write to {}", shots.string());
    failed = true;
  }
}

}  // namespace engine
