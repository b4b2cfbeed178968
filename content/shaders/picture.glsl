// Copies the finished picture to the screen. EFFECTS: adds the screen effects, which takes twice the time.
#include full
#fragment
uniform sampler2D tMain;
uniform vec4 uFade;      // colour and strength
uniform vec4 uVignette;  // colour and strength
uniform vec2 uLens;      // distortion, scale
void main() {
  vec2 p = vUv - 0.5;
#ifdef EFFECTS
  p *= (1.0 + uLens.x * dot(p, p) * 4.0) / uLens.y;
  vec3 c = texture(tMain, p + 0.5).rgb * (1.03 - 0.36 * dot(p, p));
  c = mix(c, uVignette.rgb, uVignette.a * smoothstep(0.15, 0.75, dot(p, p) * 2.0));
  oColour = vec4(mix(c, uFade.rgb, uFade.a), 1);
#else
  oColour = vec4(texture(tMain, vUv).rgb * (1.03 - 0.36 * dot(p, p)), 1);
#endif
}
