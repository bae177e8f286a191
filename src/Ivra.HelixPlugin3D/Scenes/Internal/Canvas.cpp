#include "Ivra.HelixPlugin3D/Scenes/Internal/Canvas.h"

#include <iterator>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::HelixPlugin3D {
namespace {

GLuint makeTexture(QSize size, GLint format) {
  GLuint texture = 0;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, format, size.width(), size.height(), 0, GL_RGBA, GL_FLOAT, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  return texture;
}

void check() {
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
    throw NotSupportedException("The graphics card has no memory for the picture.");
}

}  // namespace

Canvas::Canvas(QSize size) : _size(size) {
  glGenFramebuffers(1, &_frameBuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
  glGenRenderbuffers(1, &_color);
  glBindRenderbuffer(GL_RENDERBUFFER, _color);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, size.width(), size.height());
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _color);
  glGenRenderbuffers(1, &_depth);
  glBindRenderbuffer(GL_RENDERBUFFER, _depth);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, size.width(), size.height());
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth);
  check();
}

Canvas::~Canvas() {
  for (const GLuint buffer : {_frameBuffer, _sumsBuffer}) glDeleteFramebuffers(1, &buffer);
  for (const GLuint buffer : {_color, _depth}) glDeleteRenderbuffers(1, &buffer);
  for (const GLuint texture : {_sum, _through}) glDeleteTextures(1, &texture);
}

void Canvas::Bind() const {
  glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
  glViewport(0, 0, _size.width(), _size.height());
}

void Canvas::BindSums() {
  if (_sumsBuffer == 0) {
    _sum = makeTexture(_size, GL_RGBA16F);
    _through = makeTexture(_size, GL_RGBA8);
    glGenFramebuffers(1, &_sumsBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _sumsBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _sum, 0);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT1, GL_TEXTURE_2D, _through, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth);
    const GLenum both[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
    glDrawBuffers(static_cast<GLsizei>(std::size(both)), both);
    check();
  }
  glBindFramebuffer(GL_FRAMEBUFFER, _sumsBuffer);
  glViewport(0, 0, _size.width(), _size.height());
}

}  // namespace Ivra::HelixPlugin3D
