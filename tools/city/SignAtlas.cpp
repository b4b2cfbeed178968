#include "tools/city/SignAtlas.h"

#include <stdexcept>

#include "engine/assets/MeshBuilder.h"
#include "game/driving/player/missions/JumpGrades.h"
#include "tools/Table.h"
#include "tools/city/SeededRandom.h"

using namespace engine;

namespace {

constexpr int margin = 4;  // pixels around each sign, with the same colours as its edge

struct Sign {
  std::string font;
  Rgb background, ink;
  bool lit = false;
};
FIELDS(Sign, font, background, ink, lit)

struct Poster {
  std::string font, picture, subtitle;
  Rgb ink, top, foot, subtitleInk;
};
FIELDS(Poster, font, picture, subtitle, ink, top, foot, subtitleInk)

struct CrowdColours {
  Palette shirts, skins, hairs;
};
FIELDS(CrowdColours, shirts, skins, hairs)

// The light that a neon tube of this colour casts.
vec3 Light(uint32_t tube) {
  const vec3 colour = HexColour(tube);
  return colour * colour * 0.8f;
}

}  // namespace

// content/city/signs.json, which explains the signs. They are listed by their text.
struct SignPlan {
  OrderedMap<std::string, Sign> shops, fins, boards;
  std::string kiosk, gate;
  OrderedMap<std::string, Poster> posters;
  std::vector<std::vector<Rgb>> awnings;
  CrowdColours crowd;
};
FIELDS(SignPlan, shops, kiosk, fins, boards, gate, posters, awnings, crowd)

SignAtlas::SignAtlas(const std::filesystem::path& file) {
  constexpr std::pair<const char*, const char*> files[] = {
      {"tall", "opentype/bebas-neue/BebasNeue-Bold.otf"},
      {"script", "opentype/lobster/lobster.otf"},
      {"round", "opentype/league-spartan/LeagueSpartan-ExtraBold.otf"},
      {"plain", "truetype/lato/Lato-Black.ttf"}};
  for (const auto& [name, font] : files) fonts.try_emplace(name, std::string("/usr/share/fonts/") + font);
  const SignPlan plan = ReadTable<SignPlan>(file);
  WithContext(file.string(), [&] {
    PaintShops(plan);
    PaintFins(plan);
    PaintAwnings(plan);
    PaintPosters(plan);
    PaintRaceThings(plan);
  });
  rects["kiosk"] = (*this)[plan.kiosk];
  for (const auto* kind : {&shops, &fins, &posters, &awnings, &boards})
    if (kind->empty()) throw std::runtime_error(file.string() + " needs at least one sign of each kind");
  PaintCrowd(plan);
  Finish();
}

const SignRect& SignAtlas::operator[](const std::string& name) const {
  const auto found = rects.find(name);
  if (found == rects.end())
    throw std::runtime_error("neither signs.json nor SignAtlas.cpp has a sign \"" + name + "\"");
  return found->second;
}

SignAtlas::Area SignAtlas::Reserve(const std::string& name, int width, int height) {
  if (rects.contains(name)) throw std::runtime_error("two signs are called \"" + name + "\"");
  if (shelfX + width + 2 * margin > picture.width) {
    shelfX = 0;
    shelfY += shelfHeight;
    shelfHeight = 0;
  }
  const Area area{shelfX + margin, shelfY + margin, width, height};
  shelfX += width + 2 * margin;
  shelfHeight = std::max(shelfHeight, height + 2 * margin);
  if (shelfY + shelfHeight > picture.height) throw std::runtime_error("the sign atlas is full");
  const vec2 size(picture.width, picture.height);
  rects[name] = {(vec2(area.x, area.y) + 0.5f) / size, (vec2(area.x + width, area.y + height) - 0.5f) / size,
                 float(width) / float(height)};
  return area;
}

void SignAtlas::Blend(int x, int y, vec3 colour, float glow, float coverage) {
  if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return;
  uint8_t* p = picture.At(x, picture.height - 1 - y);
  const vec4 c(colour, glow);
  for (int k = 0; k < 4; ++k) p[k] = uint8_t(float(p[k]) * (1 - coverage) + c[k] * 255 * coverage);
}

void SignAtlas::Fill(const Area& a, vec3 colour, float glow) {
  for (int y = -margin; y < a.height + margin; ++y)
    for (int x = -margin; x < a.width + margin; ++x) Blend(a.x + x, a.y + y, colour, glow, 1);
}

