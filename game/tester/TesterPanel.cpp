// Shows all options of SROptions in a searchable list, without knowing any of them by name.
#include "game/tester/TesterPanel.h"

#include <backends/imgui_impl_opengl3.h>
#include <imgui.h>

#include "engine/base/Format.h"
#include "engine/interface/TextField.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Window.h"
#include "game/tester/AdStatusOverlay.h"
#include "game/tester/PerformanceMetricsOverlay.h"
#include "game/tester/SROptions.h"

namespace {

constexpr const char *panelKey = "F1", *rotateKey = "F2", *fontFile = "/usr/share/fonts/truetype/lato/Lato-Regular.ttf";
constexpr float panelWidth = 460, fontSize = 17;              // pixels
constexpr vec2 corners[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};  // fractions of the screen, from the bottom left
constexpr float panelHeight = 0.8f;                           // fraction of the screen

using Option = SROptions::Option;

bool panelOpen = false;
size_t corner = 0;
char filter[64] = "";                                    // the panel only shows options whose names contain this
std::map<const OptionRow*, std::vector<int>> arguments;  // of each function, as entered by the tester

void StartDrawing() {
  if (ImGui::GetCurrentContext()) return;  // it has started already
  ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  if (std::filesystem::exists(fontFile)) io.Fonts->AddFontFromFileTTF(fontFile, fontSize);
  ImGui_ImplOpenGL3_Init("#version 330 core");
  Input::typed.Add([](const std::string& text) {
    if (panelOpen) ImGui::GetIO().AddInputCharactersUTF8(text.c_str());
  });
}

void PassInput() {
  constexpr std::pair<ImGuiKey, const char*> keys[] = {
      {ImGuiKey_Backspace, "Backspace"}, {ImGuiKey_Delete, "Delete"},
      {ImGuiKey_Enter, "Return"},        {ImGuiKey_Tab, "Tab"},
      {ImGuiKey_LeftArrow, "Left"},      {ImGuiKey_RightArrow, "Right"}};
  ImGuiIO& io = ImGui::GetIO();
  const vec2 size = Window::Size(), pointer = Input::PointerPosition();
  io.DisplaySize = {size.x, size.y};
  io.DeltaTime = std::max(Time::unscaledDelta, 0.001f);
  io.MousePos = {pointer.x, size.y - pointer.y};
  io.MouseDown[0] = Input::PointerHeld(0);
  io.MouseWheel = Input::Scroll();
  for (const auto& [key, name] : keys) {
    io.KeyMap[key] = key;
    io.KeysDown[key] = Input::Held(name);
  }
}

// Keeps the pointer from reaching the game behind the panel, and the keys while the tester types: an invisible text
// field has the focus then.
void CoverGame(bool on) {
  static Ref<SceneObject> cover;
  if (!cover && on) {
    std::vector<std::string> errors;
    cover = CopyObject(
        Template::FromJson(ParseJson(R"({"name": "TesterPanel", "with": {"Canvas": {"layer": 3000}}, "children": [
          {"name": "Cover", "anchorMin": [0, 0], "size": [0, 0],
           "with": {"Group": {"alpha": 0}, "TextField": {"focusable": false}}}]})"),
                           "tester panel", errors));
    cover->KeepAcrossScenes();
  }
  if (!cover) return;
  cover->SetActive(on);
  const vec2 extent(std::min(panelWidth / float(Window::Size().x), 1.f), panelHeight),
      bottomLeft = corners[corner] * (1.f - extent);
  Rect::Of(cover->Child("Cover"))->SetAnchorMin(bottomLeft);
  Rect::Of(cover->Child("Cover"))->SetAnchorMax(bottomLeft + extent);
  TextField* field = cover->Child("Cover")->Get<TextField>();
  field->interactable = on && ImGui::GetCurrentContext() && ImGui::GetIO().WantTextInput;
  if (field->interactable) Control::SetFocus(field);
}

void Set(const Option& option, const Json& value) {
  Guard(std::string("[SRDebug] ") + option.row->name, [&] { option.Set(value); });
}

void ShowNumber(const Option& option, const Json& value) {
  const OptionRow& row = *option.row;
  const bool hasLimits = row.lowest < row.highest, whole = value.is_number_integer();
  float number = value.get<float>();
  int wholeNumber = value.get<int>();  // the same as an integer, because a float would round large numbers
  bool changed;
  if (!row.choices.empty()) {
    wholeNumber -= int(row.lowest);
    changed = ImGui::Combo(row.name, &wholeNumber, row.choices.data(), int(row.choices.size()));
    wholeNumber += int(row.lowest);
  } else if (whole)
    changed = hasLimits ? ImGui::SliderInt(row.name, &wholeNumber, int(row.lowest), int(row.highest))
                        : ImGui::InputInt(row.name, &wholeNumber, int(row.step));
  else
    changed = hasLimits ? ImGui::SliderFloat(row.name, &number, row.lowest, row.highest)
                        : ImGui::InputFloat(row.name, &number, row.step);
  if (changed) Set(option, whole ? Json(wholeNumber) : Json(number));
}

