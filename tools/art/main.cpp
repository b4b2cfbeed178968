#include "engine/base/File.h"
#include "engine/base/Value.h"
#include "tools/Tool.h"
#include "tools/art/Painter.h"

// Draws the pictures that are described as shapes: content/art/NAME.json becomes pictures/NAME.webp. Its entries:
//
//   "size": [w, h]; "colours": {"name": "#RRGGBB"}; "shapes": [shape, …]; "parts": {"name": [shape, …]}
//   "from": another picture, whose entries this one replaces or extends
//
// A shape is one of
//
//   {"path": "M 0 0 L …"}, {"box": [x, y, w, h], "round": r}, {"boxes": [[x, y, w, h], …]},
//   {"circle": [x, y, r]}, or [x, y, half width, half height] for an ellipse,
//   {"part": "name", "at": [x, y], "scale": s, "times": n}: n copies, evenly rotated around the part's origin
//
// All but parts have a "fill": a colour, a list of colours from top to bottom, or [[fraction, colour], …]. "alpha" and
// "soft", the width of the blurred edge in pixels, are optional.
using namespace engine;
namespace fs = std::filesystem;

namespace {

Json ReadWithBase(const fs::path& folder, const fs::path& file) {
  Json overrides = ReadJson(file);
  CheckKeys({"size", "colours", "from", "parts", "shapes"}, overrides, "a picture");
  if (!overrides.contains("from")) return overrides;
  Json merged = ReadWithBase(folder, folder / (overrides["from"].get<std::string>() + ".json"));
  overrides.erase("from");
  merged.merge_patch(overrides);
  return merged;
}

class Drawing {
 public:
  explicit Drawing(Json json)
      : json(std::move(json)), painter(ivec2(this->json.at("size").at(0), this->json.at("size").at(1))) {}

  Picture Draw() {
    DrawShapes(json.at("shapes"), mat3(1));
    return std::move(painter.picture);
  }

 private:
  void DrawShapes(const Json& shapes, const mat3& transform) {
    for (const Json& shape : shapes)
      if (shape.contains("part")) {
        CheckKeys({"part", "at", "times", "scale"}, shape, "a part");
        Part(shape, transform);
      } else {
        CheckKeys({"path", "box", "round", "boxes", "circle", "fill", "alpha", "soft"}, shape, "a shape");
        painter.Fill(Placed(Outlines(shape), transform), PaintOf(shape));
      }
  }

  void Part(const Json& shape, const mat3& transform) {
    const Json at = shape.value("at", Json::array({0, 0}));
    const float scale = shape.value("scale", 1.f);
    const int times = shape.value("times", 1);
    for (int i = 0; i < times; ++i) {
      const float angle = 6.2831853f * float(i) / float(times), c = std::cos(angle) * scale,
                  s = std::sin(angle) * scale;
      DrawShapes(json.at("parts").at(shape["part"].get<std::string>()),
                 transform * mat3(vec3(c, s, 0), vec3(-s, c, 0), vec3(at.at(0), at.at(1), 1)));
    }
  }

  static std::vector<Outline> Placed(std::vector<Outline> outlines, const mat3& transform) {
    for (Outline& outline : outlines)
      for (vec2& p : outline) p = vec2(transform * vec3(p, 1));
    return outlines;
  }

  static std::vector<Outline> Outlines(const Json& shape) {
    if (shape.contains("path")) return ParsePath(shape["path"]);
    if (shape.contains("circle")) return {Circle(shape["circle"])};
    if (shape.contains("box")) return {Box(shape["box"], shape.value("round", 0.f))};
    std::vector<Outline> boxes;
    for (const Json& box : shape.at("boxes")) boxes.push_back(Box(box, 0));
    return boxes;
  }

  static Outline Circle(const Json& circle) {
    Outline outline;
    const float radius = circle.at(2), height = circle.size() > 3 ? circle[3].get<float>() : radius;
    for (int i = 0; i < 96; ++i) {
      const float angle = 6.2831853f * float(i) / 96;
      outline.emplace_back(circle[0].get<float>() + std::cos(angle) * radius,
                           circle[1].get<float>() + std::sin(angle) * height);
    }
    return outline;
  }

  static Outline Box(const Json& box, float cornerRadius) {
    const vec2 low(box.at(0), box.at(1)), high = low + vec2(box.at(2), box.at(3));
    if (cornerRadius <= 0) return {low, {high.x, low.y}, high, {low.x, high.y}};
    Outline outline;
    const vec2 corners[] = {{high.x - cornerRadius, high.y - cornerRadius},
                            {low.x + cornerRadius, high.y - cornerRadius},
                            low + cornerRadius,
                            {high.x - cornerRadius, low.y + cornerRadius}};
    for (int corner = 0; corner < 4; ++corner)
      for (int i = 0; i <= 12; ++i) {
        const float angle = 1.5707963f * (float(corner) + float(i) / 12);
        outline.push_back(corners[corner] + cornerRadius * vec2(std::cos(angle), std::sin(angle)));
      }
    return outline;
  }

  Colour ColourOf(const Json& name, float alpha) const {
    const Json& colours = json.at("colours");
    const std::string key = name.get<std::string>();
    Colour colour;
    ReadContext context;
    ReadValue(colours.contains(key) ? colours[key] : name, colour, context);
    colour.a *= alpha;
    return colour;
  }

  Paint PaintOf(const Json& shape) const {
    const Json& fill = shape.at("fill");
    const float alpha = shape.value("alpha", 1.f);
    Paint paint{{}, shape.value("soft", 0.f)};
    if (!fill.is_array()) {
      paint.stops = {{0.f, ColourOf(fill, alpha)}};
      return paint;
    }
    for (size_t i = 0; i < fill.size(); ++i)
      if (fill[i].is_array())
        paint.stops.emplace_back(fill[i][0].get<float>(), ColourOf(fill[i][1], alpha));
      else
        paint.stops.emplace_back(float(i) / float(fill.size() - 1), ColourOf(fill[i], alpha));
    return paint;
  }

  Json json;
  Painter painter;
};

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  const fs::path folder = content / "art";
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.path().extension() != ".json" || IsEditorsFile(entry)) continue;
    WithContext(entry.path(), [&] {
      const Picture picture = Drawing(ReadWithBase(folder, entry.path())).Draw();
      fs::path name = fs::relative(entry.path(), folder);
      const bool icon = name == "icon.json";  // also shown by desktops, which can't read WebP
      name.replace_extension(icon ? ".png" : ".webp");
      WriteFile(out / "pictures" / name, icon ? picture.Png() : picture.Webp());
    });
  }
}
