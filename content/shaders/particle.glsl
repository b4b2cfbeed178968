// Soft round puffs, sparks and streaks that face the camera. Row0: position and size; Row1: colour; Row2: stretch,
// and the height of the ground towards which they fade.
#vertex
out vec3 vCorner;  // z: height above the ground, as a multiple of the radius
flat out vec4 vColour;
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  vColour = iRow1;
  vec3 centre = iRow0.xyz, right = uRight.xyz, up = uUp.xyz;
  float longer = length(iRow2.xyz);
  if (longer > 0.001) {
    vec3 along = iRow2.xyz / longer;
    right = normalize(cross(along, centre - uEye.xyz)), up = along * (1.0 + longer / iRow0.w);
  }
  // Otherwise a few puffs or long sparks right in front of the camera would hide everything.
  vColour.a *= smoothstep(max(1.5 * iRow0.w, 0.5), max(6.0 * iRow0.w, 2.0), distance(centre, uEye.xyz));
  vec3 p = centre + (right * corner.x + up * corner.y) * iRow0.w;
  vCorner = vec3(corner, (p.y - iRow2.w) / iRow0.w);
  gl_Position = uView * vec4(p, 1);
}
#fragment
in vec3 vCorner;
flat in vec4 vColour;
out vec4 oColour;
void main() {
  float a = max(1.0 - dot(vCorner.xy, vCorner.xy), 0.0);
  a = a * a * vColour.a * smoothstep(0.0, 0.4, vCorner.z);
  oColour = vec4(vColour.rgb * (0.92 + 0.16 * vCorner.y) * a, a);
}
