#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/ScrollView.h"
#include "game/shared/core/Singleton.h"

class Mission;
class VKX_AICarController;
class WayPointTracker;

// The round minimap beside the clock, and the full map that opens from it, with all their markers. Both show the same
// container: in the minimap it turns with the car, in the full map it stays still and can be dragged. Positions in the
// container are in map units: the city is `mapSize` units wide.
//
//   MapController.cpp  positions on the map, opening and closing   MapMarkers.cpp  cars, goals, stars, the route
//   MapPin.cpp         the pin that the player sets                MapStyle.cpp    parts that are created in code
class MapController : public StrictSingleton<MapController> {
 public:
  class MaximizedMapTapCatcher;
  static MapController* instance() { return Instance(); }

  // Parts of the display
  Ref<SceneObject> mapDisplay, minimapBorder, closeIconButton, maximizedScaleRef, maximizedMapWindowUnderlay;
  Ref<ScrollView> maxlView;
  Ref<Rect> minimapFrame, minimapFrameRotate, mapObjectContainer;
  Ref<Image> mapImg, mapUnderlay;
  Ref<Mask> actualMask;
  std::vector<Ref<Rect>> mapColorOverlays;
  // Templates of the markers. The source is the player's car.
  Ref<SceneObject> sourcePrefab, opponentMarkerPrefab, collectibleMarkerPrefab, targetPrefab, linePrefab;

  void UpdateTerrainInfo();
  vec3 getProjectPointOnMap(vec3 worldPoint) const;
  // The position that minimapFrame needs for this point to be in the centre of the minimap
  vec3 getOffsetPoint(vec3 worldPoint) const;
  void projectTargetOnMap(vec3 worldPoint, SceneObject* marker, float rotation) const;
  void ShowMinimap(bool show);
  void maxmizing();                          // opens the full map
  void minimizing();                         // returns to the minimap
  bool IsOpen() const { return maximized; }  // the full map
  void RecenterOnCar();

  // The player's pin
  void HandleMaximizedMapTap(vec2 pixel);
  void SetCustomGpsPin(vec3 worldPoint);
  void ClearCustomGpsPin();
  std::optional<vec3> CustomGpsPin() const;
  std::optional<vec3> CustomGpsGoal() const;  // the point on a street that is nearest to the pin

  // Markers
  void InitAIOpponentMarkers(const std::vector<Ref<VKX_AICarController>>& opponents);
  void ClearAIOpponentMarkers();
  // `opponentName` is the user id, not the nickname
  void InitMultiplayerMarker(SceneObject* opponent, const std::string& opponentName);
  void DeleteMultiplayerMarker(const std::string& opponentName);
  void ClearAllMultiplayerMarkers();
  void InitCollectibleMarker(int collectibleId, SceneObject* collectible);
  void DeleteCollectibleMarker(int collectibleId);
  void ClearAllCollectibleMarkers();
  void OnPrepareRacing(bool routeTurnsArrow, WayPointTracker* tracker);
  void OnRaceFinished();
  void CleanUpLines();
  void drawPath(const std::vector<vec3>& corners);

  void OnCreate() override;
  void OnStart() override;
  void OnLateUpdate() override;
  void OnDisable() override;
  MEMBERS(MapController, Component, autoFlagDDOL, mapDisplay, minimapBorder, closeIconButton, maximizedScaleRef,
          maximizedMapWindowUnderlay, maxlView, minimapFrame, minimapFrameRotate, mapObjectContainer, mapImg,
          mapUnderlay, actualMask, mapColorOverlays, sourcePrefab, opponentMarkerPrefab, collectibleMarkerPrefab,
          targetPrefab, linePrefab, maxmizing, minimizing, RecenterOnCar)

 private:
  // A marker, and the object whose position it shows
  struct Marked {
    Ref<SceneObject> marker, target;
  };

  // MapController.cpp
  void LayOutArtwork();
  void adjustMap(vec3 car, float yaw);
  void TurnGuideArrow();
  void SetExpandedMapArtwork(bool expanded);
  float MarkerScale() const;  // markers grow less than the full map does
  static SceneObject* Car();

