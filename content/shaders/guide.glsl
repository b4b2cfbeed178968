// The arrow that shows the way. Black vertices get the instance colour. It glows slightly, also at night.
#vertex
out vec3 vColour;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), towardsEye = normalize(uEye.xyz - p);
  gl_Position = uView * vec4(p, 1);
  float light = 0.66 + 0.30 * dot(n, towardsEye) - 0.30 * dot(n, uRight.xyz);
  vColour = mix(iValues0.rgb * light, vec3(0.95), aColour.r);
}
#fragment
in vec3 vColour;
out vec4 oColour;
void main() { oColour = vec4(min(vColour, 1.0), 0.18); }
