// Objects in a room, lit per vertex by its walls. Signs get their colour from a texture whose alpha is their glow.
#vertex
out vec3 vLight;
out vec2 vUv;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz);
  gl_Position = uView * vec4(p, 1);
  vec3 light = ambient(n.y) + roomLight(p + n * 0.3, n, 6.0) + uSunColour.rgb * max(dot(n, uSun.xyz), 0.0) * 0.5;
  vLight = aColour.rgb * factor(light * aColour.a), vUv = aUv;
}
#fragment
in vec3 vLight;
in vec2 vUv;
out vec4 oColour;
#ifdef SIGN
uniform sampler2D tMain;
void main() {
  vec4 texel = texture(tMain, vUv);
#ifdef CUT
  if (texel.a < 0.3) discard;
  oColour = vec4(texel.rgb * 0.97, 0.35);
#else
  oColour = vec4(min(texel.rgb * (vLight + texel.a * 0.9), 1.0), texel.a * 0.2);
#endif
}
#else
void main() { oColour = vec4(show(vLight), 0); }
#endif
