// A single colour for a whole material. Code can set it, and it may be brighter than white. GLOWS: independent of the
// light. PAINTED: a picture with holes, flat on the ground.
#vertex
uniform vec4 uTint;  // w: how much it reflects the sky and the street
uniform sampler2DShadow tShadow;
out vec3 vColour;
out vec4 vHaze;
out vec2 vUv;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), colour = aColour.rgb * uTint.rgb;
  gl_Position = uView * vec4(p, 1);
  vHaze = hazeShown(p - uEye.xyz);
  vUv = aUv;
#ifdef GLOWS
  vColour = 1.0 - exp(-1.3 * colour);
#else
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.25, 1)).xyz, 0.0);
  vec3 light = ambient(n.y) + nightGlow(p.y) + uSunColour.rgb * (max(dot(n, uSun.xyz), 0.0) * sun);
#ifdef PAINTED
  vColour = colour * factor(light);
#else
  vec3 view = normalize(p - uEye.xyz), mirrored = reflect(view, n);
  float grazing = 1.0 - max(-dot(view, n), 0.0);
  vec3 around = mix(uStreet.rgb, uSkyHigh.rgb, smoothstep(-0.1, 0.7, mirrored.y));
  vColour = mix(tone(colour * colour * light), around, uTint.w * (0.10 + 0.45 * grazing * grazing));
#endif
#endif
}
#fragment
in vec3 vColour;
in vec4 vHaze;
in vec2 vUv;
out vec4 oColour;
uniform vec4 uGlow;  // x: strength of the glow
uniform sampler2D tMain;
void main() {
#ifdef PAINTED
  vec4 texel = texture(tMain, vUv);
  oColour = vec4((show(texel.rgb * vColour) * vHaze.a + vHaze.rgb) * texel.a, texel.a);
#else
  oColour = vec4(vColour * vHaze.a + vHaze.rgb, uGlow.x);
#endif
}
