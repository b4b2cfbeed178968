#pragma once
#include <filesystem>
#include <string>

// Saves a material for cars. At close range, light is calculated per pixel, and `far` away per vertex.
void SaveMaterial(const std::filesystem::path& out, const std::string& name, bool far, const char* defines,
                  const std::string& texture, const std::string& detail);
