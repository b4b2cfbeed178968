#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

// A button whose name, colour and action come from code.
struct ResultButtonData {
  std::string Name;
  int Color = 0;  // which of its skins
  Action<> Callback;
};
class ResultButtonIniter : public Component {
 public:
  Ref<Text> label;
  Ref<Image> image;
  std::vector<std::string> skin;  // icons of the theme

  void Show(ResultButtonData newData);
  void OnDown() { image->colour = Colour{0.75f, 0.75f, 0.75f, 1}; }
  void OnUp() { image->colour = Colour{1, 1, 1, 1}; }
  void OnClick(bool showAds);  // with it, the button first looks let go
  MEMBERS(ResultButtonIniter, Component, label, image, skin, OnDown, OnUp, OnClick)

 private:
  ResultButtonData data;
};

// A row with one text, or with two and perhaps a cup.
struct ResultTextLineData {
  std::string Text1;
  Colour ColorText1{1, 1, 1, 1};
  bool IsImageMark = false;
  std::string Text2;
  Colour ColorText2{1, 1, 1, 1};
  bool IsOneString = false;
};
class ResultTextLineIniter : public Component {
 public:
  Ref<Text> text0, text1, text2;
  Ref<SceneObject> cupObj;

  void Show(const ResultTextLineData& data);
  MEMBERS(ResultTextLineIniter, Component, text0, text1, text2, cupObj)
};

// The other side of the calendar: how the selected day was played.
class TournamentManager : public Component {
 public:
  Ref<Text> data;                                             // which day
  Ref<SceneObject> pointsInfoSingleObj, pointsInfoDoubleObj;  // today's challenge counts twice
  Ref<ResultTextLineIniter> linePref;
  Ref<SceneObject> parentListLineRT;
  Ref<ResultButtonIniter> BackRBI, PlayRBI;

  void Init(Action<> onBack, Action<> onPlay, bool hasMedal);
  void ShowTextLineData(const std::vector<ResultTextLineData>& lines);
  void OnClearText();
  void OnBack() { OnBackCallback(); }
  void OnPlay() { OnPlayCallback(); }
  MEMBERS(TournamentManager, Component, data, pointsInfoSingleObj, pointsInfoDoubleObj, linePref, parentListLineRT,
          BackRBI, PlayRBI, OnClearText, OnBack, OnPlay)

 private:
  void ShowDay();
  Action<> OnBackCallback, OnPlayCallback;
};

// The medals of half a year, side by side, and buttons below them.
struct CollectionData {
  std::string MedalImage, MonthText;
};
class CollectionWindowScreen : public Component {
 public:
  static constexpr size_t months = 6;
  Ref<Text> headText;
  std::vector<Ref<Image>> medalImage;
  std::vector<Ref<Text>> monthText;
  Ref<ResultButtonIniter> buttonPref;
  Ref<SceneObject> buttonsRT;

  // The month and the five before it: "OCT 2024" to "MAR 2025". Their medals are still to be filled in.
  static std::vector<CollectionData> UpTo(int month, int year);
  void Init(const std::string& head, std::vector<CollectionData> collection, std::vector<ResultButtonData> buttons);
  void Build();  // throws when there are not six months
  MEMBERS(CollectionWindowScreen, Component, headText, medalImage, monthText, buttonPref, buttonsRT, Build)

 private:
  std::vector<CollectionData> collectionData;
  std::vector<ResultButtonData> buttonData;
};

}  // namespace Standardmodules::QvDailyChallenge
