// Shop fronts: one ray-box test per pixel gives a room behind the pane, with wall, goods, floor and lights.
#include wall
#fragment
void main() {
  float sun = texture(tShadow, vShadow);
  vec2 pixel = max(fwidth(vCell), vec2(1e-4)), cell = floor(vCell), inCell = vCell - cell;
  float luck = chance(cell + vData.z), luck2 = chance(cell + vData.z * 1.7 + 9.0);

  vec3 view = vFromEye * inversesqrt(dot(vFromEye, vFromEye));
  vec3 along = abs(vNormal.x) > 0.5 ? vec3(0, 0, 1) : vec3(1, 0, 0);
  vec3 ray = vec3(dot(view, along), view.y, max(-dot(view, vNormal), 0.02));
  vec3 room = vec3(4.4, 3.7, 3.6), start = vec3(inCell * room.xy, 0);
  vec3 reach = (step(vec3(0), ray) * room - start) / (ray + (2.0 * step(vec3(0), ray) - 1.0) * 1e-5);
  vec3 hit = start + ray * min(reach.z, min(reach.x, reach.y));
  float back = step(reach.z, min(reach.x, reach.y)), side = step(reach.x, min(reach.y, reach.z));

  vec3 paint = mix(vec3(0.92, 0.62, 0.34), vec3(0.42, 0.70, 0.76), step(0.45, luck));
  paint = mix(paint, vec3(0.86, 0.36, 0.38), step(0.78, luck));
  vec2 shelf = vec2(hit.x * 1.5, hit.y * 1.25), inShelf = fract(shelf);
  float item = chance(floor(shelf) + luck * 50.0);
  float goods = step(0.12, inShelf.x) * step(inShelf.x, 0.50 + 0.42 * item) * step(0.10, inShelf.y) * step(inShelf.y, 0.40 + 0.5 * fract(item * 7.0)) * step(hit.y, 2.7);
  vec3 goodsColour = mix(vec3(1.0, 0.22, 0.16), vec3(0.10, 0.55, 0.66), step(0.4, item));
  goodsColour = mix(goodsColour, vec3(1.2, 0.85, 0.30), step(0.72, item));
  vec3 inside = back * mix(paint, goodsColour, goods) + side * paint * 0.70;
  inside += (1.0 - back) * (1.0 - side) * (ray.y > 0.0 ? vec3(1.5, 1.35, 1.1) * mix(0.42, 1.0, step(0.62, fract(hit.x * 0.9 + 0.3))) : vec3(0.42, 0.30, 0.22));
  inside *= mix(1.0, 0.50, hit.z / room.z * 0.6) * uLit.rgb * (0.90 + uLit.a * 1.12);

  vec3 mirrored = view - 2.0 * dot(view, vNormal) * vNormal;
  vec3 sky = mix(uStreet.rgb, mix(uSkyLow.rgb, uSkyHigh.rgb, 0.4), clamp(mirrored.y * 2.4, 0.0, 1.0));
  float grazing = 1.0 + dot(view, vNormal);
  grazing *= grazing;
  vec3 colour = mix(sqrt(inside), sky, 0.14 + 0.6 * grazing * grazing);

  // Bars, a door in some, the wall around.
  float thirds = inCell.x * 3.0, bar = abs(thirds - floor(thirds + 0.5)) / 3.0;
  float frame = clamp((0.014 - bar) / max(pixel.x, 1e-3) + 0.5, 0.0, 1.0);
  frame = max(frame, clamp((0.012 - abs(inCell.y - 0.74)) / pixel.y + 0.5, 0.0, 1.0));
  float sill = mix(0.15, 0.02, step(0.7, luck2) * step(abs(inCell.x - 0.5), 0.1667));
  float glass = clamp((inCell.y - sill) / pixel.y + 0.5, 0.0, 1.0) * clamp((0.93 - inCell.y) / pixel.y + 0.5, 0.0, 1.0) * clamp((0.465 - abs(inCell.x - 0.5)) / pixel.x + 0.5, 0.0, 1.0);
  vec3 wall = mix(vShade, vLit, sun);
  colour = mix(wall, mix(colour, wall * 0.55, frame), glass);
  oColour = vec4(colour * vHaze.a + vHaze.rgb, glass * uLit.a * 0.16);
}
