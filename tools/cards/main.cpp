#include "engine/base/File.h"
#include "engine/base/Value.h"
#include "tools/Tool.h"
#include "tools/cards/Photo.h"

// Draws small objects for cards, chests and arenas. The files in content/cards/art are merged, and contain:
//
//   "colours": {name: "#RRGGBB"}; "lights": {name: [left, right, below]}; "parts": {name: [shape, …]}
//   "roofs": {card: part}. The cards, their two colours and their rarity are in resources/Data/players.json, and each
//     rarity has a van: the part "van of Rare"
//   "chests": {name: {"colours": [main, second], "on": [shape, …]}}; "places": {name: [part, colour]}
//   "arenas": {name: picture}, the backgrounds of the arenas. "arenaShot" is what all of them share, "arenaView" what
//     differs in the small view of each
//   "banners": {name: {"trucks": [card, …]}}
//   "pictures": {name: {"shapes": [shape, …], "light": name}}, with "size", "turn", "aim", "wide", "pitch", "away",
//     "reach", "ground", "bloom" and "halo" as in Shot; also "fit": margin, or "sky": [colour, …] from top to bottom
//
// A shape is one of
//
//   "ball": r or [x, y, z]; "box": [w, h, d] with "round"; "rod": r or [r, r] with "to": [x, y, z]; "gem": r;
//   "drum": [r, h] with "round"; "ring": [r, thickness]; "plate": path with "deep" and "round";
//   "lathe": path of its right half; "part": name
//
// It may have "at", "turn" (degrees), "scale", "tints" (colours for a part), "mirror" (adds a copy on the left),
// "times" and "around" (copies around an axis); "colour", "gloss", "metal", "glow", "facets"; "bands", "squares" or
// "slices" in a second colour. "soft" blends it into the earlier shapes of its part, and "cut" removes it from them.
//
// To draw only some pictures, at half the size: ONLY=RightWing_0,street1 SIZE=0.5 tool_cards CONTENT OUT
using namespace engine;
namespace fs = std::filesystem;

