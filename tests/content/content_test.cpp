// Checks that everything that content refers to exists, so that no player meets a broken screen.
#include "engine/assets/Content.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>

#include "engine/assets/Resources.h"
#include "engine/base/File.h"
#include "engine/base/Format.h"
#include "engine/draw/inside/Shader.h"
#include "engine/interface/Atlas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Pressable.h"
#include "engine/interface/Text.h"
#include "engine/motion/Animator.h"
#include "engine/platform/Device.h"
#include "engine/platform/Input.h"
#include "engine/scene/App.h"
#include "game/cards/windows/QvButton.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/ShaderVariantPreloader.h"
#include "tests/content/Templates.h"

using namespace engine;

// All files below a folder of the source tree with one of these extensions.
static std::vector<std::filesystem::path> FilesIn(const std::filesystem::path& folder,
                                                  std::initializer_list<const char*> extensions) {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    if (Contains(extensions, entry.path().extension())) files.push_back(entry.path());
  return files;
}

TEST(Content, TemplatesAndScenesHaveNoErrors) {
  TestApp app;
  for (const char* folder : {"templates", "scenes"})
    for (const std::string& path : TemplatesIn(folder))
      for (const std::string& fault : Template::Check(path)) ADD_FAILURE() << path << ": " << fault;
}

TEST(Content, TemplatesUseOnlyKnownStylesIconsAndKeys) {
  TestApp app;
  const Theme& theme = Theme::Get();
  for (const std::string& path : TemplatesIn("templates")) {
    const SceneObject* templateRoot = Template::Load(path);
    const auto check = [&](const Component* part, const char* what, const std::string& name, bool known) {
      EXPECT_TRUE(known) << part->object->Path() << " in " << path << " uses an unknown " << what << " " << name;
    };
    const auto icon = [&](const Component* part, const std::string& name) {
      check(part, "icon", name, name.empty() || Theme::Icon(name));
    };
    for (const Text* text : templateRoot->AllInChildren<Text>(Inactive::Include))
      check(text, "style", text->style, theme.styles.count(text->style));
    for (const Image* image : templateRoot->AllInChildren<Image>(Inactive::Include)) icon(image, image->icon);
    for (const Pressable* button : templateRoot->AllInChildren<Pressable>(Inactive::Include)) {
      icon(button, button->icon);
      check(button, "style", button->style, theme.styles.count(button->style));
      for (const std::string& key : button->keys) check(button, "key", key, Input::IsKey(key));
      check(button, "look", button->look, button->look == "switch" || theme.buttons.count(button->look));
      if (const auto* menuButton = dynamic_cast<const QvButton*>(button); menuButton && !menuButton->click.Empty())
        EXPECT_FALSE(menuButton->overrideNavToNone) << "keys don't reach " << button->object->Path() << " in " << path;
    }
  }
}

TEST(Content, DrivingKeysExist) {
  TestApp app;
  const Json settings = ToJson(VKX_Settings::Instance());
  int keys = 0;
  for (const auto& [name, key] : settings.items()) {
    if (!name.ends_with("Key")) continue;
    EXPECT_TRUE(Input::IsKey(key.get<std::string>())) << name << ": " << key;
    ++keys;
  }
  EXPECT_GT(keys, 10);
}

// If one of these files is missing, nothing fails: the city just stutters at first.
TEST(Content, ShaderWarmUpCoversAllMaterials) {
  TestApp app;
  const Json collections = ParseJson(Content::ReadOrThrow("settings/shader_collections.json"));
  const auto programOf = [](const std::string& file) {
    const Json material = ParseJson(Content::ReadOrThrow(file), file);
    return std::pair(material.value("shader", ""), material.value("defines", ""));
  };
  std::set<std::pair<std::string, std::string>> ready;
  for (const auto& [collection, materials] : collections.items())
    for (const std::string name : materials) {
      const std::string file = "materials/" + name + ".json";
      ASSERT_TRUE(Content::Has(file)) << collection << " lists the missing material " << name;
      ready.insert(programOf(file));
    }
  for (const std::string& file : Content::List("materials", ".json"))
    EXPECT_TRUE(ready.contains(programOf(file))) << file << " would make the picture stutter when it first appears";
  EXPECT_TRUE(Content::Has(fmt::format("meshes/{}.mesh", ShaderVariantPreloader::pieceOfCity)));
}

