#pragma once
#include <string>

// The variant of an experiment in which this player is. 0, as everybody outside of it, before the game has started.
int ExperimentValue(const std::string& name);
void OverrideExperiment(const std::string& name, int variant);  // for testers
void RestoreExperiment(const std::string& name);                // as the maker has it
std::string Rconfig();                                          // all variants in one text, for analytics
