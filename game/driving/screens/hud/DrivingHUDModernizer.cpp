#include "game/driving/screens/hud/DrivingHUDModernizer.h"

#include "engine/base/Format.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/text/Say.h"

REGISTER(DrivingHUDModernizer)

namespace {

constexpr Colour pillColour{0.05f, 0.08f, 0.14f, 0.68f};
constexpr float checkInterval = 0.35f;  // seconds between checks of the district
constexpr float bannerCooldown = 7;     // seconds from one banner to the next
constexpr float bannerTime = 2.6f;      // seconds
constexpr float bannerFade = 0.45f;     // seconds
constexpr float bannerTop = -22;        // canvas units from the top edge
constexpr float bannerSlide = 10;       // canvas units by which it slides down while it fades in

constexpr std::string_view liveDot = "<color=#38E89E>●</color>  ";

Rect& AddPart(SceneObject* parent, const char* name) {
  return static_cast<Rect&>(*(new SceneObject(name, parent))->transform);
}

// Anchors `rect` to its parent, from fraction `from` to fraction `to`, less an inset: left, bottom, right, top.
void Span(Rect& rect, vec2 from, vec2 to, vec4 inset = vec4(0)) {
  rect.SetAnchorMin(from);
  rect.SetAnchorMax(to);
  rect.SetInset(inset);
}

Image& AddPillImage(Rect& rect) {
  Image& image = *rect.object->Add<Image>();
  DrivingHUDModernizer::GetRoundedPillSprite().ShowOn(image);
  image.colour = pillColour;
  image.blocksPointer = false;
  return image;
}

Text& AddWords(Rect& rect, const char* style, float size, Colour colour) {
  Text& text = *rect.object->Add<Text>();
  text.style = style;
  text.fontSize = size;
  text.colour = colour;
  text.alignX = AlignX::Centre;
  text.blocksPointer = false;
  return text;
}

// A case-insensitive search that starts at index `from`. Returns npos if nothing is found.
size_t FindIgnoringCase(std::string_view text, std::string_view wanted, size_t from = 0) {
  const auto equal = [](char a, char b) { return std::tolower(uint8_t(a)) == std::tolower(uint8_t(b)); };
  const auto at =
      std::search(text.begin() + long(std::min(from, text.size())), text.end(), wanted.begin(), wanted.end(), equal);
  return at == text.end() ? std::string::npos : size_t(at - text.begin());
}

// Shortens the text of VKX_PhotonManager::GetRoomInfo, "Room: R1 Players: 2/8 Bundle Version: 7", to "R1  •  2/8".
// Returns an empty string if the text looks different, so GetRoomInfo must never translate it.
std::string CompactRoom(std::string_view line) {
  constexpr std::string_view room = "Room:", players = "Players:";
  const size_t roomAt = FindIgnoringCase(line, room), playersAt = FindIgnoringCase(line, players);
  if (roomAt == std::string::npos || playersAt == std::string::npos || playersAt < roomAt) return {};
  const auto between = [line](size_t from, size_t to) { return Trimmed(line.substr(0, to).substr(from)); };
  const std::string_view roomName = between(roomAt + room.size(), playersAt);
  const size_t countAt = playersAt + players.size();
  std::string_view playerCount = between(countAt, FindIgnoringCase(line, "Bundle", countAt));
  playerCount = playerCount.substr(0, playerCount.find(' '));
  return roomName.empty() || playerCount.empty() ? "" : fmt::format("{}  •  {}", roomName, playerCount);
}

}  // namespace

const DrivingHUDModernizer::District& DrivingHUDModernizer::ResolveDistrictAt(vec3 position) {
  struct Rule {
    bool (*matches)(float x, float z);
    District district;
  };
  // In metres, in city coordinates. The first matching rule counts, so a new district has to come before any others
  // that match its streets. A test compares the rules with content/city/streets.json.
  static constexpr Rule rules[] = {
      {[](float x, float z) { return z > 1062 && x >= 50 && x <= 395; },
       {"causeway", "FLAMINGO CAUSEWAY", "RIZI ROD BRIDGE"}},
      {[](float x, float z) { return z > 945 && x > 465; }, {"port", "STARLIGHT PORT", "HARBOR TERMINAL"}},
      {[](float x, float z) { return z > 945 && x >= 205; }, {"rizirod_e", "RIZI ROD", "BAYFRONT BLVD"}},
      {[](float, float z) { return z > 945; }, {"rizirod_w", "RIZI ROD", "OCEAN PALM AVE"}},
      {[](float x, float z) { return x > 520 && z <= 520; }, {"emeraldhills", "EMERALD HILLS", "COASTAL HIGHLANDS"}},
      {[](float x, float z) { return x < -380 && z > -60; }, {"coralcove", "CORAL COVE", "WEST PENINSULA"}},
      {[](float x, float z) { return z < -80 && x < -120; }, {"sunsetridge", "SUNSET RIDGE", "MOUNTAIN LOOPS"}},
      {[](float x, float z) { return z < -80 && x > 260; }, {"lakeside", "LAKESIDE FLATS", "SOUTHERN BASIN"}},
      {[](float, float z) { return z < -80; }, {"southgate", "SOUTH GATE", "HARBOR EXPRESSWAY"}},
      {[](float x, float z) { return z > 560 && x > 310; }, {"harborview", "HARBORVIEW", "EAST BOULEVARD"}},
      {[](float x, float z) { return z > 560 && x < -90; }, {"uptown", "UPTOWN", "NORTHERN GRID"}},
      {[](float, float z) { return z > 560; }, {"centralpark", "CENTRAL PARK", "CIVIC GREEN"}},
      {[](float, float) { return true; }, {"downtown", "DOWNTOWN", "METRO CORE"}}};
  return std::find_if(std::begin(rules), std::end(rules),
                      [&](const Rule& rule) { return rule.matches(position.x, position.z); })
      ->district;
}