void SignAtlas::Frame(const Area& a, int thick, vec3 colour, float glow) {
  for (int y = 0; y < a.height; ++y)
    for (int x = 0; x < a.width; ++x) {
      const int inside = std::min(std::min(x, a.width - 1 - x), std::min(y, a.height - 1 - y));
      if (inside >= thick && inside < 2 * thick) Blend(a.x + x, a.y + y, colour, glow, 1);
    }
}

void SignAtlas::Write(const Area& a, const std::string& text, const std::string& font, int size, vec3 colour,
                      float glow, float spacing, float height) {
  const auto face = fonts.find(font);
  if (face == fonts.end()) throw std::runtime_error(fmt::format("\"{}\" has the unknown font \"{}\"", text, font));
  const int top = picture.height - a.y - int(float(a.height) * (height + 0.5f));
  face->second.Write(picture, {a.x, top}, {a.width, a.height}, text, size, vec4(colour, glow), spacing);
}

void SignAtlas::PaintShops(const SignPlan& plan) {
  for (const auto& [text, s] : plan.shops) {
    const Area area = Reserve(text, 256, 56);
    Fill(area, HexColour(s.background), s.lit ? 0.06f : 0.03f);
    Write(area, text, s.font, 43, HexColour(s.ink), s.lit ? 1.0f : 0.35f, s.font == "tall" ? 3 : 1);
    if (s.lit) Frame(area, 2, HexColour(s.ink), 0.8f);
    rects[text].light = s.lit ? Light(s.ink) : vec3(0.65f, 0.24f, 0.45f);  // unlit signs are lit by a lamp
    shops.push_back(text);
  }
}

void SignAtlas::PaintFins(const SignPlan& plan) {  // vertical signs, one letter below the other
  for (const auto& [text, s] : plan.fins) {
    const std::string name = "fin " + text;
    const int letter = 58, count = int(text.size());
    const Area area = Reserve(name, 64, count * letter + 14);
    Fill(area, HexColour(s.background), 0.05f);
    for (int i = 0; i < count; ++i)
      Write({area.x, area.y + area.height - 7 - letter * (i + 1), area.width, letter}, text.substr(size_t(i), 1),
            s.font, 56, HexColour(s.ink), 1);
    Frame(area, 2, HexColour(s.ink), 0.9f);
    rects[name].light = Light(s.ink);
    fins.push_back(name);
  }
}

void SignAtlas::PaintAwnings(const SignPlan& plan) {
  for (const std::vector<Rgb>& colours : plan.awnings) {
    if (colours.size() != 2) throw std::runtime_error("an awning has two colours");
    const std::string name = "awning " + std::to_string(awnings.size());
    const Area area = Reserve(name, 128, 24);
    Fill(area, HexColour(colours[0]), 0);
    for (int x = -margin; x < area.width + margin; ++x)
      // Stripes of 16 pixels. 1024 keeps the value positive in the margin.
      if ((x + 1024) / 16 & 1)
        for (int y = -margin; y < area.height + margin; ++y) Blend(area.x + x, area.y + y, HexColour(colours[1]), 0, 1);
    awnings.push_back(name);
  }
}

void SignAtlas::PaintPosters(const SignPlan& plan) {
  // Return the colour of a point: x and y are from 0 to 1, y upwards, and `c` is the colour of the background there.
  using Picture = vec3 (*)(float x, float y, vec3 c);
  const std::map<std::string, Picture> pictures{
      {"sun",
       [](float u, float v, vec3 c) {
         const float x = (u - 0.74f) * 2.4f, y = v - 0.52f;  // low and striped, over dark hills
         if (x * x + y * y < 0.1156f && !(y < 0.02f && std::fmod((0.4f - y) * 26.f, 2.f) < 0.55f - y * 1.6f))
           c = glm::mix(HexColour(0xff4f8b), HexColour(0xffd35c), Clamp01(y / 0.6f + 0.5f));
         return y < -0.30f + 0.05f * std::sin(u * 15.4f) ? HexColour(0x241447) : c;
       }},
      {"stripes", [](float u, float v,
                     vec3 c) { return std::fmod(u * 1.92f + v + 10, 0.5f) < 0.12f ? glm::mix(c, vec3(1), 0.16f) : c; }},
      {"waves", [](float u, float v, vec3 c) {
         const float x = u - 0.5f, wave = 0.36f + 0.08f * std::sin(x * 9) + 0.04f * std::sin(x * 23 + 1);
         return v < wave ? glm::mix(HexColour(0x0b6f8c), HexColour(0x19b5b0), v / wave) : c;
       }}};
  for (const auto& [title, poster] : plan.posters) {
    const auto found = pictures.find(poster.picture);
    if (found == pictures.end())
      throw std::runtime_error(fmt::format("\"{}\" has the unknown picture \"{}\"", title, poster.picture));
    posters.push_back("poster " + title);
    const Area area = Reserve(posters.back(), 384, 160);
    for (int y = -margin; y < area.height + margin; ++y)
      for (int x = -margin; x < area.width + margin; ++x) {
        const float u = float(x) / float(area.width), v = Clamp01(float(y) / float(area.height));
        Blend(area.x + x, area.y + y, found->second(u, v, glm::mix(HexColour(poster.foot), HexColour(poster.top), v)),
              0.5f, 1);
      }
    // To the left of the sun
    const Area text{area.x, area.y, poster.picture == "sun" ? int(float(area.width) * 0.58f) : area.width, area.height};
    Write(text, title, poster.font, int(float(area.height) * 0.42f), HexColour(poster.ink), 0.8f, 2, 0.60f);
    Write(text, poster.subtitle, "plain", int(float(area.height) * 0.15f), HexColour(poster.subtitleInk), 0.7f, 2,
          0.22f);
  }
}

