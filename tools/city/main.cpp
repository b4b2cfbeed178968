// Builds the city from its plan, one step for each of the plan's files.
#include "engine/base/File.h"
#include "engine/base/Log.h"
#include "engine/base/Spline.h"
#include "tools/Tool.h"
#include "tools/city/Navigation.h"
#include "tools/city/Objects.h"
#include "tools/city/buildings/Harbour.h"
#include "tools/city/buildings/Houses.h"
#include "tools/city/buildings/Landmarks.h"
#include "tools/city/courses/Collectibles.h"
#include "tools/city/courses/CourseSheet.h"
#include "tools/city/courses/Dressing.h"
#include "tools/city/courses/Modes.h"
#include "tools/city/courses/Rubber.h"
#include "tools/city/landscape/BallPitch.h"
#include "tools/city/landscape/Beach.h"
#include "tools/city/landscape/Heights.h"
#include "tools/city/landscape/Hills.h"
#include "tools/city/landscape/Parks.h"
#include "tools/city/map/Map.h"
#include "tools/city/streets/Boards.h"
#include "tools/city/streets/Lanes.h"
#include "tools/city/streets/ParkedCars.h"
#include "tools/city/streets/RoadMarks.h"
#include "tools/city/streets/Streets.h"
#include "tools/city/streets/Traffic.h"
#include "tools/city/streets/Walkways.h"
#include "tools/city/streets/ZoneWalls.h"
#include "tools/city/stunts/Stunts.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

// State that all steps share.
struct CityBuild {
  // Members are initialised from the ones before them, so their order matters.
  const PlanLayout layout;
  const SignAtlas signs;
  const fs::path out;
  const std::vector<Lane> lanes = LayLanes(layout);
  Objects objects{out};
  Json inGame = Json::array();  // children of the scene's "InGameObjects"
  CoursesByMode courses;

  void Save(const fs::path& file, std::string_view text) const { WriteFile(out / file, text); }
};

// The triangles of all streets, grouped by their area of the navigation mesh.
Json StreetsByArea(const Solids& solids) {
  Json areas = Json::object();
  for (const SolidGround& g : solids.grounds)
    if (!g.area.empty())
      for (const vec3& corner : g.corners)
        for (int k = 0; k < 3; ++k) areas[g.area].push_back(std::round(double(corner[k]) * 100) / 100);
  return areas;
}

// Groups colliders by kind, only to keep the scene readable. The game finds them by their own names.
void AddSolids(CityBuild& city, const Solids& solids) {
  static const std::map<std::string, std::string> groups{
      {"Road_", "Streets"}, {"Crossing_", "Streets"}, {"Pavement_", "Pavements"}, {"Building_", "Houses"},
      {"Wall_", "Walls"},   {"Fence_", "Walls"},      {"Trunk_", "Trees"},        {"ParkedCar_", "ParkedCars"}};
  std::map<std::string, Json> grouped;
  for (const Json& objects : {city.objects.Ground(solids, "city/ground"), city.objects.Boxes(solids)})
    for (const Json& object : objects) {
      const std::string& name = object["name"].get_ref<const std::string&>();
      const auto group = groups.find(name.substr(0, name.find_last_not_of("0123456789") + 1));
      grouped[group == groups.end() ? "Furniture" : group->second].push_back(object);
    }
  for (auto& [name, children] : grouped) city.inGame.push_back({{"name", name}, {"children", std::move(children)}});
}

void AddParkedCars(CityBuild& city, const std::vector<ParkedCars::ParkedCar>& parkedCars) {
  Json cars = Json::array();
  for (const ParkedCars::ParkedCar& car : parkedCars)
    cars.push_back({{"body", car.body},
                    {"position", Objects::Numbers(car.position)},
                    {"paint", Objects::Numbers(car.paint)},
                    {"angle", std::round(car.angle)}});
  city.inGame.push_back({{"name", "Parked"}, {"with", {{"ParkedCars", {{"cars", cars}}}}}});
}

// Lanes, traffic lights, and the cars.
void AddTraffic(CityBuild& city) {
  for (const auto& [name, mesh] : SignalLamps(city.layout, city.signs))
    city.Save("meshes/" + name + ".mesh", mesh.Pack());
  const std::string here = "InGameObjects/Traffic/";
  Json network = PlanTraffic(city.layout, city.lanes);
  network["lanesParent"] = here + "Lanes";
  network["junctionsParent"] = here + "Junctions";
  network["wizard"] = here + "Roads";
  Json roads{{"name", "Roads"}};
  roads["with"] = {{"RoadNetwork", network}, {"TrafficWizard", {{"trafficRoadsParent", here + "Lanes"}}}};
  city.inGame.push_back(
      {{"name", "Traffic"},
       {"children", {{{"from", "city/traffic"}}, {{"name", "Lanes"}}, {{"name", "Junctions"}}, roads}}});
}

