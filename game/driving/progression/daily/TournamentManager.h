#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

namespace Standardmodules::QvDailyChallenge {

struct ResultButtonData {
  std::string Name;
  int Color = 0;  // index in `skin`
  Action<> Callback;
};

// A button whose name, colour and action are set by code.
class ResultButtonIniter : public Component {
 public:
  Ref<Text> label;
  Ref<Image> image;
  std::vector<std::string> skin;  // icons of the theme

  void Show(ResultButtonData newData);
  void OnDown() { image->colour = Colour{0.75f, 0.75f, 0.75f, 1}; }
  void OnUp() { image->colour = Colour{1, 1, 1, 1}; }
  void OnClick(bool showAds);  // `showAds` also shows the button as released
  MEMBERS(ResultButtonIniter, Component, label, image, skin, OnDown, OnUp, OnClick)

 private:
  ResultButtonData data;
};

// A row with one text, or with two and optionally a cup.
struct ResultTextLineData {
  std::string Text1;
  Colour ColorText1{1, 1, 1, 1};
  bool IsImageMark = false;  // with a cup
  std::string Text2;
  Colour ColorText2{1, 1, 1, 1};
  bool IsOneString = false;  // only shows Text1
};
class ResultTextLineIniter : public Component {
 public:
  Ref<Text> text0, text1, text2;
  Ref<SceneObject> cupObj;

  void Show(const ResultTextLineData& data);
  MEMBERS(ResultTextLineIniter, Component, text0, text1, text2, cupObj)
};

// The calendar's other panel, which shows how the selected day was played.
class TournamentManager : public Component {
 public:
  Ref<Text> data;                                             // the selected day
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

struct CollectionData {
  std::string MedalImage, MonthText;
};

// Shows the medals of half a year side by side, with buttons below. Not used so far.
class CollectionWindowScreen : public Component {
 public:
  static constexpr size_t months = 6;
  Ref<Text> headText;
  std::vector<Ref<Image>> medalImage;
  std::vector<Ref<Text>> monthText;
  Ref<ResultButtonIniter> buttonPref;
  Ref<SceneObject> buttonsRT;

  // Returns the given month and the five before it: "OCT 2024" to "MAR 2025". The caller has to add the medals.
  static std::vector<CollectionData> UpTo(int month, int year);
  void Init(const std::string& head, std::vector<CollectionData> collection, std::vector<ResultButtonData> buttons);
  void Build();  // throws unless there are six months
  MEMBERS(CollectionWindowScreen, Component, headText, medalImage, monthText, buttonPref, buttonsRT, Build)

 private:
  std::vector<CollectionData> collectionData;
  std::vector<ResultButtonData> buttonData;
};

}  // namespace Standardmodules::QvDailyChallenge
