#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/assets/Lettering.h"
#include "engine/base/Math.h"

// The position of a sign in the atlas.
struct SignRect {
  engine::vec2 low{0}, high{0};  // uv
  float aspect = 1;              // width / height
  engine::vec3 light{0};         // colour of the light that it casts at night
};

struct SignPlan;

// A picture with all signs, posters and painted people of the city. Alpha is how strongly a texel glows. For the crowd,
// it is where the picture is solid.
class SignAtlas {
 public:
  explicit SignAtlas(const std::filesystem::path& file);
  const SignRect& operator[](const std::string& name) const;
  // Names of the signs, by where they are used. `fins` are the vertical signs that stick out from houses.
  std::vector<std::string> shops, fins, posters, awnings, crowds, boards;
  const engine::Picture& GetPicture() const { return picture; }

 private:
  struct Area {  // pixels, from the lower left of the picture
    int x, y, width, height;
  };
  Area Reserve(const std::string& name, int width, int height);
  void Fill(const Area& area, engine::vec3 colour, float glow);
  void Blend(int x, int y, engine::vec3 colour, float glow, float coverage);
  // `height` is that of the middle of the letters, as a fraction of the area's height.
  void Write(const Area& area, const std::string& text, const std::string& font, int size, engine::vec3 colour,
             float glow, float spacing = 0, float height = 0.5f);
  void Frame(const Area& area, int thick, engine::vec3 colour, float glow);
  void PaintShops(const SignPlan& plan);
  void PaintFins(const SignPlan& plan);
  void PaintAwnings(const SignPlan& plan);
  void PaintPosters(const SignPlan& plan);
  void PaintRaceThings(const SignPlan& plan);
  void PaintCrowd(const SignPlan& plan);
  void Finish();

  std::map<std::string, engine::Lettering> fonts;
  engine::Picture picture{2048, 2048};
  std::map<std::string, SignRect> rects;
  // Signs are packed in rows. This is the current one, in pixels: its next free position, and its height so far.
  int shelfX = 0, shelfY = 0, shelfHeight = 0;
};