void ShowValue(const Option& option) {
  const Json value = option.Value();
  if (!option.Writable())
    return ImGui::Text("%s: %s", option.row->name,
                       value.is_string() ? value.get<std::string>().c_str() : value.dump().c_str());
  if (value.is_boolean()) {
    bool on = value;
    if (ImGui::Checkbox(option.row->name, &on)) Set(option, on);
  } else if (value.is_number())
    ShowNumber(option, value);
  else if (value.is_string()) {
    char text[128] = "";
    value.get<std::string>().copy(text, sizeof text - 1);
    if (ImGui::InputText(option.row->name, text, sizeof text)) Set(option, text);
  }
}

void ShowFunction(const Option& option) {
  std::vector<int>& values = arguments[option.row];
  values.resize(size_t(option.Arguments()), int(option.row->lowest));
  for (int& argument : values) {
    ImGui::PushID(&argument);
    ImGui::SetNextItemWidth(panelWidth / 4);
    ImGui::InputInt("", &argument, std::max(int(option.row->step), 1));
    ImGui::PopID();
    ImGui::SameLine();
  }
  if (ImGui::Button(option.row->name))
    Guard(std::string("[SRDebug] ") + option.row->name, [&] { option.Call(values); });
}

void ShowOption(const Option& option) {
  ImGui::PushID(option.row);
  ImGui::BeginDisabled(!option.row->ready);
  if (option.Arguments() < 0)
    ShowValue(option);
  else
    ShowFunction(option);
  ImGui::EndDisabled();
  if (ImGui::IsItemHovered() && *option.row->description) ImGui::SetTooltip("%s", option.row->description);
  ImGui::PopID();
}

// The options of each category. The categories are in the order in which they first appear.
std::vector<std::pair<std::string, std::vector<const Option*>>> ByCategory() {
  std::vector<std::pair<std::string, std::vector<const Option*>>> categories;
  for (const Option& option : SROptions::Current().All()) {
    auto known = std::ranges::find(categories, option.row->category, &decltype(categories)::value_type::first);
    if (known == categories.end()) known = categories.insert(known, {option.row->category, {}});
    known->second.push_back(&option);
  }
  return categories;
}

bool MatchesFilter(const Option& option) {
  return LowerCase(option.row->name).find(LowerCase(filter)) != std::string::npos;
}

void ShowPanel() {
  const ImVec2 screen = ImGui::GetIO().DisplaySize;
  const vec2 anchor = corners[corner];
  ImGui::SetNextWindowPos({anchor.x * screen.x, (1 - anchor.y) * screen.y}, ImGuiCond_Always, {anchor.x, 1 - anchor.y});
  ImGui::SetNextWindowSize({std::min(panelWidth, screen.x), panelHeight * screen.y});
  ImGui::Begin("Options", nullptr, ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoCollapse);
  ImGui::InputTextWithHint("##wanted", "find an option", filter, sizeof filter);
  for (const auto& [category, options] : ByCategory()) {
    const bool hasMatch = std::ranges::any_of(options, [](const Option* option) { return MatchesFilter(*option); });
    if (!hasMatch || !ImGui::CollapsingHeader(category.c_str(), *filter ? ImGuiTreeNodeFlags_DefaultOpen : 0)) continue;
    for (const Option* option : options)
      if (MatchesFilter(*option)) ShowOption(*option);
  }
  ImGui::End();
}

const AtFrame drawPanel(
    FramePhase::Draw,
    [] {
      if (Input::Pressed(panelKey)) panelOpen = !panelOpen;
      if (Input::Pressed(rotateKey))
        Screen::TurnDevice(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
      CoverGame(panelOpen);
      const bool showAds = AdStatusOverlay::Shown();
      const bool showAny = panelOpen || PerformanceMetricsOverlay::ShowOverlay || showAds;
      if (!showAny || !Window::IsOpen()) return;
      StartDrawing();
      PassInput();
      ImGui_ImplOpenGL3_NewFrame();
      ImGui::NewFrame();
      if (panelOpen) ShowPanel();
      if (PerformanceMetricsOverlay::ShowOverlay) PerformanceMetricsOverlay::Draw();
      if (showAds) AdStatusOverlay::Draw();
      ImGui::Render();
      ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
    },
    200);  // above the UI

}  // namespace

void TesterPanel::MoveToNextCorner() { corner = (corner + 1) % std::size(corners); }
