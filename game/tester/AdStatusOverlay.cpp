#include "game/tester/AdStatusOverlay.h"

#include <imgui.h>

#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/AdEventGUIPrinter.h"
#include "game/shared/shop/ads/QvGameAdManager.h"

namespace {

struct StatusLine {
  const char* label;
  std::string AdEventGUIPrinter::* text;
  float y;  // pixels from the top
};
constexpr StatusLine statusLines[] = {{"SDK : ", &AdEventGUIPrinter::sdkStatus, 75},
                                      {"B : ", &AdEventGUIPrinter::bannerStatus, 250},
                                      {"I : ", &AdEventGUIPrinter::interstitialStatus, 380},
                                      {"R : ", &AdEventGUIPrinter::rewardedStatus, 505},
                                      {"CanShowAdsStatus : ", &AdEventGUIPrinter::canShowAdsStatus, 625},
                                      {"B id : ", &AdEventGUIPrinter::banneradUnit, 750},
                                      {"I id : ", &AdEventGUIPrinter::interstitialadUnit, 900}};

}  // namespace

bool AdStatusOverlay::Shown() {
  if (!QvPrefs::GetBool("ShowAdEventGui")) return false;
  QvGameAdManager::StartGuiPrinter();  // without it, no status is recorded
  return true;
}

void AdStatusOverlay::Draw() {
  constexpr float width = 300, textSize = 30;  // pixels
  constexpr ImU32 yellow = IM_COL32(255, 235, 4, 255);
  const AdEventGUIPrinter& printer = *AdEventGUIPrinter::Instance();
  const float left = ImGui::GetIO().DisplaySize.x - width;
  for (const StatusLine& line : statusLines)
    ImGui::GetForegroundDrawList()->AddText(ImGui::GetFont(), textSize, {left, line.y}, yellow,
                                            (line.label + printer.*line.text).c_str(), nullptr, width);
}
