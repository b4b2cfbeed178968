#pragma once
#include <string>

// The player's variant of an experiment. 0 if there is none, and before the game has started.
int ExperimentValue(const std::string& name);
void OverrideExperiment(const std::string& name, int variant);  // for testers
void RestoreExperiment(const std::string& name);                // back to the remote value
std::string Rconfig();                                          // all variants in one text, for analytics
