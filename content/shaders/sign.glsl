// Signs, posters and awnings from one atlas, whose alpha is the glow of each texel. data.x: strength of the glow.
#vertex
uniform sampler2DShadow tShadow;
out vec3 vLight;
out vec4 vGlow, vHaze;
out vec2 vUv;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz);
  gl_Position = uView * vec4(p + moved(p), 1);
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.25, 1)).xyz, 0.0);
  vec3 lamps = nightGlow(p.y) * (2.0 - n.y);  // at night shop windows also light awnings from below
  vLight = aColour.rgb * factor(ambient(n.y) + lamps + uSunColour.rgb * (max(dot(n, uSun.xyz), 0.0) * sun));
  vHaze = hazeShown(p - uEye.xyz);
  vUv = aUv;
  float glow = aData.x / 255.0 * uSunColour.w;
  vGlow = vec4(aColour.rgb * min(glow * 0.62, 1.15), min(glow * 0.30, 1.0));
}
#fragment
in vec3 vLight;
in vec4 vGlow, vHaze;
in vec2 vUv;
out vec4 oColour;
uniform sampler2D tMain;
void main() {
  vec4 texel = texture(tMain, vUv);
#ifdef CUT
  if (texel.a < 0.45) discard;
  oColour = vec4(show(texel.rgb * (vLight + vGlow.rgb)) * vHaze.a + vHaze.rgb, 0);
#else
  oColour = vec4(show(texel.rgb * (vLight + vGlow.rgb * texel.a)) * vHaze.a + vHaze.rgb, texel.a * vGlow.a);
#endif
}
