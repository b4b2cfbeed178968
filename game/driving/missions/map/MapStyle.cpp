// Parts of the map that are created in code: the marks on the rim, the district names, the controls of the full map,
// the pin.
#include "engine/platform/Input.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/screens/hud/DrivingHUD.h"  // up: uses the typeface of the speed beside the map
#include "game/shared/core/text/Say.h"

namespace {

constexpr Colour ink{0.07f, 0.11f, 0.18f, 0.94f}, pill{0.05f, 0.08f, 0.14f, 0.94f};
constexpr float controlScale = 1.5f;  // by which the controls of the full map are enlarged

// The districts are also named in the city's plan (content/city/streets.json) and by the display beside the map
// (DrivingHUDModernizer.cpp). A test of the map checks that all three agree.
struct DistrictName {
  const char* name;
  vec3 labelPosition;  // position of the label in the city, in metres
  Colour colour;
};
constexpr DistrictName districtNames[] = {{"FLAMINGO CAUSEWAY", {232, 0, 1154}, {0.32f, 0.94f, 0.88f, 1}},
                                          {"RIZI ROD", {175, 0, 1025}, {1, 0.56f, 0.78f, 1}},
                                          {"STARLIGHT PORT", {610, 0, 1230}, {1, 0.8f, 0.45f, 1}},
                                          {"HARBORVIEW", {450, 0, 760}, {0.84f, 0.92f, 1, 1}},
                                          {"CENTRAL PARK", {85, 0, 650}, {0.58f, 0.96f, 0.72f, 1}},
                                          {"UPTOWN", {-235, 0, 760}, {0.88f, 0.92f, 1, 1}},
                                          {"DOWNTOWN", {135, 0, 340}, {0.95f, 0.97f, 1, 1}},
                                          {"EMERALD HILLS", {660, 0, 260}, {0.72f, 0.95f, 0.76f, 1}},
                                          {"CORAL COVE", {-540, 0, 280}, {0.68f, 0.92f, 0.96f, 1}},
                                          {"LAKESIDE FLATS", {430, 0, -240}, {0.72f, 0.9f, 0.98f, 1}},
                                          {"SOUTH GATE", {95, 0, -340}, {0.96f, 0.88f, 0.74f, 1}},
                                          {"SUNSET RIDGE", {-295, 0, -240}, {0.98f, 0.8f, 0.68f, 1}}};

Rect& NewPart(SceneObject* parent, const std::string& name, vec2 size, vec2 position = vec2(0)) {
  SceneObject* part = new SceneObject(name, parent);
  Rect& rect = static_cast<Rect&>(*part->transform);
  rect.SetSize(size);
  rect.SetAt(position);
  return rect;
}

Image& Paint(Rect& rect, Colour fill, float radius, Colour border = {1, 1, 1, 0}, float borderWidth = 1) {
  Image* image = rect.object->Add<Image>();
  image->blocksPointer = false;
  image->colour = fill;
  image->radius = radius;
  image->border = border;
  image->borderWidth = borderWidth;
  return *image;
}

Image& PaintCircle(Rect& rect, Colour fill, Colour rim, float rimWidth) {
  return Paint(rect, fill, rect.Size().x / 2, rim, rimWidth);
}

// Adds a text that fills `background`, in the typeface of the speed beside the map.
Text& AddLabel(const Rect& background, const std::string& name, const std::string& words, float size, Colour colour,
               AlignX align = AlignX::Centre, float margin = 0) {
  Rect& rect = NewPart(background.object, name, vec2(0));
  rect.SetStretch(true);
  rect.SetInset({margin, 0, margin, 0});
  Text* text = rect.object->Add<Text>();
  const DrivingHUD* display = rect.object->GetInParents<DrivingHUD>(Inactive::Include);
  text->blocksPointer = false;
  text->style = display && display->speedText ? display->speedText->style : "D6";
  text->fontSize = size;
  text->colour = colour;
  text->alignX = align;
  text->SetWords(words);
  return *text;
}

}  // namespace

void MapController::InitializeModernMapEnhancements() {
  if (minimapBorder && !_northPinRect) BuildRim();
  if (mapObjectContainer && !_districtLabelsRoot) BuildDistrictLabels();
  if (maximizedScaleRef && !_maximizedControlsRoot) BuildMaximizedControls();
  if (!maxlView || _tapCatcher) return;
  _tapCatcher = maxlView->object->Add<MaximizedMapTapCatcher>();
  _tapCatcher->Controller = this;
  _tapCatcher->interactable = false;  // until the full map is open
  if (_maximizedControlsRoot) _tapCatcher->crosshair = Rect::Of(_maximizedControlsRoot->Child("GPS_Cross"));
}

void MapController::BuildRim() {
  Rect& north = NewPart(minimapBorder.Get(), "Minimap_NorthPin", vec2(28), {0, rimRadius});  // adjustMap() moves it
  PaintCircle(north, ink, {1, 0.42f, 0.52f, 0.92f}, 2.5f);
  AddLabel(north, "N_Label", "N", 15, {1, 0.48f, 0.56f, 1});
  _northPinRect = &north;
  Rect& expand = NewPart(minimapBorder.Get(), "Minimap_ExpandBadge", vec2(24), {96, -94});  // on the rim, too
  PaintCircle(expand, ink.WithAlpha(0.9f), {1, 1, 1, 0.55f}, 2);
  AddLabel(expand, "Expand_Glyph", "+", 15, {0.9f, 0.96f, 1, 0.95f});
}

