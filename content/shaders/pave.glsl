// Paving, lawn and sand. uv.x: metres from the kerb; no slabs from 15 on. uv.y: 1 next to race tracks.
#include ground
#fragment
void main() {
  vec4 page = texture(tPage, vPage);
  vec2 slab = vPlace / 1.5, pixel = max(fwidth(slab), vec2(1e-3)), cell = floor(slab), off = abs(slab - cell - 0.5);
  vec2 joint = clamp((off - 0.482 + 0.5 * pixel) / pixel, vec2(0), vec2(1)) * min(vec2(1), 0.036 / pixel);
  float fromKerb = vUv.x, natural = step(15.0, fromKerb), perPixel = 1.0 / max(fwidth(fromKerb), 1e-3);
  float kerb = clamp((0.30 - fromKerb) * perPixel + 0.5, 0.0, 1.0), brick = clamp((1.25 - fromKerb) * perPixel + 0.5, 0.0, 1.0) - kerb;
  float luck = fract(sin(dot(cell, vec2(12.99, 78.23))) * 437.5);
  // Two-coloured kerb stones along the tracks, which flicker past at speed.
  float along = dot(vPlace, vec2(0.53, 0.47)), blur = fwidth(along);
  vec3 stone = mix(vec3(0.93, 0.92, 0.88), vec3(0.86, 0.36, 0.30), vUv.y * clamp((abs(fract(along) - 0.5) - 0.25) / max(blur, 1e-3) + 0.5, 0.0, 1.0));
  vec3 colour = vColour * (1.0 + (1.0 - natural) * ((luck - 0.5) * 0.09 * clamp(1.3 - pixel.x * 2.0, 0.0, 1.0) - 0.17 * max(joint.x, joint.y)));
  colour = mix(mix(colour, vec3(0.78, 0.58, 0.49), brick * 0.80), stone, kerb);
  oColour = vec4(show(page.rgb * 2.0 * colour * (0.80 + 0.24 * page.a)) * vHaze.a + vHaze.rgb, 0);
}
