// Whatever content names must exist: no player meets a broken screen.
#include "engine/assets/Content.h"

#include <gtest/gtest.h>

#include "engine/scene/App.h"

using namespace engine;

TEST(Content, EveryTemplateAndSceneIsWhole) {
  TestApp app;
  const auto check = [](const std::string& folder, const std::string& prefix) {
    for (const std::string& file : Content::List(folder, ".json")) {
      const std::string path = prefix + file.substr(folder.size() + 1, file.size() - folder.size() - 6);
      for (const std::string& fault : Template::Check(path)) ADD_FAILURE() << path << ": " << fault;
    }
  };
  check("templates", "");
  check("scenes", "scenes/");
}

TEST(Content, FaultsAreFoundAndNamed) {
  TestApp app;
  const std::pair<const char*, const char*> cases[] = {
      {R"({"with": {"NoSuchThing": {}}})", "NoSuchThing"},
      {R"({"with": {"Button": {"colour": 1}}})", "colour"},
      {R"({"with": {"Button": {"radius": "wide"}}})", "radius"},
      {R"({"with": {"ScrollView": {"content": "Nowhere"}}})", "Nowhere"},
      {R"x({"with": {"Button": {"click": "Button.Explode()"}}})x", "Explode"},
      {R"({"children": [{"from": "ui/none"}]})", "ui/none"},
      {R"x({"with": {"Animator": {}, "Button": {"click": "Animator.SetNumber(Speed)"}}})x", "takes 2"},
      {R"({"position": [1, 2]})", "position"},
      {R"({"layer": "Nowhere"})", "Nowhere"},
      {R"({"nonsense": 1})", "nonsense"}};
  for (const auto& [text, named] : cases) {
    std::vector<std::string> faults;
    Template::FromJson(ParseJson(text), "test", faults);
    ASSERT_EQ(faults.size(), 1u) << text;
    EXPECT_NE(faults[0].find(named), std::string::npos) << faults[0];
  }
}