void SignAtlas::PaintRaceThings(const SignPlan& plan) {
  const vec3 navy = HexColour(0x0c1424), white(1);
  const Area gate = Reserve("gate", 1024, 112);
  Fill(gate, navy, 0.25f);
  for (int y = 0; y < gate.height; ++y)
    for (int x = 0; x < gate.width; ++x) {
      const float fade = float(std::min(x, gate.width - 1 - x)) / 150.f;
      if (fade < 1 && ((x / 14 + y / 14) & 1)) Blend(gate.x + x, gate.y + y, HexColour(0xf4f6fa), 0.5f, 1 - fade);
    }
  Write({gate.x + 170, gate.y, gate.width - 340, gate.height}, plan.gate, "tall", 92, white, 0.95f, 6);
  for (int x = 0; x < gate.width; ++x)
    for (int y = 0; y < 5; ++y) {
      Blend(gate.x + x, gate.y + y, HexColour(0x40e8db), 1, 1);
      Blend(gate.x + x, gate.y + gate.height - 1 - y, HexColour(0xff6bb8), 1, 1);
    }
  const Area garage = Reserve("garage", 640, 136);  // nothing shows it so far
  Fill(garage, HexColour(0x070a14), 0);
  Write(garage, "Rovanta", "script", 128, HexColour(0x7ff6ec), 1, 2);

  for (const auto& [text, s] : plan.boards) {
    boards.push_back("board " + text);
    const Area area = Reserve(boards.back(), 256, 64);
    Fill(area, HexColour(s.background), 0.5f);
    Write(area, text, s.font, 54, HexColour(s.ink), s.lit ? 0.7f : 0.3f, 3);
  }
  for (const char* grade : jumpGrades) {
    const Area area = Reserve(std::string("grade ") + grade, 96, 96);
    Fill(area, navy, 0.3f);
    Write(area, grade, "tall", 92, white, 0.9f);
  }
  for (const char* zone : {"2", "4", "5"}) {  // those with a gate in zones.json, which counts from 0
    const Area area = Reserve(std::string("zone ") + zone, 400, 112);
    Fill(area, navy, 0.25f);
    Write(area, std::string("ZONE ") + zone, "tall", 100, HexColour(0xdaff52), 1, 8);
  }
  const Area stripe = Reserve("stripe", 512, 64);  // nothing shows it so far
  for (int y = -margin; y < stripe.height + margin; ++y)
    for (int x = -margin; x < stripe.width + margin; ++x) {
      const float v = (float(y) + 0.5f) / float(stripe.height);
      const bool dark = (int(float(x + 512) / 17.07f) + (v > 0.5f)) & 1;
      Blend(stripe.x + x, stripe.y + y,
            v < 0.13f || v > 0.87f ? HexColour(0xe8e8e8) : HexColour(dark ? 0x181c24 : 0xf6f8fc), 0.02f, 1);
    }
  // Diagonal warning stripes for closed roads.
  const Area closed = Reserve("closed", 256, 28);
  for (int y = -margin; y < closed.height + margin; ++y)
    for (int x = -margin; x < closed.width + margin; ++x)
      Blend(closed.x + x, closed.y + y, HexColour((x + y + 1024) / 32 & 1 ? 0x1b1f27 : 0xffb52e), 0.2f, 1);
}

