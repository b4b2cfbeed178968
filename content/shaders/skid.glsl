// Skid marks, multiplied onto the picture. uv: −1 to 1 across, metres along. The colour's alpha is their darkness.
#vertex
out vec2 vUv;
out float vDark;
void main() {
  vec3 p = toWorld(aPosition);
  vUv = aUv, vDark = aColour.a * clamp(2.0 - length(p - uEye.xyz) / 70.0, 0.0, 1.0);
  gl_Position = uView * vec4(p, 1);
  gl_Position.z -= 0.0005 * gl_Position.w;
}
#fragment
in vec2 vUv;
in float vDark;
out vec4 oColour;
void main() {
  float across = abs(vUv.x), tread = 0.86 + 0.14 * cos(across * 12.0), streak = 0.9 + 0.1 * sin(vUv.y * 5.3 + sin(vUv.y * 1.7) * 2.0);
  float dark = vDark * (1.0 - smoothstep(0.72, 1.0, across)) * tread * streak;
  oColour = vec4(mix(vec3(1), vec3(0.36, 0.35, 0.37), dark), 1);
}
