// The average glow of each block of 8 x 8 pixels.
#include full
#fragment
uniform sampler2D tMain;
void main() {
  ivec2 low = ivec2(gl_FragCoord.xy) * 8;
  vec3 sum = vec3(0);
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < 8; ++x) {
      vec4 c = texelFetch(tMain, low + ivec2(x, y), 0);
      sum += c.rgb * c.a;
    }
  oColour = vec4(sum / 64.0, 1);
}
