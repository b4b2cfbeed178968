// Anti-aliasing: where a channel changes across a pixel, mixes it half and half with the average of its two neighbours
// along the edge. GLOW: adds the narrow and the wide glow. SmoothAndGlow does the same on the CPU.
#include full
#fragment
uniform sampler2D tMain, tDetail, tSky;
uniform vec2 uGlow;
void main() {
  ivec2 p = ivec2(gl_FragCoord.xy), last = textureSize(tMain, 0) - 1;
  vec4 middle = texelFetch(tMain, p, 0);
  vec4 left = texelFetch(tMain, max(p - ivec2(1, 0), 0), 0), right = texelFetch(tMain, min(p + ivec2(1, 0), last), 0);
  vec4 below = texelFetch(tMain, max(p - ivec2(0, 1), 0), 0), above = texelFetch(tMain, min(p + ivec2(0, 1), last), 0);
  vec4 across = abs(right - left), along = abs(above - below);
  vec4 neighbours = mix(above + below, left + right, step(across, along + 0.001)) * 0.5;
  vec4 edge = step(22.5 / 255.0, max(across, along));
  vec3 colour = mix(middle, neighbours, edge * 0.5).rgb;
#ifdef GLOW
  colour += texture(tDetail, vUv).rgb * uGlow.x + texture(tSky, vUv).rgb * uGlow.y;
#endif
  oColour = vec4(colour, 1);
}
