// Whatever content names must exist: no player meets a broken screen.
#include <gtest/gtest.h>

#include "engine/assets/Content.h"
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