  // MapMarkers.cpp
  SceneObject* NewMarker(const Ref<SceneObject>& original);
  void Mark(Marked& entry, const Ref<SceneObject>& original, SceneObject* target);
  void Place(SceneObject& marker, const SceneObject& target);  // turned like the target
  void UpdateOpponentPositionMarker();
  void UpdateCollectiblePositionMarker();
  void UpdateTargets();
  void RefreshRoute();
  // Moves a position outside the minimap to its rim, in the same direction from the car. Returns whether it did.
  bool PullToRim(vec3& position, float radius) const;

  // MapPin.cpp
  static bool CanSetPin();  // not while a mission or a race shows the way
  void UpdateCustomGpsPinAndArrow(vec3 car);
  void RemovePin();  // removes the pin, but not the line on the road
  void EnsureCustomGpsMarker();

  // MapStyle.cpp
  void InitializeModernMapEnhancements();
  void BuildRim();
  void BuildDistrictLabels();
  void BuildMaximizedControls();
  void ShowHowToPin();
  void RefreshDistrictLabelPositions();

  static constexpr float mapSize = 1200;  // width and height of the terrain, in map units
  // Canvas units, to the middle of the white border of "Rim/Circle" (ui/city_map.json). The N for north moves there.
  static constexpr float rimRadius = 134;
  vec3 terrainTopLeft{0}, terrainSize{0};  // metres; `terrainTopLeft` is the south-western corner
  bool maximized = false;
  struct {  // the minimap's layout from content, kept while the full map is open
    vec4 inset{0};
    float corners = 0;   // corner radius of the mask
    vec2 turnedSize{0};  // size of minimapFrameRotate
  } minimapLayout;
  int skipFrameCounter = 0;
  int skipFrameLimit = 30;  // frames between two searches for the route; more on old phones
  Colour _mapArtworkColor, _mapUnderlayColor;

  Ref<SceneObject> sourceObject, guideArrow;
  std::vector<Ref<SceneObject>> lines;  // one for each piece of the route; reused for the next route
  std::vector<Marked> aiOpponentMarkers;
  OrderedMap<std::string, Marked> multiplayerMarkers;
  OrderedMap<int, Marked> collectibleMarkers;
  bool updateOpponentPosition = false, updateCollectiblePosition = false;
  bool updateguideArrow = false;         // the route controls the guide arrow
  Ref<WayPointTracker> wayPointTracker;  // only set on a course with waypoints
  vec3 guideArrowTargetPosition{0};

  Ref<Rect> _northPinRect, _customGpsRect;
  Ref<Text> _gpsHint, _recenterText;
  Ref<MaximizedMapTapCatcher> _tapCatcher;
  Ref<SceneObject> _districtLabelsRoot, _maximizedControlsRoot, _customGpsMarker, _customGpsGoal;
  std::vector<std::pair<Ref<Rect>, vec3>> _districtLabels;
  bool _hasCustomGps = false, _drivingGuideArrowFromCustomGps = false;
  vec3 _customGpsWorldPos{0};
};

// Distinguishes a tap on the full map from a drag. With keys or a gamepad, the player moves the map below a crosshair,
// and sets the pin there.
class MapController::MaximizedMapTapCatcher : public Control {
 public:
  Ref<MapController> Controller;
  Ref<Rect> crosshair;
  vec2 aside{0};  // offset of the crosshair from the middle of the view, for when the map can't move any further

  // Setting a pin replaces the old one for good, so the first press only shows where the new one would be.
  MaximizedMapTapCatcher() { next = costs = true; }
  bool Arrow(vec2) override { return true; }  // the map moves as long as a key is held
  void Submit() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnUpdate() override;
  MEMBERS(MaximizedMapTapCatcher, Control, Controller)

 private:
  vec2 _downPos{0};      // pixels
  double _downTime = 0;  // seconds, by the real clock
};