void AddPeople(CityBuild& city, const std::vector<vec4>& standing) {
  const std::string here = "InGameObjects/People/";
  Json network{{"nodes", ToJson(PlanWalkways(city.layout))}};
  network["nodesParent"] = here + "PedestrianWizard";
  network["junctionsParent"] = "InGameObjects/Traffic/Junctions";
  Json spots = Json::array();
  for (const vec4& spot : standing) {
    spots.push_back(Objects::Numbers(vec3(spot)));
    spots.back().push_back(spot.w);
  }
  Json registry{{"from", "city/people"}, {"name", "Registry"}};
  registry["with"]["NearbyPeople"]["standing"] = spots;
  registry["with"]["PedestrianSystem"]["pedestriansParent"] = here + "Walkers";
  city.inGame.push_back({{"name", "People"},
                         {"children",
                          {registry,
                           {{"name", "PedestrianWizard"}},
                           {{"name", "Walkers"}},
                           {{"name", "Ways"}, {"with", {{"WalkNetwork", network}}}}}}});
}

// Ambient sounds: streets by day and by night, and waves along the beach.
void AddSounds(CityBuild& city) {
  constexpr float apart = 150;       // metres between two sound sources
  constexpr float waterLine = 1088;  // z, in metres: roughly the average of WaterLine() in Beach.cpp
  Json sounds = Json::array();
  const auto add = [&](const std::string& name, const std::string& clip, vec3 position, Json source,
                       const Json& heard) {
    source["clip"] = "places/" + clip;
    source["loop"] = true;
    sounds.push_back({{"name", name},
                      {"position", Objects::Numbers(position)},
                      {"with", {{"SoundSource", source}, {"PlaceSound", heard}}}});
  };
  const vec2 middle = (city.layout.low + city.layout.high) * 0.5f;
  const vec3 centre(middle.x, city.layout.plan.ground, middle.y);
  for (const bool day : {true, false})
    add(day ? "Day" : "Night", day ? "street_day" : "street_night", centre, {{"everywhere", true}},
        {{"loudest", day ? 0.34 : 0.40}, {"day", day}, {"night", !day}, {"reach", 1800}});
  for (float x = city.layout.low.x; x < city.layout.beachEnd; x += apart)
    add("Surf", "surf", {x, city.layout.plan.ground, waterLine}, {{"near", 25}, {"far", 170}},
        {{"loudest", 0.5}, {"reach", 180}});
  city.inGame.push_back({{"name", "Sounds"}, {"children", sounds}});
}

