// The guide line on the road: two bright rails and arrows that run ahead. uv: −1 to 1 across, metres along.
#vertex
out vec2 vUv;
out vec3 vFromEye;
out vec4 vColour;
void main() {
  vec3 p = toWorld(aPosition);
  vUv = aUv, vFromEye = p - uEye.xyz, vColour = aColour;
  gl_Position = uView * vec4(p, 1);
  gl_Position.z -= 0.0006 * gl_Position.w;
}
#fragment
in vec2 vUv;
in vec3 vFromEye;
in vec4 vColour;
out vec4 oColour;
void main() {
  float across = abs(vUv.x), distance_ = length(vFromEye);
  float edge = smoothstep(1.0, 0.55, across), rail = smoothstep(0.16, 0.0, abs(across - 0.74));
  float pixel = fwidth(vUv.y) * 0.5 + 0.02, cell = fract((vUv.y + across * 1.1 - uTime.x * 3.0) / 4.0);
  float arrow = smoothstep(0.0, pixel, cell) * smoothstep(0.42 + pixel, 0.42, cell) * smoothstep(0.70, 0.60, across);
  float near = clamp(1.0 - distance_ / 320.0, 0.0, 1.0) * smoothstep(2.0, 7.0, distance_);
  float cover = clamp(edge * 0.42 + rail * 0.95 + arrow * 0.90, 0.0, 1.0) * near * vColour.a;
  oColour = vec4(mix(vColour.rgb, vec3(0.85, 1.0, 1.0), clamp(rail * 0.35 + arrow * 0.25, 0.0, 1.0)) * cover, cover * 0.86);
}
