// The light of a car's front lamps on the road, added. Values of the instance: half width of the car,
// strength, half length, height of its origin above the road.
#vertex
out vec2 vAt;  // −1 to 1 across, 0 to 1 ahead
flat out vec3 vColour;
void main() {
  vAt = vec2((gl_VertexID & 1) * 2 - 1, gl_VertexID >> 1);
  float wide = iValues0.x + vAt.y * 4.5;
  vec3 p = toWorld(vec3(vAt.x * wide, 0.04 - iValues0.w, iValues0.z + 0.1 + vAt.y * 22.0));
  vColour = vec3(0.23, 0.19, 0.13) * iValues0.y * clamp(2.0 - length(p - uEye.xyz) / 50.0, 0.0, 1.0);
  gl_Position = uView * vec4(p, 1);
  gl_Position.z -= 0.0004 * gl_Position.w;
}
#fragment
in vec2 vAt;
flat in vec3 vColour;
out vec4 oColour;
void main() {
  float across = 1.0 - vAt.x * vAt.x, away = 1.0 - vAt.y;
  oColour = vec4(vColour * (across * across * away * away * smoothstep(0.0, 0.12, vAt.y)), 0);
}
