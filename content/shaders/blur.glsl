// Spreads the glow in one direction.
#include full
#fragment
uniform sampler2D tMain;
uniform vec2 uStep;
void main() {
  vec3 sum = texture(tMain, vUv).rgb * 0.28;
  sum += (texture(tMain, vUv - uStep).rgb + texture(tMain, vUv + uStep).rgb) * 0.22;
  sum += (texture(tMain, vUv - uStep * 2.0).rgb + texture(tMain, vUv + uStep * 2.0).rgb) * 0.11;
  sum += (texture(tMain, vUv - uStep * 3.0).rgb + texture(tMain, vUv + uStep * 3.0).rgb) * 0.03;
  oColour = vec4(sum, 1);
}
