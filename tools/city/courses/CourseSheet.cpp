#include "tools/city/courses/CourseSheet.h"

#include "engine/assets/Lettering.h"
#include "engine/assets/MeshData.h"

using namespace engine;

namespace {

using Description = std::array<std::string, 4>;  // the lines of text above a course
constexpr int tile = 400;                        // pixels; side of the square for one course
constexpr int tilesAcross = 8;
constexpr int lineHeight = 22;  // pixels; height of a line
constexpr int headerHeight = int(std::tuple_size_v<Description>) * lineHeight;
constexpr float pixelsPerMetre = 0.28f;

void Dot(Picture& picture, vec2 position, float radius, vec3 colour) {
  const ivec2 low = glm::max(ivec2(position - radius), ivec2(0)),
              high = glm::min(ivec2(position + radius) + 1, ivec2(picture.width, picture.height) - 1);
  for (int y = low.y; y <= high.y; ++y)
    for (int x = low.x; x <= high.x; ++x) {
      const float fraction = Clamp01(radius - glm::distance(vec2(x, y), position) + 0.5f);
      for (int k = 0; k < 3; ++k) {
        uint8_t& p = picture.At(x, y)[k];
        p = uint8_t(Lerp(float(p), colour[k] * 255, fraction));
      }
    }
}

std::string DescribeMostSimilar(const Course& course, const std::vector<Course>& courses) {
  const Course* mostSimilar = nullptr;
  float largestShare = 0;
  for (const Course& other : courses) {
    const float fraction = &other == &course ? 0 : std::max(course.SharedWith(other), other.SharedWith(course));
    if (fraction <= largestShare) continue;
    largestShare = fraction;
    mostSimilar = &other;
  }
  return mostSimilar ? fmt::format("shares {:.0f} % of the way with {}", largestShare * 100, mostSimilar->track.number)
                     : "unlike others";
}

Description Describe(const Course& course, const std::vector<Course>& courses) {
  const Course::Stats c = course.GetStats();
  return {fmt::format("{} {}{}, {}", course.track.number, course.track.name,
                      course.track.laps > 1 ? fmt::format(", {} laps", course.track.laps) : "", course.track.light),
          c.bends ? fmt::format("{:.0f} m, {} bends, tightest {:.0f} m", c.length, c.bends, c.tightest)
                  : fmt::format("{:.0f} m without a bend", c.length),
          fmt::format("straight {:.0f} m, road {:.0f} to {:.0f} m, climb {:.0f} m", c.straight, c.narrowest, c.widest,
                      c.climb),
          DescribeMostSimilar(course, courses)};
}

}  // namespace

Picture DrawCourseSheet(const std::vector<Course>& courses, const PlanLayout& layout) {
  const int rows = (int(courses.size()) + tilesAcross - 1) / tilesAcross;
  Picture sheet(tilesAcross * tile, std::max(1, rows) * tile);
  for (size_t i = 0; i < sheet.pixels.size(); ++i) sheet.pixels[i] = i % 4 == 3 ? 255 : 24;
  const Lettering letters("/usr/share/fonts/truetype/lato/Lato-Black.ttf");
  for (size_t i = 0; i < courses.size(); ++i) {
    const ivec2 corner = ivec2(int(i) % tilesAcross, int(i) / tilesAcross) * tile;
    Bounds bounds;
    for (const vec3& p : courses[i].line) bounds.Add(p);
    const vec3 middle = (bounds.low + bounds.high) * 0.5f;
    const auto toSheet = [&](vec3 p) {
      const vec2 metres(p.x - middle.x, middle.z - p.z);
      return vec2(corner) + vec2(tile / 2, (tile + headerHeight) / 2) + metres * pixelsPerMetre;
    };
    for (const StreetLine& street : layout.lines)
      for (size_t k = 0; k + 1 < street.points.size(); ++k)
        for (float metresAlong = 0, length = glm::distance(street.points[k], street.points[k + 1]);
             metresAlong < length; metresAlong += 6) {
          const vec2 position = toSheet(glm::mix(street.points[k], street.points[k + 1], metresAlong / length));
          if (ivec2(position) / tile * tile == corner && position.y > float(corner.y + headerHeight))
            Dot(sheet, position, 1, vec3(0.3f));
        }
    // The warmer the colour, the higher the road.
    for (const vec3& p : courses[i].line)
      Dot(sheet, toSheet(p), 2.2f,
          glm::mix(vec3(0.25f, 0.9f, 0.85f), vec3(1, 0.75f, 0.3f), Clamp01((p.y - layout.plan.ground) / 15)));
    Dot(sheet, toSheet(courses[i].track.start), 5, {0.4f, 1, 0.5f});
    Dot(sheet, toSheet(courses[i].track.goal), 5, {1, 0.35f, 0.6f});
    const Description lines = Describe(courses[i], courses);
    for (size_t k = 0; k < lines.size(); ++k)
      letters.Write(sheet, corner + ivec2(4, 4 + int(k) * lineHeight), {tile - 8, lineHeight}, lines[k], 17, vec4(1));
  }
  return sheet;
}

std::string ListCourses(const std::vector<Course>& courses) {
  std::string list;
  for (const Course& course : courses) list += fmt::format("{}\n", fmt::join(Describe(course, courses), " | "));
  return list;
}
