// Small objects: all light per vertex, including the sun's shadow. FLAT: distant objects that always face the camera.
// Their corners are stored as seen from the south, and uv.x is the distance to the right of the centre. FAR: cables
// (data.x) get thicker with distance, otherwise they would break into dots.
#vertex
uniform sampler2DShadow tShadow;
out vec3 vColour;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), colour = aColour.rgb * aColour.rgb;
#ifdef FLAT
  float thinnest = 0.0009 * length(p - uEye.xyz);  // thinner posts would break into dashes
  p += uRight.xyz * (sign(aUv.x) * max(abs(aUv.x), thinnest)) - vec3(aUv.x, 0, 0);
  n = uRight.xyz * n.x + vec3(0, n.y, 0) + cross(uRight.xyz, vec3(0, 1, 0)) * n.z;
#endif
#ifdef FAR
  p += n * (aData.x * 2e-6 * length(p - uEye.xyz));
#endif
  gl_Position = uView * vec4(p + moved(p), 1);
  // Only while a post is hidden, because the smaller one of two distances is wrong within large triangles.
  gl_ClipDistance[0] = gl_Position.w - uEye.w;
  if (uLeftOut.z > 0.0) gl_ClipDistance[0] = min(gl_ClipDistance[0], distance(p.xz, uLeftOut.xy) - uLeftOut.z);
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.25, 1)).xyz, 0.0);
  vec3 light = ambient(n.y) * aColour.a + nightGlow(p.y) + uSunColour.rgb * (max(dot(n, uSun.xyz), 0.0) * sun);
  vColour = tone(hazed(colour * light, p - uEye.xyz));
#ifdef GLOSS
  // data.x: how much a face reflects the sky and the street.
  vec3 view = normalize(p - uEye.xyz), mirrored = reflect(view, n);
  float grazing = 1.0 - max(-dot(view, n), 0.0);
  vec3 around = mix(uStreet.rgb, uSkyHigh.rgb, smoothstep(-0.1, 0.7, mirrored.y));
  vColour = mix(vColour, around, aData.x / 255.0 * (0.22 + 0.55 * grazing * grazing));
#endif
}
#fragment
in vec3 vColour;
out vec4 oColour;
void main() { oColour = vec4(vColour, 0); }