namespace {

vec3 Triple(const Json& v) { return {v.at(0), v.at(1), v.at(2)}; }

vec3 Light(const Json& text) {
  const Colour c = Colour::Hex(uint32_t(std::stoul(text.get<std::string>().substr(1), nullptr, 16)));
  return vec3(c.r * c.r, c.g * c.g, c.b * c.b);
}

Json Part(const std::string& name) { return {{"part", name}}; }

Json Tints(const Json& main, const Json& second) { return {{"main", main}, {"second", second}}; }

// Adds the pictures of each card: its van with the roof piece, and an icon of that piece alone.
void AddTrucks(Json& art, const Json& cards) {
  for (const Json& card : cards.at("playerStatic")) {
    const std::string name = card.at("name"), kind = card.at("type");
    const std::string file = fmt::format("{}_{}", kind, card.at("id").get<int>());
    Json van = Part("van of " + card.at("rarity").get<std::string>()), roof = Part(art.at("roofs").at(name));
    van["tints"] = roof["tints"] = Tints(card.at("baseColor"), card.at("highlightColor"));
    Json icon = art.at("iconShot"), truckPicture = art.at("truckShot");
    icon["shapes"] = Json::array({roof});
    roof["at"] = {-0.12, 1.79, 0};
    roof["scale"] = 1.22;
    truckPicture["shapes"] = art["parts"]["truck of " + name] = Json::array({van, roof});
    truckPicture["light"] = icon["light"] = kind;
    art["pictures"]["Sprites/Players/" + file] = truckPicture;
    art["pictures"]["Sprites/Icons/" + file + "_Icon"] = icon;
  }
}

void AddChests(Json& art) {
  const Json chests = art.at("chests");
  for (const auto& [name, chest] : chests.items())
    for (const std::string state : {"closed", "open"}) {
      Json shot = art.at("chestShot");
      shot["shapes"] = chest.value("shapes", Json::array({Part(state)}));
      for (const std::string& list : {std::string("on"), state})
        for (const Json& more : chest.value(list, Json::array())) shot["shapes"].push_back(more);
      shot["colours"] = Tints(chest.at("colours")[0], chest.at("colours")[1]);
      art["pictures"]["cards/chests/" + name + "_" + state] = shot;
    }
}

void AddPlaces(Json& art) {
  const Json places = art.at("places");
  for (const auto& [name, place] : places.items()) {
    Json shot = art.at("placeShot");
    shot["shapes"] = Json::array({Part("isle"), Part(place[0])});
    shot["colours"] = {{"main", place[1]}};
    art["pictures"]["Sprites/Arenas/" + name] = shot;
  }
}

// Returns an arena at another time of day: "also" adds shapes, and "instead" replaces or removes parts.
Json AtHour(Json arena, const Json& hour) {
  Json shapes = hour.at("also");
  for (Json shape : arena.at("shapes")) {
    const std::string part = shape.at("part");
    shape["part"] = hour.at("instead").value(part, part);
    if (shape["part"] != "") shapes.push_back(shape);
  }
  arena.merge_patch(hour);
  arena["shapes"] = shapes;
  return arena;
}

Json ArenaShot(const Json& arena, const Json& art) {
  Json shot = art.at("arenaShot");
  shot.merge_patch(arena);
  for (const Json& shape : art["arenaShot"].at("shapes")) shot["shapes"].push_back(shape);
  // The colours end at the horizon, which is slightly above the middle. Below, the last one continues.
  const Json horizon = shot.at("sky").back();
  shot["sky"].insert(shot["sky"].end(), shot["sky"].size(), horizon);
  return shot;
}

// Adds the backgrounds of the arenas, with a small view of each, and a version for each other time of day.
void AddArenas(Json& art) {
  const Json arenas = art.at("arenas");
  for (const auto& [name, arena] : arenas.items()) {
    const std::string file = "cards/arenas/" + name;
    Json shot = ArenaShot(arena, art);
    art["pictures"][file] = shot;
    shot.merge_patch(art["arenaView"]);
    art["pictures"][file + "_view"] = shot;
    for (const std::string hour : arena.value("hours", art["arenaShot"].at("hours")))
      art["pictures"][file + "_" + hour] = ArenaShot(AtHour(arena, art.at("hours").at(hour)), art);
  }
}

// Adds the streets in the foreground of a match, for the times of day that have no picture yet.
void AddStreets(Json& art) {
  constexpr int streets = 5;
  for (int number = 1; number <= streets; ++number)
    for (const std::string hour : {"sunset", "night"}) {
      const std::string file = fmt::format("cards/street{}", number);
      Json shot = AtHour(art["pictures"].at(file), art.at("hours").at(hour));
      shot["sky"].push_back(shot["sky"].back());
      art["pictures"][file + "_" + hour] = shot;
    }
}

// Adds banners with trucks side by side, every other one further in front.
void AddBanners(Json& art) {
  const Json banners = art.at("banners");
  for (const auto& [name, banner] : banners.items()) {
    Json shot = art.at("bannerShot");
    shot.merge_patch(banner);
    if (shot.contains("sky")) shot["shapes"].push_back(Part("laneRoad"));
    const float apart = shot.value("apart", 2.75f), middle = float(banner.at("trucks").size() - 1) / 2;
    for (size_t i = 0; i < banner["trucks"].size(); ++i) {
      Json truck = Part("truck of " + banner["trucks"][i].get<std::string>());
      truck["at"] = {apart * (float(i) - middle), 0, i % 2 == size_t(middle) % 2 ? -0.5 : 0.5};
      truck["turn"] = {0, 32, 0};
      shot["shapes"].push_back(truck);
    }
    art["pictures"][name] = shot;
  }
}

Shot ShotOf(const Json& text, const Json& art, float size) {
  Shot shot;
  if (text.contains("size")) shot.size = {text["size"][0], text["size"][1]};
  shot.size = ivec2(vec2(shot.size) * size);
  if (text.contains("turn")) shot.turn = Triple(text["turn"]);
  if (text.contains("aim")) shot.aim = Triple(text["aim"]);
  shot.wide = text.value("wide", shot.wide);
  shot.pitch = text.value("pitch", shot.pitch);
  shot.away = text.value("away", shot.away);
  shot.reach = text.value("reach", shot.wide * 0.11f);
  shot.ground = text.value("ground", shot.ground);
  shot.bloom = text.value("bloom", shot.bloom);
  shot.halo = text.value("halo", shot.halo);
  const Json& light = art.at("lights").at(text.value("light", "plain"));
  shot.left = Light(light[0]);
  shot.right = Light(light[1]);
  shot.below = Light(light[2]);
  if (text.contains("lamp")) shot.lamp = Light(text["lamp"]);
  if (text.contains("daylight")) shot.sky = Light(text["daylight"]);
  if (text.contains("air")) {
    shot.air = glm::sqrt(Light(text["air"][0]));
    shot.fogDistance = text["air"][1];
  }
  return shot;
}

// The JSON of all parts that these shapes consist of.
std::string UsedParts(const Json& shapes, const Json& art) {
  std::string text;
  for (const Json& shape : shapes)
    if (shape.contains("part")) {
      const Json& part = art.at("parts").at(shape["part"].get<std::string>());
      text += part.dump() + UsedParts(part, art);
    }
  return text;
}

// Fills the transparent parts of a picture with a gradient, whose colours are listed from top to bottom.
void FillBackground(Picture& picture, const Json& colours) {
  for (int y = 0; y < picture.height; ++y) {
    const float place = float(y) / float(picture.height) * float(colours.size() - 1);
    const size_t i = std::min(size_t(place), colours.size() - 2);
    const vec3 sky = glm::sqrt(Lerp(Light(colours[i]), Light(colours[i + 1]), place - float(i)));
    for (int x = 0; x < picture.width; ++x) {
      uint8_t* p = picture.At(x, y);
      const float alpha = float(p[3]) / 255;
      for (int k = 0; k < 3; ++k)
        p[k] = uint8_t(Clamp01(float(p[k]) / 255 * alpha + sky[k] * (1 - alpha)) * 255 + 0.5f);
      p[3] = 255;
    }
  }
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  Json art = Json::object();
  std::vector<fs::path> files;
  for (const auto& entry : fs::directory_iterator(content / "cards/art"))
    if (!IsEditorsFile(entry)) files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  for (const fs::path& file : files) art.merge_patch(ReadJson(file));
  AddTrucks(art, ReadJson(content / "resources/Data/players.json"));
  AddChests(art);
  AddPlaces(art);
  AddArenas(art);
  AddStreets(art);
  AddBanners(art);

  const char *only = std::getenv("ONLY"), *size = std::getenv("SIZE");
  // Everything that all pictures depend on, including the source code of this program.
  std::string common = art.at("colours").dump() + art.at("lights").dump() + (size ? size : "");
  std::set<fs::path> sources;
  for (const auto& entry : fs::directory_iterator(content / "../tools/cards"))
    if (entry.is_regular_file() && !IsEditorsFile(entry)) sources.insert(entry.path());
  for (const fs::path& source : sources) common += ReadFileOrThrow(source);
  const fs::path list = out / "cards/made.json";
  Json recipes = Json::parse(ReadFile(list).value_or(""), nullptr, false);
  if (!recipes.is_object()) recipes = Json::object();  // the file is missing or incomplete
  // Delete pictures that are no longer described. Otherwise tests and packages would still use them.
  const Json known = recipes;
  for (const auto& [name, recipe] : known.items()) {
    if (art.at("pictures").contains(name)) continue;
    recipes.erase(name);
    const bool drawnByToolArt = fs::exists(content / "art" / (name + ".json"));
    if (!drawnByToolArt) fs::remove(out / "pictures" / (name + ".webp"));
  }
  for (const auto& [name, text] : art.at("pictures").items()) {
    const std::string nameInCommas = "," + name.substr(name.rfind('/') + 1) + ",";
    if (only && ("," + std::string(only) + ",").find(nameInCommas) == std::string::npos) continue;
    WithContext(name, [&] {
      const fs::path file = out / "pictures" / (name + ".webp");
      // Don't redraw a picture that would come out the same.
      const size_t recipe = std::hash<std::string>()(common + text.dump() + UsedParts(text.at("shapes"), art));
      if (recipes.value(name, size_t(0)) == recipe && fs::exists(file)) return;
      // Without a recipe, the picture is drawn again if this run is interrupted and the edit undone.
      recipes.erase(name);
      WriteFile(list, recipes.dump(1));
      Json colours = art.at("colours");
      if (text.contains("colours")) colours.merge_patch(text["colours"]);
      const Solid solid(text.at("shapes"), colours, art.at("parts"));
      Shot shot = ShotOf(text, art, size ? std::stof(size) : 1);
      if (text.contains("fit")) Fit(solid, shot, text["fit"]);
      Picture picture = Photograph(solid, shot);
      if (text.contains("sky")) FillBackground(picture, text["sky"]);
      WriteFile(file, picture.Webp());
      recipes[name] = recipe;
    });
  }
  WriteFile(list, recipes.dump(1));
}
