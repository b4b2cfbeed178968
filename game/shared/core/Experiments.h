#pragma once
#include <string>

// The variant of an experiment that counts for this player. 0 outside of it, and before the game has started.
int ExperimentValue(const std::string& name);
void OverrideExperiment(const std::string& name, int variant);  // for testers
void RestoreExperiment(const std::string& name);                // to the remote value
std::string Rconfig();                                          // all variants in one text, for analytics
