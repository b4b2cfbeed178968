// Blurs the glow in one direction.
#include full
#fragment
uniform sampler2D tMain;
uniform vec2 uStep;
uniform vec4 uShares;  // weights: the centre, then one, two and three steps to either side
void main() {
  vec3 sum = texture(tMain, vUv).rgb * uShares.x;
  sum += (texture(tMain, vUv - uStep).rgb + texture(tMain, vUv + uStep).rgb) * uShares.y;
  sum += (texture(tMain, vUv - uStep * 2.0).rgb + texture(tMain, vUv + uStep * 2.0).rgb) * uShares.z;
  sum += (texture(tMain, vUv - uStep * 3.0).rgb + texture(tMain, vUv + uStep * 3.0).rgb) * uShares.w;
  oColour = vec4(sum, 1);
}
