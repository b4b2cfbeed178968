// House walls with windows that need no texture. Box-filtered pulses keep them from flickering in the distance. PLAIN:
// panes without frames, reflections and individual lights.
#include wall
#fragment
void main() {
  float sun = texture(tShadow, vShadow);
  vec3 wall = mix(vShade, vLit, sun);
  vec2 pixel = max(fwidth(vCell), vec2(1e-4)), perPixel = 1.0 / pixel, size = vWindow.xy, low = vWindow.zw;

  // The fraction of this pixel that is glass.
  vec2 a = vCell - 0.5 * pixel - low, b = a + pixel, cellA = floor(a), cellB = floor(b);
  vec2 cover = ((cellB - cellA) * size + min(b - cellB, size) - min(a - cellA, size)) * perPixel;
  float glassShare = cover.x * cover.y, bright = 1.0 + vLook.y * cover.y;  // the wall, with its bands

#ifdef PLAIN
  vec3 pane = mix(mix(uStreet.rgb, uSkyLow.rgb, clamp(vHeight + 0.35, 0.0, 1.0)), vec3(0.85, 0.78, 0.60), uLit.a * uLit.r);
  oColour = vec4(mix(wall * bright, pane, glassShare) * vHaze.a + vHaze.rgb, glassShare * uLit.a * uLit.b * 0.2);
#else
  vec2 cell = floor(vCell), inCell = vCell - cell, inPane = (inCell - low) / size;
  float largest = max(pixel.x, pixel.y);  // details fade out before they flicker
  float near = clamp(1.4 - 2.2 * largest, 0.0, 1.0), close = clamp(1.3 - 7.0 * largest, 0.0, 1.0);
  float luck = chance(cell + vLook.x), pale = grey(wall) * bright;

  float perMetre = inversesqrt(dot(vRay, vRay)), rise = vRay.y * perMetre;
  float skyShare = clamp(rise * 2.2 + vHeight + (luck - 0.5) * 0.35 * near, 0.0, 1.0);
  vec3 glass = mix(uStreet.rgb, mix(uSkyLow.rgb, uSkyHigh.rgb, clamp(rise * 1.6, 0.0, 1.0)), skyShare);
  float glint = max(dot(vRay, vMirroredSun) * perMetre, 0.0);
  glint *= glint; glint *= glint; glint *= glint; glint *= glint;
  glass += uGlint.rgb * (glint * glint * sun);

  // A diagonal gleam, and blinds in some windows. The reveal shades the top and one side of the pane.
  float gleam = 1.0 + 0.16 * close * step(0.72, fract(inPane.x * 0.8 - inPane.y * 0.5 + luck));
  float blind = 0.8 * close * step(0.5 + 3.0 * fract(luck * 11.0), inPane.y);
  float reveal = 1.0 - near * (0.22 * max(step(0.83, inPane.y), step(inPane.x, 0.07)) - 0.12 * (luck - 0.5));
  glass = glass * (gleam * (1.0 - blind) * reveal) + 1.1 * pale * blind * reveal;

  float lit = mix(step(1.0 - uLit.a, luck), uLit.a, 1.0 - near);
  vec3 lamp = fract(luck * 7.3) < 0.82 ? vec3(1.0, 0.88, 0.62) : vec3(0.90, 0.96, 1.0);
  glass = mix(glass, lamp * (0.80 + 0.25 * inCell.y), lit * uLit.r);

  // A pale frame, a bar in the middle, and a ledge under each floor with its shadow below.
  vec2 fromMiddle = abs(inCell - low - 0.5 * size), outside = fromMiddle - 0.5 * size;
  float framed = size.x < 0.97 ? near : 0.0, barred = size.x > 0.44 ? 0.8 * framed : 0.0;
  float frame = 1.0 + 0.26 * framed * clamp(0.5 + (0.036 - max(outside.x, outside.y)) * perPixel.x, 0.0, 1.0);
  glassShare *= 1.0 - barred * clamp(0.5 + (0.010 - fromMiddle.x) * perPixel.x, 0.0, 1.0);
  float clear = clamp(1.4 - 5.0 * pixel.y, 0.0, 1.0) * vLook.z;
  vec2 ledge = clamp(vec2(0.09 - inCell.y, inCell.y - 0.94) * perPixel.y + 0.5, 0.0, 1.0) * vec2(0.55, 0.30) * clear;
  wall = (wall * (bright * (1.0 - ledge.x)) + 1.3 * pale * ledge.x) * (frame * (1.0 - ledge.y));

  oColour = vec4(mix(wall, glass, glassShare) * vHaze.a + vHaze.rgb, glassShare * lit * uLit.b * 0.35);
#endif
}
