#include "engine/draw/inside/Shader.h"

#include <epoxy/gl.h>

#include "engine/assets/Content.h"
#include "engine/base/Enum.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

struct Sections {
  std::string vertex, fragment;
};

void Append(Sections& sections, std::string_view file) {
  const std::string text = Content::ReadOrThrow(fmt::format("shaders/{}.glsl", file));
  std::string* section = nullptr;
  for (size_t position = 0; position < text.size();) {
    const size_t end = std::min(text.find('\n', position), text.size());
    const std::string_view line(text.data() + position, end - position);
    position = end + 1;
    if (line == "#vertex")
      section = &sections.vertex;
    else if (line == "#fragment")
      section = &sections.fragment;
    else if (line.starts_with("#include "))
      Append(sections, line.substr(9));
    else if (section) {
      *section += line;
      *section += '\n';
    }
  }
}

[[noreturn]] void Fail(std::string_view name, const char* words) {
  throw std::runtime_error(fmt::format("shader {}: {}", name, words));
}

unsigned Compile(GLenum kind, const std::string& text, std::string_view name) {
  const unsigned shader = glCreateShader(kind);
  const char* source = text.c_str();
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  int success = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &success);
  if (success) return shader;
  char words[4096];
  glGetShaderInfoLog(shader, sizeof words, nullptr, words);
  Fail(name, words);
}

unsigned Build(std::string_view name, std::string_view defines) {
  Sections sections;
  Append(sections, name);
  std::string head = "#version 330 core\n";
  while (!defines.empty()) {
    const size_t end = std::min(defines.find(' '), defines.size());
    if (end) head += fmt::format("#define {}\n", defines.substr(0, end));
    defines.remove_prefix(std::min(end + 1, defines.size()));
  }
  const std::string common = Content::ReadOrThrow("shaders/common.glsl");
  const unsigned program = glCreateProgram();
  glAttachShader(program, Compile(GL_VERTEX_SHADER, head + "#define VERTEX\n" + common + sections.vertex, name));
  glAttachShader(program, Compile(GL_FRAGMENT_SHADER, head + common + sections.fragment, name));
  glLinkProgram(program);
  int success = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &success);
  if (!success) {
    char words[4096];
    glGetProgramInfoLog(program, sizeof words, nullptr, words);
    Fail(name, words);
  }
  const unsigned block = glGetUniformBlockIndex(program, "Frame");
  if (block != GL_INVALID_INDEX) glUniformBlockBinding(program, block, 0);
  glUseProgram(program);
  for (int unit = 0; unit < int(TextureUnit::Count); ++unit)
    glUniform1i(glGetUniformLocation(program, fmt::format("t{}", NameOf(TextureUnit(unit))).c_str()), unit);
  return program;
}

}  // namespace

Shader& Shader::Named(std::string_view name, std::string_view defines) {
  static std::unordered_map<std::string, Shader> shaders;
  const auto [entry, added] = shaders.try_emplace(fmt::format("{} {}", name, defines));
  if (added) entry->second.program = Build(name, defines);
  return entry->second;
}

void Shader::Use() const { glUseProgram(program); }
int Shader::Place(const char* uniform) const { return glGetUniformLocation(program, uniform); }
void Shader::Set(const char* uniform, const mat4& value) const {
  glUniformMatrix4fv(Place(uniform), 1, false, &value[0][0]);
}
void Shader::Set(const char* uniform, vec4 value) const { glUniform4fv(Place(uniform), 1, &value.x); }
void Shader::Set(const char* uniform, vec2 value) const { glUniform2fv(Place(uniform), 1, &value.x); }

}  // namespace engine
