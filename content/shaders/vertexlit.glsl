// Small things: all light per vertex, the depth map read there too.
#vertex
uniform sampler2DShadow tShadow;
out vec3 vColour;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), colour = aColour.rgb * aColour.rgb;
  gl_Position = uView * vec4(p, 1);
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.25, 1)).xyz, 0.0);
  vec3 light = ambient(n.y) * aColour.a + nightGlow(p.y) + uSunColour.rgb * (max(dot(n, uSun.xyz), 0.0) * sun);
  vColour = tone(hazed(colour * light, p - uEye.xyz));
}
#fragment
in vec3 vColour;
out vec4 oColour;
void main() { oColour = vec4(vColour, 0); }
