// Untextured surfaces at close range: light per vertex, sun shadow per pixel.
#vertex
out vec3 vShade, vLit, vShadow;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), colour = aColour.rgb * aColour.rgb;
  gl_Position = uView * vec4(p, 1);
  vec3 shade = colour * (ambient(n.y) * aColour.a + nightGlow(p.y));
  vec4 haze = hazeShown(p - uEye.xyz);
  vShade = tone(shade) * haze.a + haze.rgb;
  vLit = tone(shade + colour * uSunColour.rgb * max(dot(n, uSun.xyz), 0.0)) * haze.a + haze.rgb;
  vShadow = (uShadow * vec4(p + n * 0.10, 1)).xyz;
}
#fragment
in vec3 vShade, vLit, vShadow;
out vec4 oColour;
uniform sampler2DShadow tShadow;
void main() { oColour = vec4(mix(vShade, vLit, texture(tShadow, vShadow)), 0); }