TEST(Content, ThemeReferencesExist) {
  TestApp app;
  const Theme& theme = Theme::Get();
  const auto check = [](const std::string& part, const std::string& wanted, bool known) {
    EXPECT_TRUE(known) << part << " uses something that doesn't exist: " << wanted;
  };
  for (const auto& [name, look] : theme.buttons)
    for (const std::string& other : {look.chosen, look.off}) check(name, other, theme.buttons.count(other));
  for (const auto& [name, style] : theme.styles) {
    check(name, style.face, theme.faces.count(style.face));
    // Letters below `common` in TextLayout.cpp are never taken from another font.
    for (uint32_t letter = 0xA0; letter < 0x180; ++letter)
      check(name, fmt::format("the letter U+{:04X}", letter), Atlas::Has(style.face, letter));
  }
  for (const auto& [name, sign] : theme.signs) check(name, sign.icon, Theme::Icon(sign.icon));
  for (const auto& [name, font] : theme.fonts)
    for (const auto& [replaced, face] : font.faces) {
      check(name, replaced, theme.faces.count(replaced));
      check(name, face, theme.faces.count(face));
    }

  // A misspelt key would silently leave the default value.
  const Json read = ToJson(theme), text = ParseJson(Content::ReadOrThrow("theme/theme.json"), "theme.json");
  for (const auto& [table, rows] : text.items())
    for (const auto& [name, row] : rows.items())
      if (row.is_object())
        for (const auto& [key, value] : row.items()) check(name, key, read.at(table).at(name).contains(key));
}

TEST(Content, PricedButtonsPressedByReturnSetCosts) {
  TestApp app;
  const auto isPrice = [](const Widget* part) {
    return part->object->ActiveSelf() && (part->object->name == "Price" || part->object->name == "Cost");
  };
  int prices = 0;
  for (const std::string& path : TemplatesIn("templates")) {
    const SceneObject* templateRoot = Template::Load(path);
    for (const Pressable* button : templateRoot->AllInChildren<Pressable>(Inactive::Include)) {
      const bool byHabit = button->IsNext() || button->HasKey("Return") || button->HasKey("Pad A");
      if (!byHabit || std::ranges::none_of(button->object->AllInChildren<Widget>(Inactive::Include), isPrice)) continue;
      EXPECT_TRUE(button->costs) << button->object->Path() << " in " << path << " shows a price, but doesn't set costs";
      ++prices;
    }
  }
  EXPECT_GT(prices, 10);
}

TEST(Content, TemplateErrorsNameTheirCause) {
  TestApp app;
  const std::pair<const char*, const char*> cases[] = {
      {R"({"with": {"NoSuchThing": {}}})", "NoSuchThing"},
      {R"({"with": {"Button": {"colour": 1}}})", "colour"},
      {R"({"with": {"Button": {"radius": "wide"}}})", "radius"},
      {R"({"with": {"ScrollView": {"content": "Nowhere"}}})", "Nowhere"},
      {R"x({"with": {"Button": {"click": "Button.Explode()"}}})x", "Explode"},
      {R"({"children": [{"from": "ui/none"}]})", "ui/none"},
      {R"({"from": "ui/window", "children": [{"name": "Pannel", "at": [0, 0]}]})", "Pannel"},
      {R"x({"with": {"Animator": {}, "Button": {"click": "Animator.SetNumber(Speed)"}}})x", "takes 2"},
      {R"({"with": {"Image": {"picture": "none"}}})", "none"},
      {R"({"with": {"SoundSource": {"clip": "none"}}})", "none"},
      {R"({"layer": "Nowhere"})", "Nowhere"},
      {R"({"position": [1, 2]})", "position"},
      {R"({"nonsense": 1})", "nonsense"}};
  for (const auto& [text, named] : cases) {
    std::vector<std::string> errors;
    Template::FromJson(ParseJson(text), "test", errors);
    ASSERT_EQ(errors.size(), 1u) << text;
    EXPECT_NE(errors[0].find(named), std::string::npos) << errors[0];
  }
}

