// Shop fronts: one ray-box test per pixel draws a room behind the glass, with a back wall, goods, floor and lights.
#include wall
#fragment
void main() {
  float sun = texture(tShadow, vShadow);
  vec2 pixel = max(fwidth(vCell), vec2(1e-4)), perPixel = 1.0 / pixel, cell = floor(vCell), inCell = vCell - cell;
  float luck = chance(cell + vLook.x), luck2 = fract(luck * 37.0);

  vec3 ray = vRay * inversesqrt(dot(vRay, vRay));
  ray.z = max(ray.z, 0.02);
  vec3 room = vec3(4.4, 3.7, 3.6), start = vec3(inCell * room.xy, 0), ahead = vec3(step(vec2(0), ray.xy), 1);
  vec3 reach = (ahead * room - start) / (ray + (2.0 * ahead - 1.0) * 1e-5);
  vec3 hit = start + ray * min(reach.z, min(reach.x, reach.y));
  float back = step(reach.z, min(reach.x, reach.y)), side = step(reach.x, min(reach.y, reach.z));

  vec3 paint = mix(vec3(1.0, 0.84, 0.60), vec3(0.50, 0.86, 0.92), step(0.45, luck));
  paint = mix(paint, vec3(1.0, 0.62, 0.62), step(0.78, luck));
  vec2 shelf = vec2(mix(hit.x, hit.z, side) * 1.5, hit.y * 1.25), inShelf = fract(shelf);
  float item = chance(floor(shelf) + luck * 50.0);
  float board = step(inShelf.y, 0.10), shelves = 0.75 * step(hit.y, 2.4);
  float goods = (1.0 - board) * step(0.12, inShelf.x) * step(inShelf.x, 0.10 + 0.82 * item) * step(inShelf.y, 0.40 + 0.5 * fract(item * 7.0));
  vec3 goodsColour = mix(vec3(1.0, 0.22, 0.16), vec3(0.10, 0.55, 0.66), step(0.4, item));
  goodsColour = mix(goodsColour, vec3(1.2, 0.85, 0.30), step(0.72, item));
  vec3 inside = (back + side * 0.80) * (1.0 - 0.45 * board * shelves) * mix(paint, goodsColour, goods * shelves);
  inside += (1.0 - back) * (1.0 - side) * (ray.y > 0.0 ? vec3(1.5, 1.35, 1.1) * mix(0.42, 1.0, step(0.62, fract(hit.x * 0.9 + 0.3))) : vec3(0.42, 0.30, 0.22));
  inside *= mix(1.0, 0.50, hit.z / room.z * 0.6) * uLit.rgb * (1.08 + uLit.a * 0.60);

  float grazing = 1.0 - ray.z;
  vec3 sky = mix(uStreet.rgb, mix(uSkyLow.rgb, uSkyHigh.rgb, 0.4), clamp(ray.y * 2.4 + grazing, 0.0, 1.0));
  grazing *= grazing;
  float gleam = step(0.70, fract(inCell.x * 1.2 - inCell.y * 0.45 + luck2));
  vec3 colour = mix(sqrt(inside), sky, (0.30 + 0.35 * gleam) * (1.13 - 3.0 * uLit.a) + 0.4 * grazing * grazing);

  // Window bars, a door in some shops, and the wall around them.
  float thirds = inCell.x * 3.0, bar = abs(thirds - floor(thirds + 0.5)) / 3.0;
  float frame = clamp((0.014 - bar) * perPixel.x + 0.5, 0.0, 1.0);
  frame = max(frame, clamp((0.012 - abs(inCell.y - 0.74)) * perPixel.y + 0.5, 0.0, 1.0));
  float sill = mix(0.15, 0.02, step(0.7, luck2) * step(abs(inCell.x - 0.5), 0.1667));
  float glass = clamp(min(inCell.y - sill, 0.93 - inCell.y) * perPixel.y + 0.5, 0.0, 1.0) * clamp((0.465 - abs(inCell.x - 0.5)) * perPixel.x + 0.5, 0.0, 1.0);
  vec3 wall = mix(vShade, vLit, sun);
  colour = mix(wall, mix(colour, wall * 0.55, frame), glass);

  // At night a neon tube along the top. tools/city/buildings/Houses.cpp lights the street in the same colour.
  vec3 neon = mix(vec3(1.0, 0.42, 0.72), vec3(0.25, 0.91, 0.86), step(0.5, fract(vLook.x * 0.37)));
  float tube = clamp((0.014 - abs(inCell.y - 0.965)) * perPixel.y + 0.5, 0.0, min(0.028 * perPixel.y, 1.0)) * min(uLit.a * 3.0, 1.0);
  colour = mix(colour, neon, tube);
  oColour = vec4(colour * vHaze.a + vHaze.rgb, glass * uLit.a * 0.16 + tube * 0.5);
}