// streets.json: everything that is always there, the routes of traffic and pedestrians, and the map.
void LayStreets(CityBuild& city) {
  const PlanLayout& layout = city.layout;
  CityMesh mesh;
  Solids solids;
  Furniture furniture(mesh, city.signs, solids);
  Streets streets(layout, city.signs, mesh, furniture, solids);
  Houses houses(layout, mesh, city.signs, furniture, solids);
  Parks parks(layout, mesh, furniture, solids);
  Heights heights(layout, mesh, furniture, solids);
  streets.Build();
  RoadMarks(layout, mesh).Build();
  for (const Block& block : layout.blocks) {
    streets.Ground(block);
    if (block.use == "park" || block.use == "lake") parks.Build(block);
    if (block.use == "heights") heights.Build(block);
    if (block.use == "plots") houses.FillBlock(block, layout.DistrictAt(block.Centre()));
  }
  BallPitch(layout).Build(mesh, solids);
  Beach(layout, mesh, furniture, solids).Build();
  Landmarks landmarks(layout, mesh, furniture, solids);
  landmarks.Build();
  Harbour(layout, mesh, furniture, solids).Build();
  Hills(layout, mesh, solids).Build();
  ParkedCars parked(layout, mesh, solids);
  parked.Build();
  city.inGame.push_back(Boards(layout, city.signs, mesh, solids, city.objects).Build());

  // `solids` and `furniture` must be complete by now. Anything that is added to them later is missing from the scene.
  AddSolids(city, solids);
  AddParkedCars(city, parked.parkedCars);
  AddPeople(city, furniture.standing);
  city.inGame.push_back({{"name", "Drawn"}, {"children", city.objects.Squares(mesh)}});
  const Json dropped{{"RiziRodLowTierPropCuller", {{"lowTierDroppedRenderers", {"InGameObjects/Decoration/*"}}}}};
  city.inGame.push_back({{"name", "Decoration"}, {"with", dropped}, {"children", city.objects.Decoration(mesh)}});
  city.inGame.push_back(city.objects.Backdrop(mesh));
  Json clusters = Json::array();
  for (const Landmarks::Landmark& one : landmarks.built)
    clusters.push_back(city.objects.Cluster("InGameObjects/Landmarks", one.name, one.near, one.far));
  city.inGame.push_back({{"name", "Landmarks"}, {"children", clusters}});
  const Json far{{"DistantCameraHider", {{"managedObjects", {"InGameObjects/Drawn/*"}}}}};
  city.inGame.push_back({{"name", "Distance"}, {"with", far}});
  city.Save("city/lanes.json", ToJson(city.lanes).dump());
  AddTraffic(city);
  AddSounds(city);
  city.Save("navigation/city", BuildNavigation(StreetsByArea(solids)));
  city.Save("pictures/city_map.webp", DrawMap(layout, solids, parks.lakes).Webp());
  // The areas that are closed at first. ui/city_map.json covers them with these pictures.
  for (const auto& [name, area] : {std::pair("north", "Tier2"), {"ring", "Tier4"}, {"shore", "Tier7"}}) {
    if (std::ranges::none_of(layout.plan.zones.lands, [&](const Land& land) { return land.area == area; }))
      throw std::runtime_error(fmt::format("zones.json: the map veils {}, which is no land", area));
    city.Save(fmt::format("pictures/city_veil_{}.webp", name), DrawVeil(layout, area).Webp());
  }
  Log("city: {} squares, {} boxes, {} pieces of ground", mesh.squares.size(), solids.boxes.size(),
      solids.grounds.size());
}

// The parts of a gate that change during the race: the banner, and the lamps of the start gate. RacingTrack.cpp and
// RaceGateVisualPolisher.cpp find them by these names.
Json GateParts(const CityBuild& city, Dressing& dressing, const char* name, const char* banner, float halfRoad) {
  const auto part = [&](const std::string& called, const std::string& mesh, const MeshData& data, vec3 position) {
    Json shown = Objects::MeshObject(called, Json::array({city.objects.Level(mesh, data)}));
    shown["position"] = Objects::Numbers(position);
    return shown;
  };
  const std::string width = std::to_string(int(std::lround(halfRoad * 10)));
  Json parts = Json::array();
  parts.push_back(part(banner, "city/gate_banner_" + width, dressing.Banner(halfRoad), Dressing::bannerPosition));
  if (std::string_view(name) == "StartGate")
    parts.push_back(part("Lights", "city/gate_lights", dressing.Lamps(), Dressing::lampPosition));
  return {{"name", name}, {"children", parts}};
}

// Saves the template that decorates a course during its race.
void SaveDressing(CityBuild& city, const Course& course) {
  const TrackData& track = course.track;
  Solids solids;
  Dressing dressing(city.signs, solids);
  Json children = Json::array();
  for (const MeshData& place : dressing.Build(track, course.closures, course.onlookers, course.Mode() == "Racing")) {
    const Json level = city.objects.Level(fmt::format("{}_{}", track.dressing, children.size()), place);
    children.push_back(Objects::MeshObject("Dressed", Json::array({level})));
  }
  if (course.Mode() == "Racing") {
    const Json level = city.objects.Level(track.dressing + "_rubber", Rubber(city.layout, course).Build());
    children.push_back(Objects::MeshObject("Rubber", Json::array({level})));
  }
  const auto cheer = [&](vec3 line) {
    if (course.Mode() != "Racing") return;
    children.push_back({{"name", "Spectators"},
                        {"position", Objects::Numbers(line + vec3(0, 2, 0))},
                        {"with",
                         {{"SoundSource", {{"clip", "places/crowd"}, {"loop", true}, {"near", 18}, {"far", 130}}},
                          {"Spectators", {{"loudest", 0.6}, {"reach", 140}}}}}});
  };
  cheer(track.goal);
  children.push_back(GateParts(city, dressing, "StartGate", "Banner_Start", track.startHalfWidth));
  if (Dressing::HasFinishGate(track)) {
    cheer(track.start);
    children.push_back(GateParts(city, dressing, "FinishGate", "Banner_Finish", track.goalHalfWidth));
  }
  for (Json& part : Stunts(course, city.signs, city.objects, solids).Build()) children.push_back(std::move(part));
  for (Json& box : city.objects.Boxes(solids)) children.push_back(std::move(box));
  city.Save("templates/" + track.dressing + ".json", Json{{"name", "Dressing"}, {"children", children}}.dump());
}