// Missing keys take their defaults, so nobody would notice a misspelt or obsolete key in the game's data. Each key has
// to appear as a word somewhere in the source code.
TEST(Content, EveryDataKeyIsReadByCode) {
  namespace fs = std::filesystem;
  std::map<std::string, fs::path, std::less<>> unread;  // keys, each with the file that contains it
  const std::function<void(const fs::path&, const Json&)> collect = [&](const fs::path& file, const Json& json) {
    // An object that contains only objects and arrays is a table: its keys are names chosen by content.
    const bool table = std::all_of(json.begin(), json.end(), [](const Json& inner) { return inner.is_structured(); });
    if (json.is_object() && !table)
      for (const auto& [key, value] : json.items()) unread.emplace(key, file);
    for (const Json& inner : json)
      if (inner.is_structured()) collect(file, inner);
  };
  const auto read = [&](const fs::path& file) { collect(file, ParseJson(ReadFileOrThrow(file), file.string())); };
  // These folders are left out: their keys are names chosen by content, or are checked elsewhere.
  const std::initializer_list<const char*> skipped = {"art", "cards", "scenes", "settings", "templates", "theme"};
  for (const auto& folder : fs::directory_iterator("content"))
    if (folder.is_directory() && !Contains(skipped, folder.path().filename()))
      for (const fs::path& file : FilesIn(folder, {".json"})) read(file);
  read("content/settings/remote.json");
  EXPECT_GT(unread.size(), 500u);
  Json settings = ParseJson(ReadFileOrThrow("content/settings/settings.json"), "settings.json");
  // The keys of these tables are names of events, regions and stores.
  for (const char* table : {"/attribution/tokens", "/rooms/regions", "/store/pages", "/store/reviews"})
    settings.at(Json::json_pointer(table)).clear();
  collect("content/settings/settings.json", settings);

  const auto isLetter = [](char c) { return std::isalnum(uint8_t(c)) || c == '_'; };
  for (const char* folder : {"engine", "game", "services", "tools"})
    for (const fs::path& file : FilesIn(folder, {".h", ".cpp"})) {
      const std::string code = ReadFileOrThrow(file);
      for (auto at = code.begin(); at != code.end();) {
        const auto begin = std::find_if(at, code.end(), isLetter);
        at = std::find_if_not(begin, code.end(), isLetter);
        if (const auto known = unread.find(std::string_view(begin, at)); known != unread.end()) unread.erase(known);
      }
    }
  for (const auto& [key, file] : unread) ADD_FAILURE() << "nothing reads " << key << " in " << file;
}

// All texts between `mark` and the next quotation mark.
static std::set<std::string> TextsAfter(const std::string& mark, const std::string& text) {
  std::set<std::string> found;
  for (size_t at = 0; (at = text.find(mark, at)) != std::string::npos;) {
    at += mark.size();
    found.insert(text.substr(at, text.find('"', at) - at));
  }
  return found;
}

TEST(Content, EveryTextIsThereInEveryLanguage) {
  TestApp app;
  LocalizationSettings settings;
  FromText(Content::ReadOrThrow("resources/LocalizationSettings.json"), "settings", settings);
  std::set<std::string> known;
  for (int table = 0; !NameOf(XMLDatabase(table)).empty(); ++table) {
    const XMLDatabase db{table};
    const auto tagsIn = [&](const LocalizedLanguage& language) {
      return TextsAfter("<string name=\"", language.Text(db).value_or(""));
    };
    const std::set<std::string> tags = tagsIn(settings.localizedLanguages[0]);
    for (const LocalizedLanguage& language : settings.localizedLanguages)
      EXPECT_EQ(tagsIn(language), tags) << language.languageName;
    known.insert(tags.begin(), tags.end());
  }
  int tagCount = 0;
  for (const std::string& file : Content::List("templates", ".json")) {
    // Dumped again, so that the spacing is the same in all files.
    const std::string text = ParseJson(Content::ReadOrThrow(file), file).dump(1);
    for (const std::string& tag : TextsAfter("\"txtTag\": \"", text)) {
      EXPECT_TRUE(known.contains(tag)) << tag << " in " << file;
      ++tagCount;
    }
  }
  EXPECT_GT(tagCount, 100);
}

