// House walls with windows that need no texture: box-filtered pulses, so that they stay calm far away. PLAIN: panes
// without frames, reflections and lamps of their own.
#include wall
#fragment
void main() {
  float sun = texture(tShadow, vShadow);
  vec3 wall = mix(vShade, vLit, sun);
  vec2 pixel = max(fwidth(vCell), vec2(1e-4)), perPixel = 1.0 / pixel;
  vec2 size = vData.xy * (1.0 / 255.0), low = vec2(0.5 - 0.5 * size.x, 0.56 * (1.0 - size.y));

  // How much of this pixel is glass.
  vec2 a = vCell - 0.5 * pixel - low, b = a + pixel, cellA = floor(a), cellB = floor(b);
  vec2 cover = ((cellB - cellA) * size + min(b - cellB, size) - min(a - cellA, size)) * perPixel;
  float glassShare = cover.x * cover.y;
  float ledges = step(1.0, vData.w);
  wall *= 1.0 + ledges * (vData.w / 128.0 - 1.0) * 0.25 * cover.y;

#ifdef PLAIN
  vec3 pane = mix(mix(uStreet.rgb, uSkyLow.rgb, clamp(vHeight + 0.35, 0.0, 1.0)), vec3(0.85, 0.78, 0.60), uLit.a * uLit.r);
  oColour = vec4(mix(wall, pane, glassShare) * vHaze.a + vHaze.rgb, glassShare * uLit.a * uLit.b * 0.2);
#else
  vec2 cell = floor(vCell), inCell = vCell - cell;
  float near = clamp(1.4 - 2.2 * max(pixel.x, pixel.y), 0.0, 1.0);  // details fade before they flicker
  float luck = chance(cell + vData.z);
  vec2 inPane = (inCell - low) / size;

  vec3 view = vFromEye * inversesqrt(dot(vFromEye, vFromEye));
  vec3 mirrored = view - 2.0 * dot(view, vNormal) * vNormal;
  float skyShare = clamp(mirrored.y * 2.2 + vHeight + (luck - 0.5) * 0.35 * near, 0.0, 1.0);
  vec3 glass = mix(uStreet.rgb, mix(uSkyLow.rgb, uSkyHigh.rgb, clamp(mirrored.y * 1.6, 0.0, 1.0)), skyShare);
  float glint = max(dot(mirrored, uSun.xyz), 0.0);
  glint *= glint; glint *= glint; glint *= glint; glint *= glint;
  glass += uGlint.rgb * (glint * glint * sun);
  // A slanting gleam, and a blind in some; the reveal shades the top and one side of the pane.
  float close = clamp(1.3 - 7.0 * max(pixel.x, pixel.y), 0.0, 1.0);
  glass *= 1.0 + 0.16 * close * step(0.72, fract(inPane.x * 0.8 - inPane.y * 0.5 + luck));
  glass = mix(glass, vec3(1.1 * grey(wall)), 0.8 * close * step(0.5 + 3.0 * fract(luck * 11.0), inPane.y));
  glass *= 1.0 - near * (0.22 * max(step(0.83, inPane.y), step(inPane.x, 0.07)) - 0.12 * (luck - 0.5));

  float lit = mix(step(1.0 - uLit.a, luck), uLit.a, 1.0 - near);
  vec3 lamp = mix(vec3(1.0, 0.88, 0.62), vec3(0.90, 0.96, 1.0), step(0.82, fract(luck * 7.3)));
  glass = mix(glass, lamp * (0.80 + 0.25 * inCell.y), lit * uLit.r);

  // Pale frame, middle bar, a ledge under each floor with its shade below.
  vec2 outside = (abs(inPane - 0.5) - 0.5) * size;
  float framed = step(size.x, 0.97) * near;
  wall *= 1.0 + 0.26 * framed * clamp(0.5 + (0.036 - max(outside.x, outside.y)) * perPixel.x, 0.0, 1.0);
  glassShare *= 1.0 - 0.8 * framed * step(0.44, size.x) * clamp(0.5 + (0.010 - abs(inPane.x - 0.5) * size.x) * perPixel.x, 0.0, 1.0);
  float clear = clamp(1.4 - 5.0 * pixel.y, 0.0, 1.0) * (0.2 + 0.8 * ledges);
  vec2 ledge = clamp((vec2(0.09 - inCell.y, inCell.y - 0.94)) * perPixel.y + 0.5, 0.0, 1.0) * clear;
  wall = mix(wall, vec3(1.3 * grey(wall)), 0.55 * ledge.x) * (1.0 - 0.30 * ledge.y);

  oColour = vec4(mix(wall, glass, glassShare) * vHaze.a + vHaze.rgb, glassShare * lit * uLit.b * 0.35);
#endif
}
