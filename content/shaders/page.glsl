// The ground lightmap, calculated from the sun's depth map and one seen from above. Alpha contains stains.
#include full
#fragment
uniform sampler2D tShadow, tAbove, tGround, tNoise;
uniform vec4 uArea;    // lower x and z, size, height of the streets
// Height at depth 0, range, radius in which it searches for shadows, additional blur of their edges
uniform vec4 uHeights;
float height(sampler2D map, vec2 p) { return uHeights.x - textureLod(map, p, 0.0).r * uHeights.y; }
void main() {
  vec2 place = uArea.xy + vUv * uArea.z, metre = vec2(1.0 / uArea.z);
  // On a hill, the sun ray hits the same spot of the depth map from slightly further aside.
  float rise = max(height(tGround, vUv) - uArea.w - 0.1, 0.0), street = uArea.w + rise;
  vec2 sunny = vUv - uSun.xz / uSun.y * rise * metre;
  // The average height of what blocks the sun here. High blockers cast softer shadows.
  float sum = 0.0, count = 0.0;
  for (int i = 0; i < 16; ++i) {
    float angle = float(i) * 2.39996, r = pow((float(i) + 0.3) / 16.0, 1.25) * uHeights.z * 1.6;
    float h = height(tShadow, sunny + vec2(cos(angle), sin(angle)) * r * metre);
    if (h > street + 0.16) { sum += h - street; count += 1.0; }
  }
  float sun = 1.0;
  if (count > 0.0) {
    float radius = clamp(sum / count * 0.028, 0.09, uHeights.z * 1.6) + uHeights.w;
    sun = 0.0;
    for (int i = 0; i < 20; ++i) {
      float angle = float(i) * 2.39996, r = sqrt((float(i) + 0.5) / 20.0) * radius;
      sun += height(tShadow, sunny + vec2(cos(angle), sin(angle)) * r * metre) > street + 0.13 ? 0.0 : 1.0;
    }
    sun /= 20.0;
  }
  float hidden = 0.0;
  for (int i = 0; i < 8; ++i) {
    float angle = float(i) * 0.7854, most = 0.0;
    vec2 d = vec2(cos(angle), sin(angle));
    for (int j = 0; j < 3; ++j) {
      float r = j == 0 ? 1.2 : (j == 1 ? 4.5 : 15.0), h = max(height(tAbove, vUv + d * r * metre) - street - 0.25, 0.0);
      most = max(most, h / (h + r * 1.1));
    }
    hidden += most;
  }
  float open = 1.0 - 0.80 * hidden / 8.0;
  vec3 light = uAmbientUp.rgb * open + (uAmbientDown.rgb * 0.55 + uSunColour.rgb * 0.18) * (1.0 - open) + uSunColour.rgb * uSun.y * sun;
  float stains = texture(tNoise, place / 23.0).r * 0.55 + texture(tNoise, place / 5.3 + 0.3).g * 0.45;
  oColour = vec4(tone(light * 0.25), stains);
}
