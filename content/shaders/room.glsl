// The walls and the ceiling of a room, from the same texture that paint and glass reflect.
#vertex
out vec3 vPlace;
void main() {
  vPlace = toWorld(aPosition);
  gl_Position = uView * vec4(vPlace, 1);
}
#fragment
in vec3 vPlace;
out vec4 oColour;
void main() {
  vec3 middle = uRoomLow.xyz + uRoomSize.xyz * 0.5;
  vec3 light = roomLight(middle, vPlace - middle, 0.0);
  oColour = vec4(tone(light), dot(light, vec3(0.10)));
}
