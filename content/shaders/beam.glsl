// The light of a car's headlamps on the road. Instance values: half the car's width, strength, half its length, how
// high it has jumped. It fades out between 50 and 100 metres. Sprites.cpp skips it a little beyond that
// (`maxDistance`).
#vertex
out vec3 vAt;  // metres across, 0 to 1 ahead, half the width there
flat out vec3 vColour;
void main() {
  float side = (gl_VertexID & 1) * 2 - 1, ahead = gl_VertexID >> 1, wide = iValues0.x + 1.2 + ahead * 10.0;
  vAt = vec3(side * wide, ahead, wide);
  vec3 p = toWorld(vec3(vAt.x, 0.04, iValues0.z + 0.1 + 6.0 * max(iValues0.w, 0.0) + ahead * 30.0));
  vColour = vec3(0.20, 0.17, 0.12) * iValues0.y * clamp(2.0 - length(p - uEye.xyz) / 50.0, 0.0, 1.0);
  gl_Position = uView * vec4(p, 1);
  gl_Position.z -= 0.003 * gl_Position.w;  // the road may rise ahead of the car
}
#fragment
in vec3 vAt;
flat in vec3 vColour;
out vec4 oColour;
void main() {
  float side = vAt.x / vAt.z, across = 1.0 - side * side, away = 1.0 - vAt.y;
  vec3 light = vColour * (across * across * away * away * smoothstep(0.0, 0.3, vAt.y) * 1.6);
  oColour = vec4(light, light.r / 0.55);  // limits the brightness when several cars light the same spot
}