TEST(Content, EveryClipIsPlayedAndFindsItsTargets) {
  TestApp app;
  std::set<std::string> played;
  for (const char* folder : {"templates", "scenes"})
    for (const std::string& file : Content::List(folder, ".json"))
      played.merge(TextsAfter("\"clips\":\"", ParseJson(Content::ReadOrThrow(file), file).dump()));
  for (const auto& clip : FilesIn("content/clips", {".json"}))
    EXPECT_TRUE(played.contains(clip.stem())) << "no Animator plays " << clip << ": add one, or delete the file";

  for (const std::string& path : TemplatesIn("templates"))
    for (const Animator* animator : Template::Load(path)->AllInChildren<Animator>(Inactive::Include)) {
      if (!animator->clips) continue;
      for (const auto& [name, state] : animator->clips->states)
        for (const auto& [member, track] : state.tracks)
          if (const size_t colon = member.find(':'); colon != std::string::npos)
            EXPECT_TRUE(animator->object->Child(member.substr(0, colon)))
                << animator->clips->path << " animates " << member << ", which is missing in " << path;
    }
}

TEST(Content, StartsInTheLanguageOfTheSystem) {
  TestApp app;
  LocalizationSettings settings;
  FromText(Content::ReadOrThrow("resources/LocalizationSettings.json"), "settings", settings);
  for (const LocalizedLanguage& language : settings.localizedLanguages) {
    std::string locale = language.languageCode;
    for (char& letter : locale) letter = char(std::tolower(letter));
    ::setenv("LC_ALL", locale.c_str(), 1);
    ASSERT_TRUE(Device::Use("phone"));
    EXPECT_EQ(Device::Profile().language, language.languageName) << "see LanguageOfSystem() in Device.cpp";
  }
}

// Names in the game's data need a translation, too. Otherwise a German player would read English. If another file
// contains names, add it here.
TEST(Content, NamesInGameDataHaveTranslations) {
  TestApp app;
  const auto check = [](const std::string& tag, XMLDatabase db) {
    EXPECT_FALSE(LocalizationManager::Translate(tag, "", db).empty()) << tag << " is missing in " << NameOf(db);
  };
  const auto read = [](const char* file) { return ParseJson(Content::ReadOrThrow(file), file); };
  const Json cars = read("resources/Data/CarData.json"), paints = read("resources/Databases/SkinsDatabase.json"),
             missions = read("bundles/gamedata/MissionData.json"), quests = read("bundles/data/QuestData.json");
  for (const Json& car : cars.at("CarsData"))
    if (!car.value("Npc", false)) check("car" + std::string(car.at("PrefabName")), XMLDatabase::Data);
  for (const Json& car : paints.at("carSkins"))
    for (const Json& paint : car.at("skins")) check(paint.at("name"), XMLDatabase::Data);
  for (const Json& area : missions.at("MissionData"))
    for (const Json& marker : area.at("ZoneData"))
      for (const Json& mission : marker.at("Missions"))
        for (const char* text : {"TitleText", "Description"}) check(mission.at(text), XMLDatabase::General);
  for (const char* list : {"AllDailyQuests", "AllBonusQuests"})
    for (const Json& quest : quests.at(list))
      check(fmt::format("Quest{}", int(quest.at("QuestID"))), XMLDatabase::Quests);
  for (const char* part : PlayerInfo::PART_TYPES) check(part, XMLDatabase::General);
}

// If a key occurs twice, the second one silently replaces the first.
TEST(Content, JsonObjectsHaveNoDuplicateKeys) {
  for (const auto& file : FilesIn("content", {".json"})) {
    std::vector<std::set<std::string>> keys;  // one set for each object that the parser is inside
    const auto look = [&](int, Json::parse_event_t event, Json& read) {
      if (event == Json::parse_event_t::object_start) keys.emplace_back();
      if (event == Json::parse_event_t::object_end) keys.pop_back();
      if (event == Json::parse_event_t::key)
        EXPECT_TRUE(keys.back().insert(read.get<std::string>()).second) << read << " occurs twice in " << file;
      return true;
    };
    EXPECT_FALSE(Json::parse(ReadFileOrThrow(file), look, true, true).is_discarded());
  }
}

