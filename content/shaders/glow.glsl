// Light sprites, added. STREAK: the same light mirrored in the wet road. Row0: place and size; Row1: colour.
#vertex
out vec2 vCorner;
flat out vec3 vColour;
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  vCorner = corner;
  vec3 fromEye = iRow0.xyz - uEye.xyz;
  float distance_ = length(fromEye), clear = clamp(1.0 - (distance_ - uHaze.x) * uHaze.y * 0.8, 0.15, 1.0);
#ifdef STREAK
  float height = iRow0.y - ground, eye = uEye.y - ground, far = length(fromEye.xz), reach = far * eye / (height + eye);
  vec2 along = fromEye.xz / far, side = vec2(-along.y, along.x);
  vec2 p = uEye.xz + along * (reach + corner.y * (0.30 * reach + 0.8)) + side * corner.x * (iRow0.w * 0.32 + 0.06 + reach * 0.004);
  vColour = iRow1.rgb * clear * clamp(18.0 / (height * 1.5 + 6.0), 0.0, 1.0) * smoothstep(7.0, 26.0, reach);
  gl_Position = uView * vec4(p.x, ground + 0.24, p.y, 1);
  gl_Position.z -= 0.0003 * gl_Position.w;
#else
  float size = iRow0.w * (1.0 + distance_ * 0.007);
  vColour = iRow1.rgb * clear;
  gl_Position = uView * vec4(iRow0.xyz + (uRight.xyz * corner.x + uUp.xyz * corner.y) * size - fromEye / distance_ * 0.3, 1);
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