std::string DrivingHUDModernizer::FormatCompactRoomText(const std::string& rawRoomInfo, bool searching) {
  if (rawRoomInfo.empty()) return searching ? SayTagged("txtSearching", "Searching...") : "";
  std::string text = CompactRoom(rawRoomInfo);
  if (text.empty())
    text = Trimmed(std::string_view(rawRoomInfo).substr(0, FindIgnoringCase(rawRoomInfo, "Bundle Version")));
  text.insert(0, liveDot);
  if (searching) text += fmt::format("  <color=#7CE8FF>•  {}</color>", SayTagged("txtSearchingShort", "Searching"));
  return text;
}

void DrivingHUDModernizer::Initialize(DrivingHUD* hud) {
  if (_hud || !hud) return;
  _hud = hud;
  if (hud->multiplayerText) BuildRoomPill();
  BuildDistrictBanner();
}

void DrivingHUDModernizer::BuildRoomPill() {
  _hud->multiplayerText->colour = Colour{0, 0, 0, 0};  // the pill replaces this text
  Rect& pill = AddPart(_hud->roomPlace ? _hud->roomPlace.Get() : _hud->object, "RoomInfo_CompactPill");
  pill.SetAnchor({0, 1});
  pill.SetAt({24, -18});
  pill.SetSize({250, 34});  // wide enough for "Searching"
  AddPillImage(pill);
  _roomPillRoot = pill.object;

  Rect& words = AddPart(pill.object, "RoomInfo_Text");
  Span(words, {0, 0}, {1, 1}, {14, 2, 12, 2});
  _roomPillText = &AddWords(words, "T2b", 15, {0.94f, 0.97f, 1, 0.96f});
  _roomPillText->alignX = AlignX::Left;
  _roomPillText->ellipsis = true;
  pill.object->SetActive(false);
}

void DrivingHUDModernizer::BuildDistrictBanner() {
  Rect& banner = AddPart(_hud->districtPlace ? _hud->districtPlace.Get() : _hud->object, "DistrictEntry_Banner");
  banner.SetAnchor({0.5f, 1});
  banner.SetAt({0, bannerTop});
  banner.SetSize({340, 54});
  AddPillImage(banner);
  _districtBannerRect = &banner;
  _districtBannerGroup = banner.object->Add<Group>();
  _districtBannerGroup->alpha = 0;
  _districtBannerGroup->interactable = _districtBannerGroup->blocksPointer = false;

  const auto addAccent = [&](const char* name, float from, float to, Colour colour) {
    Rect& bar = AddPart(banner.object, name);
    Span(bar, {from, 0.44f}, {to, 0.48f});
    bar.object->Add<Image>()->colour = colour;
  };
  addAccent("Accent_Cyan", 0.18f, 0.49f, {0.25f, 0.91f, 0.86f, 0.9f});
  addAccent("Accent_Pink", 0.51f, 0.82f, {1, 0.42f, 0.72f, 0.9f});

  Rect& title = AddPart(banner.object, "District_Title");
  Span(title, {0, 0.48f}, {1, 0.96f}, {12, 0, 12, 2});
  _districtTitleText = &AddWords(title, "district", 18, {1, 1, 1, 1});
  Rect& sub = AddPart(banner.object, "District_Sub");
  Span(sub, {0, 0.04f}, {1, 0.44f}, {12, 2, 12, 0});
  _districtSubText = &AddWords(sub, "district", 12, {0.78f, 0.9f, 0.96f, 0.92f});
}

void DrivingHUDModernizer::UpdatePerFrame(const VKX_CarControllerV3* car, bool showRoomPill,
                                          const std::string& formattedRoomText) {
  ShowPart(_roomPillRoot, showRoomPill);
  SetText(_roomPillText, formattedRoomText);
  if (!_hud || !_districtBannerGroup) return;
  // The banner and the objective share the same position, and the objective is more important.
  if (_hud->objectivePanel && _hud->objectivePanel->Active()) {
    _districtBannerTimer = 0;
    _districtBannerGroup->alpha = 0;
    return;
  }
  if (const double now = Time::RealNow(); car && now >= _nextDistrictCheckTime) {
    _nextDistrictCheckTime = now + checkInterval;
    CheckDistrict(car->transform->WorldPosition());
  }
  AnimateBanner(std::min(Time::unscaledDelta, 0.05f));
}

void DrivingHUDModernizer::CheckDistrict(vec3 position) {
  const District& district = ResolveDistrictAt(position);
  if (_currentDistrictId == district.id) return;
  _currentDistrictId = district.id;
  const double now = Time::RealNow();
  if (now < _districtCooldownUntil) return;
  _districtCooldownUntil = now + bannerCooldown;
  _districtTitleText->SetWords(Say(district.title));
  _districtSubText->SetWords(Say(district.subtitle));
  _districtBannerTimer = bannerTime;
}

void DrivingHUDModernizer::AnimateBanner(float seconds) {
  constexpr float fadeInSpeed = 3.5f, fadeOutSpeed = 2.5f;  // change of alpha per second
  float& alpha = _districtBannerGroup->alpha;
  if (_districtBannerTimer > 0) {
    _districtBannerTimer -= seconds;
    const float wanted = _districtBannerTimer > bannerFade ? 1 : Clamp01(_districtBannerTimer / bannerFade);
    alpha = MoveTowards(alpha, wanted, fadeInSpeed * seconds);
    _districtBannerRect->SetAt({0, bannerTop + bannerSlide - bannerSlide * alpha});
  } else if (alpha > 0.001f) {
    alpha = MoveTowards(alpha, 0, fadeOutSpeed * seconds);
  }
}