void MapController::BuildDistrictLabels() {
  constexpr float letterWidth = 7.8f, margins = 26, height = 24;
  _districtLabelsRoot = NewPart(mapObjectContainer->object, "Maximized_DistrictLabels", vec2(0)).object;
  for (const DistrictName& district : districtNames) {
    const std::string name = district.name;
    Rect& label =
        NewPart(_districtLabelsRoot.Get(), "Label_" + name, {float(name.size()) * letterWidth + margins, height});
    Paint(label, pill, height / 2);
    AddLabel(label, "Text", name, 11.5f, district.colour, AlignX::Centre, 6);
    _districtLabels.push_back({&label, district.labelPosition});
  }
  RefreshDistrictLabelPositions();
  _districtLabelsRoot->SetActive(false);
  EnsureCustomGpsMarker();
  if (_customGpsMarker) _customGpsMarker->SetActive(false);
}

// Keeps the names readable if the map is mirrored.
void MapController::RefreshDistrictLabelPositions() {
  constexpr float size = 0.72f;
  if (!_districtLabelsRoot) return;
  const bool mirrored = _districtLabelsRoot->transform->Right().x < 0;
  UpdateTerrainInfo();
  for (const auto& [label, labelPosition] : _districtLabels)
    if (label) {
      label->SetScale({mirrored ? -size : size, size, size});
      label->SetPosition(getProjectPointOnMap(labelPosition));
    }
}

void MapController::BuildMaximizedControls() {
  Rect& root = NewPart(maximizedScaleRef.Get(), "MaximizedMap_Controls", vec2(0));
  const float anchorInset = (1 - 1 / controlScale) / 2;  // so that it fills its parent once it is scaled
  root.SetAnchorMin(vec2(anchorInset));
  root.SetAnchorMax(vec2(1 - anchorInset));
  root.SetScale({controlScale, controlScale, 1});
  _maximizedControlsRoot = root.object;

  Rect& hint = NewPart(root.object, "GPS_HintPill", {336, 34});
  hint.SetAnchor(vec2(0));
  hint.SetAt({46, 39});
  Paint(hint, pill.WithAlpha(1), 17);  // hides the names of districts below it
  _gpsHint = &AddLabel(hint, "Hint_Text", "", 12, {0.76f, 0.88f, 0.96f, 0.92f}, AlignX::Left, 12);

  Rect& crosshair = NewPart(root.object, "GPS_Cross", vec2(40));
  PaintCircle(crosshair, {1, 1, 1, 0}, ink, 7);
  PaintCircle(NewPart(crosshair.object, "Ring", vec2(37)), {1, 1, 1, 0}, Colour(), 3);
  PaintCircle(NewPart(crosshair.object, "Middle", vec2(8)), Colour(), ink, 2);
  crosshair.object->SetActive(false);

  Rect& recenter = NewPart(root.object, "RecenterOnCar_Button", {188, 64});
  recenter.SetAnchor({1, 0});
  recenter.SetAt({-46, 24});
  Paint(recenter, {0.11f, 0.52f, 0.65f, 0.94f}, 18, {0.45f, 0.95f, 1, 0.85f}, 2);
  Button* button = recenter.object->Add<Button>();
  button->look = "bare";
  button->keys = {"C", "Pad Y"};
  button->onClick.Add(this, &MapController::RecenterOnCar);
  _recenterText = &AddLabel(recenter, "Text", "", 13.5f, Colour(), AlignX::Centre, 8);
  root.object->SetActive(false);
}

// Shows how to set a pin with the current input device. That and the language may change at any time.
void MapController::ShowHowToPin() {
  const char* words =
      Input::LastKeyWasGamepad() ? ToSay("STICK: PAN  •  A: GPS PIN") : ToSay("ARROWS: PAN  •  RETURN: GPS PIN");
  if (Control::Focused() != _tapCatcher.Get()) words = ToSay("DRAG TO PAN  •  TAP MAP FOR GPS PIN");
  SetText(_gpsHint, Say(words));
  SetText(_recenterText, Say("RECENTER ON CAR"));
  if (_gpsHint) ShowPart(_gpsHint->object->Parent(), CanSetPin());
}

void MapController::EnsureCustomGpsMarker() {
  if (_customGpsMarker || !mapObjectContainer) return;
  Rect& pin = NewPart(mapObjectContainer->object, "CustomGPS_Pin", vec2(30));
  PaintCircle(pin, {0.08f, 0.78f, 0.96f, 0.95f}, Colour(), 3.5f);
  PaintCircle(NewPart(pin.object, "PinCenter", vec2(10)), {0.05f, 0.12f, 0.2f, 1}, {1, 1, 1, 0}, 0);
  _customGpsMarker = pin.object;
  _customGpsRect = &pin;
}
