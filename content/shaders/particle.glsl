// Soft round puffs, sparks and streaks that face the camera. Row0: position and size; Row1: colour; Row2: stretch.
#vertex
out vec2 vCorner;
flat out vec4 vColour;
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  vCorner = corner, vColour = iRow1;
  vec3 centre = iRow0.xyz, right = uRight.xyz, up = uUp.xyz;
  float longer = length(iRow2.xyz);
  if (longer > 0.001) {
    vec3 along = iRow2.xyz / longer;
    right = normalize(cross(along, centre - uEye.xyz)), up = along * (1.0 + longer / iRow0.w);
  }
  gl_Position = uView * vec4(centre + (right * corner.x + up * corner.y) * iRow0.w, 1);
}
#fragment
in vec2 vCorner;
flat in vec4 vColour;
out vec4 oColour;
void main() {
  float a = max(1.0 - dot(vCorner, vCorner), 0.0);
  a = a * a * vColour.a;
  oColour = vec4(vColour.rgb * (0.92 + 0.16 * vCorner.y) * a, a);
}
