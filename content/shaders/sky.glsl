// The prepared sky texture, looked up by direction.
#vertex
uniform mat4 uFromPicture;
out vec3 vDirection;
void main() {
  vec2 p = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2) * 2.0 - 1.0;
  vec4 far = uFromPicture * vec4(p, 1, 1);
  vDirection = far.xyz / far.w - uEye.xyz;
  gl_Position = vec4(p, 0.999999, 1);
}
#fragment
in vec3 vDirection;
out vec4 oColour;
uniform sampler2D tMain;
void main() {
  vec3 d = vDirection * inversesqrt(dot(vDirection, vDirection));
  oColour = vec4(texture(tMain, d.xz * (0.5 / (1.0 + max(d.y, 0.0))) + 0.5).rgb, 0);
}
