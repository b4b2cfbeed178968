// Light from an exhaust flame, added to the picture. Instance values: colour and strength; position of the flame in the
// mesh's coordinates. With PAINT the colour is the car's paint, and its texture supplies the rest.
#vertex
out vec3 vFromFire, vNormal;
out vec2 vUv;
flat out vec4 vLit;
void main() {
  vFromFire = aPosition - iValues1.xyz, vNormal = aNormal.xyz, vUv = plated(aUv), vLit = iValues0;
  gl_Position = uView * vec4(toWorld(aPosition), 1);
#ifdef PAINT
  gl_Position.z -= 0.00005 * gl_Position.w;  // keeps surfaces just below the number plate dark
#else
  gl_Position.z -= 0.0004 * gl_Position.w;
#endif
}
#fragment
in vec3 vFromFire, vNormal;
in vec2 vUv;
flat in vec4 vLit;
out vec4 oColour;
#ifdef PAINT
uniform sampler2D tMain;
#endif
void main() {
  float away = length(vFromFire), facing = max(0.3 - 0.7 * dot(normalize(vNormal), vFromFire) / away, 0.0);
  vec3 fire = mix(vec3(0.35, 0.60, 1.9), vec3(2.0, 0.68, 0.16), smoothstep(0.25, 0.85, away));  // blue near the pipe
  vec3 colour = vLit.rgb;
#ifdef PAINT
  vec4 skin = texture(tMain, vUv);
  colour = skin.rgb * skin.rgb + colour * skin.a * skin.a + 0.02;
#endif
  // Metres; the road's mesh ends at the same distance, see RoadBehind() in ExhaustFire.cpp
  float reach = max(1.0 - away / 3.4, 0.0);
  oColour = vec4(tone(colour * fire * (facing * reach * reach / (0.45 + away * away) * vLit.a)), 0);
}
