// The UI: pictures, text and plain colours, from one atlas at a time.
#vertex
uniform vec2 uSize;
out vec2 vUv;
out vec4 vColour;
out float vGrey;
void main() {
  vUv = aUv, vColour = aColour, vGrey = aPosition.z;
  gl_Position = vec4(aPosition.xy / uSize * 2.0 - 1.0, 0, 1);
}
#fragment
in vec2 vUv;
in vec4 vColour;
in float vGrey;
out vec4 oColour;
uniform sampler2D tMain;
uniform vec4 uRound;  // centre and half the size of a rounded box that clips everything
uniform vec2 uRadius;
void main() {
  vec4 c = texture(tMain, vUv);
  // Image.cpp converts plain colours to grey in the same way
  c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.30, 0.59, 0.11))), vGrey);
  c *= vColour;
  vec2 beyond = abs(gl_FragCoord.xy - uRound.xy) - uRound.zw + uRadius;
  float outside = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - uRadius.x;
  c.a *= clamp(0.5 - outside, 0.0, 1.0);
  oColour = vec4(c.rgb * c.a, c.a);
}
