// Light sprites, added to the picture. STREAK: their reflection on the wet road. Row0: position and size. A negative
// size is the width of a shop window, which is only visible as a reflection. Row1: colour, and how far away it is
// visible.
#vertex
out vec2 vCorner;
flat out vec3 vColour;
// The fraction of a light's radius in which it visibly brightens the picture. Faint lights are drawn smaller to save
// pixels.
float seen(vec3 colour) {
  const float least = 0.003;  // darker values are invisible
  return sqrt(max(1.0 - sqrt(least / (0.35 * max(max(colour.r, colour.g), max(colour.b, 1e-4)))), 0.0));
}
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  vec3 fromEye = iRow0.xyz - uEye.xyz;
  float distance_ = length(fromEye), clear = clamp(1.0 - (distance_ - uHaze.x) * uHaze.y * 0.8, 0.15, 1.0);
  clear *= clamp(4.0 - 4.0 * distance_ / iRow1.a, 0.0, 1.0);
#ifdef STREAK
  // The reflection is vertical on screen, so on the road it points along the view direction.
  float height = iRow0.y - ground, eye = uEye.y - ground, far = length(fromEye.xz), reach = far * eye / (height + eye);
  vec2 along = fromEye.xz / far, side = vec2(-along.y, along.x);
  bool window = iRow0.w < 0.0;
  float wide = window ? -iRow0.w * min(9.0 / far, 0.8) : iRow0.w * 0.32 + 0.06 + reach * 0.006;
  vColour = iRow1.rgb * clear * clamp(18.0 / (height * 1.5 + 6.0), 0.0, 1.0) * smoothstep(3.0, 8.0, reach);
  vColour *= 1.35 - 0.80 * smoothstep(15.0, 50.0, reach);  // distant reflections overlap
  float aside = abs(dot(along, uRight.xz));
  if (!window) vColour *= clamp(1.5 - 2.0 * aside, 0.25, 1.0);  // lamps appear suddenly round corners
  // Straight ahead, the reflections of the whole street overlap
  vColour *= 0.06 + 0.94 * smoothstep(0.06, 0.30, aside);
  corner *= seen(vColour);
  vCorner = corner;
  vec2 p = uEye.xz + along * (reach + corner.y * (0.45 * reach + 0.8)) + side * corner.x * wide;
  gl_Position = uView * vec4(p.x, ground + 0.24, p.y, 1);
  gl_Position.z -= 0.0003 * gl_Position.w;
#else
  float size = max(iRow0.w, 0.0) * (1.0 + distance_ * 0.007);
  vColour = iRow1.rgb * clear;
  corner *= seen(vColour);
  vCorner = corner;
  // In front of the lamp or the sign that glows. Otherwise, this would cut off half of the light.
  vec3 nearer = fromEye / distance_ * max(0.3, 0.5 * size);
  gl_Position = uView * vec4(iRow0.xyz + (uRight.xyz * corner.x + uUp.xyz * corner.y) * size - nearer, 1);
#endif
}
#fragment
in vec2 vCorner;
flat in vec3 vColour;
out vec4 oColour;
void main() {
#ifdef STREAK
  float a = max(1.0 - vCorner.x * vCorner.x - vCorner.y * vCorner.y, 0.0), core = a * a * a * a;
  a *= a;
#else
  float a = max(1.0 - dot(vCorner, vCorner), 0.0), core = a * a;
  a *= a, core *= core, core *= core;
#endif
  oColour = vec4(vColour * (a * 0.35 + core * 0.65), 0);
}
