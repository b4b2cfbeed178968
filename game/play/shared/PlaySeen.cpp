// Steps for play scripts that check exactly what the player sees and hears:
//   sees "1,042" "Striker_9"   fails unless all of these are on the screen, and not on a neighbouring page: texts with
//                              exactly these words, or pictures or icons whose names end like this
//   sees no Quests/Alert       fails if any of these are visible. Without quotes, they are ends of object paths.
//   hears "music/evening"      fails unless a sound whose name begins like this is playing; effects need the whole name
//   hears no "music/duel"
//   reads                      logs everything that can be seen and heard, as a help for writing scripts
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
    if (c == '<') ++depth;
    if (depth == 0) plain += c;
    if (c == '>' && depth > 0) --depth;
  }
  return std::string(Trimmed(plain));
}

struct VisibleThings {
  std::vector<std::string> texts;
  std::vector<std::string> pictures;  // names of pictures and icons
  std::vector<std::string> objects;   // paths

  bool Have(const std::string& word) const {
    const auto anyEndsWith = [](const std::vector<std::string>& names, const std::string& end) {
      return std::ranges::any_of(names, [&](const std::string& name) { return name.ends_with(end); });
    };
    const bool quoted = word[0] == '"';
    if (!quoted) return anyEndsWith(objects, "/" + word);
    const std::string text = WithoutQuote(word);
    return Contains(texts, text) || anyEndsWith(pictures, text);
  }
};

VisibleThings ReadScreen() {
  VisibleThings seen;
  const vec2 size(Window::Size());
  const auto look = [&](SceneObject& object) {  // returns whether to visit its children
    const Group* group = object.Get<Group>();
    if (!object.Active() || (group && group->alpha < minVisibleAlpha)) return false;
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
    if (PlayEyes::CanHear(*source)) heard.push_back(source->clip->path);
  return heard;
}

// All names of a step have to be there, or none after "no". Allows a moment for recent changes to appear.
bool CheckNames(PlayStep& step, const std::function<bool(const std::string& word)>& isThere) {
  constexpr float timeout = 2;  // seconds
  const bool forbidden = step.Argument(1) == "no";
  const size_t first = forbidden ? 2 : 1;
  step.Argument(first);  // throws if there are no names, which would always pass
  for (size_t i = first; i < step.words.size(); ++i) {
    const std::string& word = step.words[i];
    if (isThere(word) != forbidden) continue;
    if (step.spent > timeout) throw std::runtime_error((forbidden ? "there is " : "there is no ") + word);
    return false;
  }
  return true;
}

const PlayVerb seesVerb("sees", [](PlayStep& step) {
  return CheckNames(step, [seen = ReadScreen()](const std::string& word) { return seen.Have(word); });
});

const PlayVerb hearsVerb("hears", [](PlayStep& step) {
  return CheckNames(step, [heard = SoundsHeard()](const std::string& word) {
    const std::string name = WithoutQuote(word);
    return Sound::CountPlaying(name) > 0 ||  // an effect
           std::ranges::any_of(heard, [&](const std::string& clip) { return clip.starts_with(name); });
  });
});

const PlayVerb readsVerb("reads", [](PlayStep&) {
  const VisibleThings seen = ReadScreen();
  Log("[Reads] {} | ({}) | [{}]", fmt::join(seen.texts, " | "), fmt::join(seen.pictures, ") | ("),
      fmt::join(SoundsHeard(), "] | ["));
  return true;
});

}  // namespace
