// Draws into the sun's depth map.
#vertex
void main() { gl_Position = uShadow * vec4(toWorld(aPosition), 1); }
#fragment
void main() {}