// OpenGL ignores a uniform that the shader doesn't have, and a uniform that is never set stays 0, as does a sampler's
// texture unit.
TEST(Content, ShaderUniformsAndDefinesMatchTheCode) {
  std::string shaders;
  std::set<std::string> uniforms, set;
  for (const std::string& file : Content::List("shaders", ".glsl")) {
    std::istringstream lines(Content::ReadOrThrow(file));
    for (std::string line; std::getline(lines, line);) {
      shaders += line + '\n';
      if (!line.starts_with("uniform ")) continue;  // "uniform sampler2D tMain, tDetail;  // a comment"
      const size_t names = line.find(' ', line.find(' ') + 1);
      for (const std::string& piece : SplitAt(line.substr(names, line.find(';') - names), ',')) {
        const std::string name(Trimmed(piece));
        if (line.starts_with("uniform sampler"))
          EXPECT_TRUE(Parse<TextureUnit>(name.substr(1))) << name << " in " << file;
        else
          uniforms.insert(name);
      }
    }
  }
  for (const auto& file : FilesIn("engine/draw", {".cpp"})) set.merge(TextsAfter("Set(\"", ReadFileOrThrow(file)));
  EXPECT_EQ(set, uniforms);

  const auto check = [&](const std::string& defines, const std::string& file) {
    for (const std::string& word : SplitAt(defines, ' '))
      EXPECT_TRUE(ContainsAny(shaders, {"ifdef " + word + '\n', "defined(" + word + ')'}))
          << "no shader checks for " << word << ": " << file;
  };
  for (const std::string& file : Content::List("materials", ".json"))
    check(ParseJson(Content::ReadOrThrow(file), file).value("defines", ""), file);
  for (const auto& file : FilesIn("game", {".cpp"}))
    for (const std::string& defines : TextsAfter("defines = \"", ReadFileOrThrow(file))) check(defines, file);
}

// The string literal at `at`, joined with adjacent ones as the compiler would do it. Moves `at` behind it. Empty if
// there is no literal.
static std::string Quoted(const std::string& code, size_t& at) {
  const auto skipSpace = [&](size_t from) { at = std::min(code.find_first_not_of(" \n", from), code.size() - 1); };
  std::string text;
  for (skipSpace(at); code[at] == '"'; skipSpace(at + 1))
    while (code[++at] != '"') {
      char letter = code[at];
      if (letter == '\\') {
        letter = code[++at];
        if (letter == 'n') letter = '\n';
        if (letter == 't') letter = '\t';
      }
      text += letter;
    }
  return text;
}

// The game carries on if a name doesn't exist: the text stays English, the key is never pressed, the data count as
// missing. So names that are written out in the code are checked here.
TEST(Content, NamesUsedInCodeExist) {
  TestApp app;
  const auto isText = [](const std::string& tag) {
    for (int table = 0; !NameOf(XMLDatabase(table)).empty(); ++table)
      if (!LocalizationManager::Translate(tag, "", XMLDatabase(table)).empty()) return true;
    return false;
  };
  // A word with a space is a sentence that mentions a tag, and one with a brace is a pattern from which tags are made.
  const auto isTag = [&](const std::string& word) {
    return word.find_first_of(" {") != std::string::npos || isText(word);
  };
  const auto isResource = [](const std::string& path) { return Resources::Text(path).has_value(); };
  const auto isTemplate = [](const std::string& path) { return Content::Has("templates/" + path + ".json"); };
  const struct {
    std::string before;  // if it begins with a quotation mark, it is the beginning of the name itself
    std::function<bool(const std::string&)> known;
  } marks[] = {
      {"\"txt", isTag},
      {"Say(", isText},
      {"say(", isText},  // a local shorthand for Say()
      {"SayTo(pp, ", isText},
      {"SayTagged(", isText},
      {"Input::Held(", Input::IsKey},
      {"Input::Pressed(", Input::IsKey},
      {"Resources::Text(", isResource},
      {"Template::Load(", isTemplate},
  };
  std::map<std::string, int> found;
  for (const char* folder : {"game", "services"})
    for (const auto& file : FilesIn(folder, {".h", ".cpp"})) {
      const std::string code = ReadFileOrThrow(file);
      for (const auto& [before, known] : marks)
        for (size_t begin = 0; (begin = code.find(before, begin)) != std::string::npos; ++begin) {
          size_t at = before.starts_with('"') ? begin : begin + before.size();
          const std::string name = Quoted(code, at);
          if (name.empty() || code[at] == '+') continue;  // the rest is computed at run time
          EXPECT_TRUE(known(name)) << before << " \"" << name << "\" in " << file;
          ++found[before];
        }
    }
  for (const auto& [before, known] : marks) EXPECT_GT(found[before], 0) << before << " no longer occurs in the code";
}
