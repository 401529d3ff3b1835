#include "render/Shaders.h"

#include <epoxy/gl.h>

#include <stdexcept>
#include <string>

#include "base/Log.h"

namespace {

unsigned Compile(unsigned kind, std::string source) {
  const unsigned shader = glCreateShader(kind);
  // OpenGL 3.1 reads the same sources under another title.
  if (epoxy_gl_version() < 33)
    source.replace(0, source.find('\n'), "#version 140\n#extension GL_ARB_explicit_attrib_location : require");
  const char* const text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  int compiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
  if (!compiled) {
    std::string reason(4096, '\0');
    glGetShaderInfoLog(shader, static_cast<int>(reason.size()), nullptr, reason.data());
    throw std::runtime_error(fmt::format("the graphics driver refuses a shader: {}", reason.c_str()));
  }
  return shader;
}

}  // namespace

unsigned LinkShader(const char* vertexSource, const char* fragmentSource) {
  const unsigned vertex = Compile(GL_VERTEX_SHADER, vertexSource);
  const unsigned fragment = Compile(GL_FRAGMENT_SHADER, fragmentSource);
  const unsigned program = glCreateProgram();
  glAttachShader(program, vertex);
  glAttachShader(program, fragment);
  glLinkProgram(program);
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  return program;
}
