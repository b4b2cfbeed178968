#pragma once
#include "game/Game.h"

enum class QuestionKind { Single, Multiple, Year, Text };

struct SurveyQuestion {
  std::string id, section, prompt, instruction;
  QuestionKind kind = QuestionKind::Single;
  std::vector<std::string> options;
  bool required = false, randomize = false, withholdFromAnalytics = false;
  int maxSelections = 0, maxLength = 1000, trackingId = 0;
  std::vector<int> trackingGroups;
};
FIELDS(SurveyQuestion, id, section, prompt, instruction, kind, options, required, randomize, withholdFromAnalytics,
       maxSelections, maxLength, trackingId, trackingGroups)

// A questionnaire for players. Not used so far.
struct SurveyDraft {
  std::string questionnaireId, version, invitation, gameName, followUp;
  std::vector<SurveyQuestion> questions;
};
FIELDS(SurveyDraft, questionnaireId, version, invitation, gameName, followUp, questions)
