#pragma once
#include <gtest/gtest.h>

#include "engine/interface/Rect.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

using namespace engine;

// An empty screen of 1280 x 720 pixels, or 1920 x 1080 canvas units, with simulated fingers and keys.
struct Interface : testing::Test {
  TestApp app;
  SceneObject* canvas = Make(R"({"with": {"Canvas": {}}})");

  static SceneObject* Make(const std::string& text, SceneObject* parent = nullptr) {
    std::vector<std::string> errors;
    Json node = ParseJson(text);
    node["with"]["Rect"] = Json::object();
    SceneObject* part = CopyObject(Template::FromJson(node, "test", errors), parent);
    EXPECT_EQ(errors, std::vector<std::string>());
    return part;
  }
  void Click(vec2 at, vec2 releasedAt) {
    Input::SetPointer(0, at, true);
    app.Step();
    Input::SetPointer(0, releasedAt, true);
    app.Step();
    Input::SetPointer(0, releasedAt, false);
    app.Step();
  }
  void Click(vec2 at) { Click(at, at); }
  void PressKey(const char* key) {
    Input::SetKey(key, true);
    app.Step();
    Input::SetKey(key, false);
    app.Step();
  }
  const vec2 middle = vec2(Window::Size()) * 0.5f;
};
