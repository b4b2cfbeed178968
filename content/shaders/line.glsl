// The guide line on the road: two bright rails, and arrows that move forwards. uv: −1 to 1 across, metres along. The
// colour's alpha fills it: slightly on straights, completely before a bend.
#vertex
out vec2 vUv;
out vec4 vColour;
void main() {
  vec3 p = toWorld(aPosition);
  vUv = aUv, vColour = aColour;
  gl_Position = uView * vec4(p, 1);
  gl_Position.z -= 0.0006 * gl_Position.w;
}
#fragment
in vec2 vUv;
in vec4 vColour;
out vec4 oColour;
void main() {
  float across = abs(vUv.x), distance_ = 1.0 / gl_FragCoord.w, fromRail = abs(across - 0.88);
  vec2 pixel = fwidth(vUv) + 0.01;
  float rail = clamp((0.055 - fromRail) / pixel.x + 0.5, 0.0, 1.0), glow = max(1.0 - fromRail * 2.4, 0.0);
  float cell = fract((vUv.y + across * 1.7 - uTime.x * 3.0) / 4.0) * 4.0;
  float arrow = clamp(min(cell, 1.3 - cell) / pixel.y + 0.5, 0.0, 1.0) * clamp((0.70 - across) / pixel.x, 0.0, 1.0);
  float near = clamp(1.0 - distance_ / 320.0, 0.0, 1.0) * smoothstep(6.5, 10.0, distance_);
  float cover = max(rail, 0.16 + 0.34 * vColour.a + 0.40 * glow * glow + arrow * (0.38 + 0.30 * vColour.a)) * step(across, 0.99) * near;
  cover *= 1.0 - 0.6 * uNightGlow.r;  // otherwise it would burn out at night
  oColour = vec4(mix(vColour.rgb, vec3(0.85, 1.0, 1.0), max(rail * 0.55, arrow * 0.3)) * cover, cover * 0.86);
}
