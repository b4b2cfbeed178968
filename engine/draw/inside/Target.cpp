#include "engine/draw/inside/Target.h"

#include <epoxy/gl.h>
#include <fmt/format.h>

#include "engine/platform/Window.h"

namespace engine {

Target::~Target() { Free(); }

void Target::Free() {
  if (!framebuffer || !Window::IsOpen()) return;
  glDeleteFramebuffers(1, &framebuffer);
  glDeleteTextures(1, &texture);
  if (depth) glDeleteRenderbuffers(1, &depth);
  framebuffer = texture = depth = 0;
}

void Target::Make(ivec2 newSize, Kind newKind) {
  if (Is(newSize, newKind)) return;
  Free();
  size = newSize;
  kind = newKind;
  GLint previous = 0;  // restored below, since the caller may be drawing into it
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &previous);
  glGenFramebuffers(1, &framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);  // otherwise drivers also allocate memory for mipmaps
  const bool onlyDepth = kind == Depth;
  int pixelFormat = GL_RGBA8;
  if (kind == Light) pixelFormat = GL_RGBA16F;
  if (onlyDepth) pixelFormat = GL_DEPTH_COMPONENT16;  // SunMap::AllocateNext() relies on these two bytes per pixel
  glTexImage2D(GL_TEXTURE_2D, 0, pixelFormat, size.x, size.y, 0, onlyDepth ? GL_DEPTH_COMPONENT : GL_RGBA,
               onlyDepth ? GL_UNSIGNED_SHORT : GL_UNSIGNED_BYTE, nullptr);
  for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, onlyDepth ? GL_NEAREST : GL_LINEAR);
  for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  glFramebufferTexture2D(GL_FRAMEBUFFER, onlyDepth ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture,
                         0);
  if (onlyDepth) {
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  if (kind == ColourAndDepth) {
    glGenRenderbuffers(1, &depth);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, size.x, size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth);
  }
  const GLenum state = glCheckFramebufferStatus(GL_FRAMEBUFFER);
  glBindFramebuffer(GL_FRAMEBUFFER, unsigned(previous));
  if (state == GL_FRAMEBUFFER_COMPLETE) return;
  Free();
  throw Refused(
      fmt::format("the graphics driver does not draw into a picture of {} x {} points (kind {}, reason {:#x})", size.x,
                  size.y, int(kind), state));
}

void Target::Begin() const {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glViewport(0, 0, size.x, size.y);
}

}  // namespace engine
