#include "tools/city/Plan.h"

#include <algorithm>

#include "engine/base/File.h"
#include "engine/base/Log.h"
#include "engine/base/Spline.h"

using namespace engine;

CityPlan ReadPlan(const std::filesystem::path& file) {
  CityPlan plan;
  const std::vector<std::string> faults = FromJson(ParseJson(NeedFile(file), file.string()), plan);
  for (const std::string& fault : faults) LogError("{}: {}", file.string(), fault);
  if (!faults.empty()) throw std::runtime_error("the city's plan has faults");
  return plan;
}

PlanLayout::PlanLayout(CityPlan given) : plan(std::move(given)) {
  const int columns = int(plan.columns.size()), rows = int(plan.rows.size());
  const auto column = [&](int i) { return Kind(plan.columns[size_t(i)].kind); };
  const auto row = [&](int j) { return Kind(plan.rows[size_t(j)].kind); };
  const auto x = [&](int i) { return plan.columns[size_t(i)].at; };
  const auto z = [&](int j) { return plan.rows[size_t(j)].at; };

  // Which joined block a cell belongs to.
  std::vector<int> owner(size_t(columns * rows), -1);
  for (size_t k = 0; k < plan.joined.size(); ++k) {
    const JoinedBlock& b = plan.joined[k];
    for (int i = 0; i < b.columns; ++i)
      for (int j = 0; j < b.rows; ++j) owner[size_t((b.row + j) * columns + b.column + i)] = int(k);
  }
  const auto same = [&](int i, int j, int i2, int j2) {
    if (i < 0 || j < 0 || i2 < 0 || j2 < 0 || i >= columns - 1 || i2 >= columns - 1 || j >= rows - 1 || j2 >= rows - 1)
      return false;
    const int a = owner[size_t(j * columns + i)];
    return a >= 0 && a == owner[size_t(j2 * columns + i2)];
  };

  const auto northOf = [&](int i, int j) { return j >= 0 && j + 1 < rows && !same(i - 1, j, i, j); };
  const auto eastOf = [&](int i, int j) { return i >= 0 && i + 1 < columns && !same(i, j - 1, i, j); };

  for (int j = 0; j < rows; ++j)
    for (int i = 0; i < columns; ++i) {
      const bool north = northOf(i, j), south = northOf(i, j - 1), east = eastOf(i, j), west = eastOf(i - 1, j);
      if (north || south || east || west)
        pieces.push_back({true, true, x(i) - column(i).half, x(i) + column(i).half, z(j) - row(j).half,
                          z(j) + row(j).half, column(i), west, east, south, north});
      if (north)
        pieces.push_back({true, false, x(i) - column(i).half, x(i) + column(i).half, z(j) + row(j).half,
                          z(j + 1) - row(j + 1).half, column(i)});
      if (east)
        pieces.push_back({false, false, x(i) + column(i).half, x(i + 1) - column(i + 1).half, z(j) - row(j).half,
                          z(j) + row(j).half, row(j)});
    }
  low = {x(0) - column(0).half, z(0) - row(0).half};
  high = {x(columns - 1) + column(columns - 1).half, z(rows - 1) + row(rows - 1).half};

  const auto add = [&](int i, int j, int wide, int deep, const std::string& use) {
    const StreetClass w = column(i), e = column(i + wide), s = row(j), n = row(j + deep);
    blocks.push_back({x(i) + w.half,
                      x(i + wide) - e.half,
                      z(j) + s.half,
                      z(j + deep) - n.half,
                      w.pavement,
                      e.pavement,
                      s.pavement,
                      n.pavement,
                      {w, e, s, n},
                      use,
                      uint32_t(i * 131 + j * 977 + 5)});
  };
  for (const JoinedBlock& b : plan.joined) add(b.column, b.row, b.columns, b.rows, b.use);
  for (int j = 0; j + 1 < rows; ++j)
    for (int i = 0; i + 1 < columns; ++i)
      if (owner[size_t(j * columns + i)] < 0) add(i, j, 1, 1, "plots");

  for (const CurvedStreet& curve : plan.curves) curvePoints.push_back(Points(curve, 2));
}

const District& PlanLayout::DistrictAt(vec2 p) const {
  for (const District& d : plan.districts)
    if (p.x >= d.xMin && p.x <= d.xMax && p.y >= d.zMin && p.y <= d.zMax) return d;
  return plan.districts.back();
}

std::vector<vec3> PlanLayout::Points(const CurvedStreet& curve, float step) const {
  const Spline line(curve.through);
  const int count = std::max(1, int(std::round(line.Length() / step)));
  std::vector<vec3> points;
  for (int i = 0; i <= count; ++i)
    points.push_back(line.At(line.Length() * float(i) / float(count)) + vec3(0, plan.ground, 0));
  return points;
}

std::vector<std::pair<vec2, vec2>> PlanLayout::Mouths(vec2 p, vec2 q) const {
  std::vector<std::pair<vec2, vec2>> mouths;
  const float length = glm::distance(p, q);
  const vec2 way = (q - p) / length;
  for (const CurvedStreet& curve : plan.curves)
    for (const vec3& end : {curve.through.front(), curve.through.back()}) {
      const vec2 there = vec2(end.x, end.z) - p;
      const float along = glm::dot(there, way), half = Kind(curve.kind).half;
      if (along > half && along < length - half && glm::distance(there, way * along) < 1)
        mouths.push_back({p + way * (along - half), p + way * (along + half)});
    }
  std::sort(mouths.begin(), mouths.end(),
            [&](const auto& a, const auto& b) { return glm::distance(p, a.first) < glm::distance(p, b.first); });
  return mouths;
}

float PlanLayout::DistanceToCurves(vec2 p) const {
  float nearest = INFINITY;
  for (size_t i = 0; i < curvePoints.size(); ++i)
    for (const vec3& q : curvePoints[i])
      nearest = std::min(nearest, glm::distance(p, vec2(q.x, q.z)) - Kind(plan.curves[i].kind).half);
  return nearest;
}