// tracks.json: the courses of all missions, each with a template of what stands along it.
void LayTracks(CityBuild& city) {
  std::vector<Course> races, stunts;
  for (const TrackPlan& plan : city.layout.plan.tracks)
    (plan.mode == "Racing" ? races : stunts).emplace_back(city.layout, plan);
  city.Save("city/courses.png", DrawCourseSheet(races, city.layout).Png());
  city.Save("city/courses.txt", ListCourses(races));
  for (const std::vector<Course>* courses : {&races, &stunts})
    for (const Course& course : *courses) {
      SaveDressing(city, course);
      if (course.Mode() == "Racing") city.Save("clips/" + FlightClip(course.track) + ".json", course.Flight().dump());
      city.courses[course.Mode()].push_back(course.track);
    }
  city.Save("city/courses.json", ToJson(city.courses["Racing"]).dump());
}

// Whether there is a free lane ahead of a starting position and behind it. A player who accelerates at once must not
// crash, and players who spawn in the same place queue up behind each other.
bool StartsInLane(const std::vector<Lane>& lanes, vec3 start, float heading) {
  constexpr float freeAhead = 40, freeBehind = 18, maxOffset = 0.3f;  // metres
  const vec3 way = FromEuler({0, heading, 0}) * vec3(0, 0, 1), first = start - way * freeBehind,
             last = start + way * freeAhead;
  return std::ranges::any_of(lanes, [&](const Lane& lane) {
    const Spline line(lane.nodes);
    const float from = line.Nearest(first), to = line.Nearest(last);
    return from < to && glm::distance(line.At(from), first) < maxOffset && glm::distance(line.At(to), last) < maxOffset;
  });
}

// places.json: the positions where cars appear, with the tags that CarManager looks for, and the ball pitch.
// LayStreets() has already built the billboards.
void LayPlaces(CityBuild& city) {
  constexpr float aboveRoad = 0.4f;  // height of a car's pivot
  constexpr std::string_view startTags[] = {"startPoint", "TutorialTwoSpawnPoint", "TutorialNineSpawnPoint"};
  Json points = Json::array();
  for (const NamedPlace& place : city.layout.plan.places) {
    if (place.tag == Boards::tag || place.tag == BallPitch::tag) continue;
    if (!Contains(startTags, place.tag)) throw std::runtime_error("places.json: nobody looks for the tag " + place.tag);
    if (!StartsInLane(city.lanes, {place.at.x, city.layout.plan.ground, place.at.y}, place.at.z))
      throw std::runtime_error(
          fmt::format("places.json: at {}, {} no lane is free for a start", place.at.x, place.at.y));
    points.push_back(
        {{"name", "StartPoint_" + std::to_string(points.size() + 1)},
         {"tag", place.tag},
         {"position", {place.at.x, city.layout.plan.ground + aboveRoad, place.at.y}},
         {"angles", {0, place.at.z, 0}},
         {"with", {{"StartPoint", Json::object()}, {"BoxCollider", {{"isTrigger", true}, {"size", {2.2, 1.6, 5}}}}}}});
  }
  city.inGame.push_back({{"name", "StartPoints"}, {"children", points}});
  city.inGame.push_back(BallPitch(city.layout).Parts(city.objects));
}

