#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class DrivingHUD;
class VKX_CarControllerV3;

// A generated sprite that fits images of any size: its edges, `border` pixels wide, aren't stretched.
struct RoundSprite {
  std::shared_ptr<Texture> picture;
  float border = 0;
  void ShowOn(Image& image) const;
};

// Adds two things to the HUD: a small pill that names the online room, and a banner that names the district when the
// player enters it. Their sprites are drawn in RoundSprites.cpp; the circles are not used so far.
class DrivingHUDModernizer : public Component {
 public:
  static const RoundSprite& GetRoundedPillSprite();
  static const RoundSprite& GetSoftCircleSprite();
  static RoundSprite BuildRoundedRectSprite(int w, int h, float radius, Colour fill, Colour border,
                                            float borderThickness);
  static RoundSprite BuildCircleBadgeSprite(int size, Colour fill, Colour rim, float rimWidth);

  struct District {
    const char *id, *title, *subtitle;
  };
  static const District& ResolveDistrictAt(vec3 position);
  static std::string FormatCompactRoomText(const std::string& rawRoomInfo, bool searching);

  void Initialize(DrivingHUD* hud);
  // If `car` is null, no new district is announced.
  void UpdatePerFrame(const VKX_CarControllerV3* car, bool showRoomPill, const std::string& formattedRoomText);
  MEMBERS(DrivingHUDModernizer, Component)

 private:
  void BuildRoomPill();
  void BuildDistrictBanner();
  void CheckDistrict(vec3 position);
  void AnimateBanner(float seconds);

  Ref<DrivingHUD> _hud;
  Ref<SceneObject> _roomPillRoot;
  Ref<Text> _roomPillText, _districtTitleText, _districtSubText;
  Ref<Group> _districtBannerGroup;
  Ref<Rect> _districtBannerRect;
  std::string _currentDistrictId;
  float _districtBannerTimer = 0;                                 // seconds left
  double _nextDistrictCheckTime = 0, _districtCooldownUntil = 0;  // by Time::RealNow()
};
