// Asphalt with road markings. uv: metres across from the middle, and along; data: lanes, half the width * 8, length in
// dm, as packed by SetRoad in tools/city/streets/Streets.cpp.
#include ground
#fragment
float band(float distance, float half_, float pixel) { return max(min(distance + pixel * 0.5, half_) - max(distance - pixel * 0.5, -half_), 0.0) / pixel; }
float luckOf(vec2 cell) { vec2 a = fract(cell * vec2(0.3183, 0.7071)); return fract((a.x + 3.7) * (a.y + 5.3) * 91.7 + a.x * 57.3); }
void main() {
  vec4 page = texture(tPage, vPage);
  vec2 pixel = max(fwidth(vUv), vec2(1e-3)), perPixel = 1.0 / pixel;
  float halfWidth = vRoad.y, length_ = vRoad.z, marked = step(0.5, vRoad.x);
  float lane = vRoad.w, across = abs(vUv.x), side = vUv.x / lane, lanes = abs(side);
  float line = floor(lanes + 0.5), fromEnd = min(vUv.y, length_ - vUv.y);
  float middle = step(line, 0.5) * marked, edge = step(halfWidth - 0.6, line * lane);

  // Lane lines: 2 m dashes with 4 m gaps, a double line in the middle, a solid one at the edge.
  float from = (vUv.y - pixel.y * 0.5) / 6.0, to = from + pixel.y / 6.0, cellA = floor(from), cellB = floor(to);
  float dash = ((cellB - cellA) * 0.33 + min(to - cellB, 0.33) - min(from - cellA, 0.33)) * 6.0 * perPixel.y;
  float offset = mix(mix(abs(across - line * lane), across - 0.16, middle), across - halfWidth + 0.45, edge);
  float lines = band(offset, 0.068, pixel.x) * mix(dash, 1.0, max(middle, edge)) * clamp((fromEnd - 8.2) * perPixel.y, 0.0, 1.0);

  // A crossing and a stop line at each end. Walkways.cpp and Traffic.cpp in tools/city make pedestrians and cars wait
  // there.
  float a = (vUv.x - pixel.x * 0.5) / 1.1, b = a + pixel.x / 1.1, barA = floor(a), barB = floor(b);
  float zebra = ((barB - barA) * 0.5 + min(b - barB, 0.5) - min(a - barA, 0.5)) * 1.1 * perPixel.x * band(fromEnd - 4.0, 1.7, pixel.y) * step(across, halfWidth - 0.6);
  float stop = band(fromEnd - 7.2, 0.22, pixel.y) * step(0.0, vUv.x * (vUv.y - length_ * 0.5)) * step(across, halfWidth - 0.4);
  float white = max(zebra, stop), marks = max(lines, white) * marked;

  // Slabs of different age with joints, stains, cracks in older ones, and darker tyre tracks.
  float age = fract(cellB * 0.7549 + floor(side) * 0.5698);
  float joint = ((cellB - cellA) * 0.018 + min(to - cellB, 0.018) - min(from - cellA, 0.018)) * 6.0 * perPixel.y;
  float crack = clamp(1.0 - abs(page.a - 0.5) * 80.0, 0.0, 1.0) * clamp(1.2 - pixel.x * 12.0, 0.0, 1.0);
  float tracks = clamp(1.0 - abs(abs(fract(lanes) - 0.5) - 0.24) * 7.0, 0.0, 1.0);

  // Each lane consists of 9 m sections. Some have been repaired with new asphalt and a tar seam, others have skid
  // marks. An incomplete section at the end has neither, because the junction would cut them off.
  vec2 stretch = vec2(floor(side), floor(vUv.y / 9.0)), in_ = vec2((fract(side) - 0.5) * lane, fract(vUv.y / 9.0) * 9.0 - 4.5);
  float fate = mix(0.5, luckOf(stretch), step(9.0 * stretch.y + 9.0, length_)), shape = fract(fate * 37.0);
  vec2 outside = abs(in_ - vec2(0.5 - shape, shape)) - vec2(0.55 + 0.5 * shape, 2.6 - 1.7 * shape);
  vec2 filled = clamp(0.5 - outside * perPixel, 0.0, 1.0), sealed = clamp(0.5 - (outside - 0.07) * perPixel, 0.0, 1.0);
  float mended = step(fate, 0.34) * filled.x * filled.y, seam = step(fate, 0.34) * sealed.x * sealed.y - mended;
  float braked = step(0.72, fate) * band(abs(in_.x + 0.3 * shape) - 0.74, 0.10, pixel.x) * clamp(1.5 - abs(in_.y) * 0.36, 0.0, 1.0);

  // The grain is fine when the car stands still. The faster it drives, the longer the streaks. On junctions, vUv.y
  // points north, so the streaks have to be turned for cars that drive east or west.
  bool turned = marked < 0.5 && abs(uRight.z) > abs(uRight.x);
  vec2 way = turned ? vUv.yx : vUv;
  float row = floor(way.x * 9.0), at = way.y * 0.45 + fract(row * 0.618) * 9.0, streak = floor(at), end = at - streak;
  float luck = fract(fract(row * 0.3183) * 91.7 + fract(streak * 0.7071) * 57.3) - 0.5;
  float drawn = luck * end * (1.0 - end) * clamp(1.4 - (turned ? pixel.y : pixel.x) * 9.0, 0.0, 1.0) * 1.5 * uLeftOut.w;
  float fine = 0.0;
  if (uLeftOut.w < 0.5) fine = (luckOf(floor(vUv * 40.0)) - 0.5) * clamp(1.5 - max(pixel.x, pixel.y) * 40.0, 0.0, 1.0) * (1.0 - 2.0 * uLeftOut.w);
  float worn = 0.82 + 0.44 * page.a + drawn + 0.22 * fine - age * (0.16 + 0.08 * crack) - (0.08 * tracks + 0.30 * joint) * marked - 0.17 * mended - 0.34 * seam - 0.26 * braked;
  vec3 paint = mix(vec3(0.90), vec3(0.93, 0.74, 0.30), middle * (1.0 - white));
  vec3 colour = mix(vColour * worn, paint, marks * (0.62 + 0.36 * page.a));
  // At night the road is wet: darker, and it reflects the sky, most of all at shallow angles.
  float along = max(1.0 - 1.6 * (uEye.y - ground) * gl_FragCoord.w, 0.0), wet = uNightGlow.r * (0.7 + 0.6 * page.a) * (1.0 - 0.7 * marks);
  oColour = vec4(show(page.rgb * 2.0 * colour) * (1.0 - wet * vec3(1.1, 0.9, 0.4)) * vHaze.a + vHaze.rgb + uSkyLow.rgb * (wet * (0.1 + 1.1 * along * along)), 0);
}