// The gate in front of a closed street, which shows the zone behind it and offers to unlock it. It has a collider, so
// that it can be tapped.
Json ZoneGate(CityBuild& city, ZoneWalls& walls, const ZoneWalls::Gate& gate, int zone, const std::string& name) {
  constexpr float before = 6;  // metres from the gate to the middle of the trigger
  constexpr float depth = 8;   // metres
  constexpr float high = 3;    // metres
  const std::string path = "InGameObjects/Zones/Gates/" + name;
  const float angle = glm::degrees(std::atan2(gate.towards.x, gate.towards.y));
  const vec3 middle(gate.middle.x, city.layout.plan.ground, gate.middle.y), towards(gate.towards.x, 0, gate.towards.y);
  Solids solids;
  solids.boxes.push_back({"Barrier_",
                          "TrafficPassableWall",
                          middle + towards * ZoneWalls::portalDistance,
                          {2 * gate.half, 10, ZoneWalls::portalDepth},
                          angle});
  Json children = city.objects.Boxes(solids);
  children.push_back(
      Objects::MeshObject("Portal", Json::array({city.objects.Level("city/" + name, walls.Portal(gate, zone))})));
  children.push_back({{"name", "Offer"},
                      {"position", Objects::Numbers(middle + towards * before)},
                      {"angles", {0, angle, 0}},
                      {"with",
                       {{"ZoneUnlockTrigger", {{"gateScript", path}}},
                        {"BoxCollider", {{"isTrigger", true}, {"size", {2 * gate.half, high, depth}}}}}}});
  return {
      {"name", name},
      {"with", {{"ZoneGateDisplay", {{"displayedZone", zone}, {"freeRoamObjects", Json::array({path + "/Offer"})}}}}},
      {"children", children}};
}

// zones.json: the walls, which are inactive until the game closes a zone, and a gate at each street.
void LayZones(CityBuild& city) {
  Json zones = Json::array(), gates = Json::array();
  for (const ZoneWall& wall : city.layout.plan.zones.walls) {
    Solids solids;
    ZoneWalls walls(city.layout, city.signs, solids);
    Json children = Json::array();
    for (const MeshData& mesh : walls.Build(wall)) {
      const Json level = city.objects.Level(fmt::format("city/{}_{}", wall.name, children.size()), mesh);
      children.push_back(Objects::MeshObject("Hoarding", Json::array({level})));
    }
    for (Json& box : city.objects.Boxes(solids)) children.push_back(std::move(box));
    zones.push_back({{"name", wall.name}, {"active", false}, {"children", children}});
    for (const ZoneWalls::Gate& gate : walls.gates)
      gates.push_back(ZoneGate(city, walls, gate, wall.zone, fmt::format("Gate_{}", gates.size() + 1)));
  }
  zones.push_back({{"name", "Gates"}, {"children", gates}});
  city.inGame.push_back({{"name", "Zones"}, {"children", zones}});
}

// The wall that ZoneGates shows, by the number of the first locked zone, which counts from 0. Zones 2 and 5 have no
// area of their own. The GreatWall isn't listed, because GameScene activates it. `meshAreas` in NavMeshController.cpp
// has to open the streets behind a wall together with it. The test ZoneWallsLeaveNoGaps in city_test.cpp closes the
// same walls.
Json ZoneWallsByZone() {
  Json walls = Json::array();
  for (const char* name : {"NorthWall", "NorthWall", "ShoreWall", "ShoreWall", "ShoreWall"})
    walls.push_back(std::string("InGameObjects/Zones/") + name);
  return {{"name", "ZoneGates"}, {"with", {{"ZoneGates", {{"zoneWalls", walls}}}}}};
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  CityBuild city{PlanLayout(ReadPlan(content / "city")), SignAtlas(content / "city/signs.json"), out};
  LayStreets(city);
  LayTracks(city);
  LayPlaces(city);
  LayZones(city);

  city.Save("pictures/city_signs.webp", city.signs.GetPicture().Webp());
  Json objects = Json::array();
  objects.push_back(
      {{"name", "InGameObjects"}, {"with", {{"NavMesh", {{"file", "city"}}}}}, {"children", city.inGame}});
  objects.push_back({{"name", "Ways"}, {"with", {{"NavMeshController", {{"autoFlagDDOL", false}}}}}});
  // The game needs this terrain to find positions on the map. It has the same centre as the picture that Map.cpp
  // paints, and its size is `terrainFraction` (MapController.cpp) of that picture's height.
  objects.push_back({{"name", "Terrain"},
                     {"tag", "terrain"},
                     {"position", Objects::Numbers({-1000, city.layout.plan.ground, -600})},
                     {"with", {{"Terrain", {{"size", {2000, 0, 2000}}}}}}});
  objects.push_back({{"name", "directionalLight"}});
  objects.push_back(ZoneWallsByZone());
  Json modes = ModeObjects(city.courses, "InGameObjects/Zones/GreatWall");
  PlaceCollectibles(city.layout, city.objects, modes);
  objects.push_back(modes);
  city.Save("scenes/game_newroadnetwork.json", Json{{"objects", objects}}.dump());
}