// A few people side by side. Each picture is 1.5 metres wide, and alpha cuts out the people.
void SignAtlas::PaintCrowd(const SignPlan& plan) {
  constexpr int hips = 64;  // pixels from the ground to the hips, where y is 0
  for (int kind = 0; kind < 8; ++kind) {
    const std::string name = "crowd " + std::to_string(kind);
    const Area area = Reserve(name, 128, hips + 128);
    crowds.push_back(name);
    Fill(area, HexColour(0x6a5a66), 0);
    SeededRandom rng(uint32_t(31 + kind * 7));
    const auto disc = [&](vec2 centre, vec2 radius, vec3 colour) {
      for (int y = std::max(-hips, int(centre.y - radius.y - 1));
           y < std::min(area.height - hips, int(centre.y + radius.y + 2)); ++y)
        for (int x = std::max(0, int(centre.x - radius.x - 1)); x < std::min(area.width, int(centre.x + radius.x + 2));
             ++x) {
          const float coverage = Clamp01((1 - glm::length((vec2(x, y) - centre) / radius)) * radius.x + 0.5f);
          if (coverage > 0) Blend(area.x + x, area.y + hips + y, colour, 1, coverage);
        }
    };
    const auto limb = [&](vec2 a, vec2 b, float thick, vec3 colour) {
      for (int y = -hips; y < area.height - hips; ++y)
        for (int x = std::max(0, int(std::min(a.x, b.x) - thick - 1));
             x < std::min(area.width, int(std::max(a.x, b.x) + thick + 2)); ++x) {
          const vec2 d = b - a, p = vec2(x, y) - a;
          const float coverage = Clamp01(thick - glm::length(p - d * Clamp01(glm::dot(p, d) / glm::dot(d, d))) + 0.5f);
          if (coverage > 0) Blend(area.x + x, area.y + hips + y, colour, 1, coverage);
        }
    };
    for (const float place : {24.f, 63.f, 103.f}) {
      const float x = place + rng.Between(-4.f, 4.f), tall = 66 + rng.Between(-8.f, 8.f);
      const vec3 shirt = HexColour(rng.Pick(plan.crowd.shirts)), skin = HexColour(rng.Pick(plan.crowd.skins)),
                 hair = HexColour(rng.Pick(plan.crowd.hairs));
      for (const float side : {-8.f, 8.f}) limb({x + side, 4}, {x + side, -58}, 7, HexColour(0x2b3442));
      disc({x, tall * 0.45f - 6}, {17, tall * 0.55f}, shirt);
      for (const float side : {-13.f, 13.f}) limb({x + side, tall * 0.62f}, {x + side, 0}, 6, shirt * 0.93f);
      for (const float side : {-1.f, 1.f})
        if (rng.Chance(0.55f)) {
          const vec2 shoulder(x + side * 13, tall * 0.72f),
              hand(x + side * rng.Between(12.f, 20.f), tall + rng.Between(16.f, 34.f));
          limb(shoulder, hand, 4.2f, shirt);
          limb(glm::mix(shoulder, hand, 0.55f), hand, 3.6f, skin);
        }
      limb({x, tall}, {x, tall - 7}, 4.5f, skin * 0.9f);  // neck
      disc({x, tall + 9}, {9.5f, 11.5f}, skin);
      disc({x, tall + 17}, {10.2f, 7.2f}, hair);
      for (const float side : {-3.8f, 3.8f}) {
        disc({x + side, tall + 7.5f}, {1.3f, 1.8f}, HexColour(0x1b1410));
        limb({x + side - 1.6f, tall + 11}, {x + side + 1.6f, tall + 11}, 0.7f, hair * 0.8f);
      }
      disc({x, tall + 2}, {3.6f, 2.1f}, HexColour(0x8c2f33));  // an open mouth, because they cheer
      limb({x - 2, tall + 3}, {x + 2, tall + 3}, 0.6f, HexColour(0xfdfbf4));
    }
  }
}

void SignAtlas::Finish() {
  for (size_t i = 0; i < picture.pixels.size(); i += 4) {  // slightly more saturated colours
    const vec3 c(picture.pixels[i], picture.pixels[i + 1], picture.pixels[i + 2]);
    const vec3 vivid = glm::clamp(glm::mix(vec3(glm::dot(c, vec3(0.30f, 0.59f, 0.11f))), c, 1.25f), vec3(0), vec3(255));
    for (int k = 0; k < 3; ++k) picture.pixels[i + size_t(k)] = uint8_t(vivid[k]);
  }
  Fill(Reserve("white", 16, 16), vec3(1), 0);
  Fill(Reserve("glow", 16, 16), vec3(1), 1);
}
