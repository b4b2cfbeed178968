// Pedestrians: lit like small objects, with limbs that are animated here. data.x: the limb (1, 2 thighs, 3, 4 shins, 5,
// 6 upper arms, 7, 8 forearms; left ones first; 9: flat, facing the camera). data.y: parts in the instance's colours (1
// top, 2 trousers). Instance values: colour of the top; strides per second, phase of the stride, colour of the
// trousers, how far the arms are raised to cheer.
#vertex
uniform sampler2DShadow tShadow;
out vec3 vColour;
const float hip = 0.90, knee = 0.47, shoulder = 1.40, elbow = 1.13;
void bend(inout vec3 p, inout vec3 n, float joint, float angle) {  // forwards, about the left-right axis
  float s = sin(angle), c = cos(angle);
  vec2 q = vec2(p.y - joint, p.z);
  p.yz = vec2(q.x * c + q.y * s + joint, q.y * c - q.x * s);
  n.yz = vec2(n.y * c + n.z * s, n.z * c - n.y * s);
}
void main() {
  vec3 own = aPosition, normal = aNormal.xyz;
  int limb = int(aData.x + 0.5);
  bool isFlat = limb == 9;
  if (limb > 0 && !isFlat) {
    float walks = float(iValues1.x > 0.0), turn_ = 6.2831853 * (uTime.x * iValues1.x + iValues1.y);
    if (limb % 2 == 0) turn_ += 3.1415927;
    bool leg = limb < 5, lower = limb == 3 || limb == 4 || limb > 6;
    float swing = sin(turn_) * walks;
    if (leg) {
      if (lower) bend(own, normal, knee, -(0.12 + 0.85 * max(cos(turn_), 0.0)) * walks);
      bend(own, normal, hip, 0.52 * swing + 0.06 * walks);
    } else {
      if (lower) bend(own, normal, elbow, 0.14 + (0.30 - 0.20 * swing) * walks);
      float waves = 2.7 + 0.3 * sin(14.0 * uTime.x + 6.2831853 * iValues1.y);
      bend(own, normal, shoulder, mix(-0.45 * swing, waves, iValues1.w));
    }
  }
  own.y += abs(cos(6.2831853 * (uTime.x * iValues1.x + iValues1.y))) * 0.035 * float(iValues1.x > 0.0);
  own.y += 0.16 * iValues1.w * abs(sin(8.0 * uTime.x + 6.2831853 * iValues1.y));
  vec3 p = isFlat ? toWorld(vec3(0, own.y, 0)) + uRight.xyz * own.x : toWorld(own), n = isFlat ? vec3(0, 0.4, 0) : turn(normal), colour = aColour.rgb * aColour.rgb;
  if (aData.y > 0.5) colour *= aData.y < 1.5 ? iValues0.rgb : unpacked(iValues1.z);
  gl_Position = uView * vec4(p, 1);
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.25, 1)).xyz, 0.0);
  vec3 light = ambient(n.y) * aColour.a + nightGlow(p.y) + uSunColour.rgb * (max(dot(n, uSun.xyz), 0.0) * sun);
  vColour = tone(hazed(colour * light, p - uEye.xyz));
}
#fragment
in vec3 vColour;
out vec4 oColour;
void main() { oColour = vec4(vColour, 0); }
