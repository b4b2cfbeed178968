// For play scripts, what a player sees and hears, exactly:
//   sees "1,042" "Striker_9"   fails unless all of these can be seen, on the screen and not on the page beside it: a
//                              text that says just this, or a picture or an icon whose name ends like this
//   sees no Quests/Alert       fails while any of these can be seen; without quotes: objects by the end of their path
//   hears "music/evening"      fails unless a sound whose name begins like this is heard; of effects, the whole name
//   hears no "music/duel"
//   reads                      writes into the log all that can be seen and heard, for those who write scripts
#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "engine/platform/Window.h"
#include "engine/play/PlayScript.h"
#include "engine/play/ScreenFaults.h"
#include "engine/sound/SoundSource.h"
#include "game/play/shared/PlayEyes.h"

namespace {

std::string WithoutTags(const std::string& words) {
  std::string plain;
  int depth = 0;
  for (const char c : words) {
    depth += c == '<';
    if (depth == 0) plain += c;
    depth -= c == '>' && depth > 0;
  }
  return std::string(Trimmed(plain));
}

struct SeenThings {
  std::vector<std::string> texts, pictures, objects;  // pictures and icons; the objects' paths

  bool Have(const std::string& word) const {
    const auto endsLike = [](const std::string& end) {
      return [&](const std::string& name) { return name.ends_with(end); };
    };
    if (word[0] != '"') return std::ranges::any_of(objects, endsLike("/" + word));
    const std::string what = word.substr(1);
    return Contains(texts, what) || std::ranges::any_of(pictures, endsLike(what));
  }
};

SeenThings LookAtScreen() {
  SeenThings seen;
  const vec2 size(Window::Size());
  const auto look = [&](SceneObject& object) {
    const Group* group = object.Get<Group>();
    if (!object.Active() || (group && group->alpha < faintest)) return false;
    const auto middle = PlayEyes::MiddleOf(Rect::Of(&object));
    if (!middle || middle->x < 0 || middle->y < 0 || middle->x > size.x || middle->y > size.y) return true;
    seen.objects.push_back(object.Path());
    if (const Text* text = object.Get<Text>()) seen.texts.push_back(WithoutTags(text->Words()));
    if (const TextField* field = object.Get<TextField>()) seen.texts.push_back(field->Words());
    if (const Pressable* button = object.Get<Pressable>()) seen.texts.push_back(WithoutTags(button->label));
    if (const Image* image = object.Get<Image>())
      seen.pictures.push_back(image->picture ? image->picture->path : image->icon);
    return true;
  };
  for (const Canvas* canvas : Canvas::InOrder()) canvas->object->Visit(look);
  std::erase(seen.texts, "");
  std::erase(seen.pictures, "");
  return seen;
}

std::vector<std::string> SoundsHeard() {
  std::vector<std::string> heard;
  for (const SoundSource* source : FindAll<SoundSource>())
    if (PlayEyes::Hear(*source)) heard.push_back(source->clip->path);
  return heard;
}

// All names of a step must be there, or with "no" none of them. What has just changed has a moment to appear.
bool AllThere(PlayStep& step, const std::function<bool(const std::string& word)>& there) {
  constexpr float moment = 2;  // seconds
  const bool none = step.Need(1) == "no";
  const size_t first = none ? 2 : 1;
  step.Need(first);  // "sees no" alone would always hold
  for (size_t i = first; i < step.words.size(); ++i) {
    const std::string& word = step.words[i];
    if (there(word) != none) continue;
    if (step.spent > moment) throw std::runtime_error((none ? "there is " : "there is no ") + word);
    return false;
  }
  return true;
}

const PlayVerb seesVerb("sees", [](PlayStep& step) {
  return AllThere(step, [seen = LookAtScreen()](const std::string& word) { return seen.Have(word); });
});

const PlayVerb hearsVerb("hears", [](PlayStep& step) {
  return AllThere(step, [heard = SoundsHeard()](const std::string& word) {
    const std::string name = WithoutQuote(word);
    return Sound::Heard(name) > 0 ||
           std::ranges::any_of(heard, [&](const std::string& clip) { return clip.starts_with(name); });
  });
});

const PlayVerb readsVerb("reads", [](PlayStep&) {
  const SeenThings seen = LookAtScreen();
  Log("[Reads] {} | ({}) | [{}]", fmt::join(seen.texts, " | "), fmt::join(seen.pictures, ") | ("),
      fmt::join(SoundsHeard(), "] | ["));
  return true;
});

}  // namespace
