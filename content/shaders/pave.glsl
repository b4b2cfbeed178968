// Paving, lawn, sand. uv.x: metres from the kerb; 15 and more means no slabs.
#include ground
#fragment
void main() {
  vec4 page = texture(tPage, vPage);
  vec2 slab = vPlace / 1.5, pixel = max(fwidth(slab), vec2(1e-3)), cell = floor(slab), off = abs(slab - cell - 0.5);
  vec2 joint = clamp((off - 0.482 + 0.5 * pixel) / pixel, vec2(0), vec2(1)) * min(vec2(1), 0.036 / pixel);
  float fromKerb = vUv.x, natural = step(15.0, fromKerb), perPixel = 1.0 / max(fwidth(fromKerb), 1e-3);
  float kerb = clamp((0.30 - fromKerb) * perPixel + 0.5, 0.0, 1.0), brick = clamp((1.25 - fromKerb) * perPixel + 0.5, 0.0, 1.0) - kerb;
  float luck = fract(sin(dot(cell, vec2(12.99, 78.23))) * 437.5);
  vec3 colour = vColour * (1.0 + (1.0 - natural) * ((luck - 0.5) * 0.09 * clamp(1.3 - pixel.x * 2.0, 0.0, 1.0) - 0.17 * max(joint.x, joint.y)));
  colour = mix(mix(colour, vec3(0.78, 0.58, 0.49), brick * 0.80), vec3(0.81, 0.80, 0.77), kerb);
  oColour = vec4(show(page.rgb * 2.0 * colour * (0.80 + 0.24 * page.a)) * vHaze.a + vHaze.rgb, 0);
}
