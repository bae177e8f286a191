#include "Ivra.Platform/OpenGLTurn.h"

#include <malloc.h>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <thread>

extern "C" void glRectf(GLfloat left, GLfloat bottom, GLfloat right, GLfloat top);

namespace Ivra::Platform {
namespace {

/// Small pictures, each of which is painted with another, changed and dropped, again and again.
void drawFor(QSurface& surface, std::chrono::seconds time) {
  QOpenGLContext context;
  ASSERT_TRUE(context.create() && context.makeCurrent(&surface));
  QOpenGLFunctions& gl = *context.functions();
  const std::vector<char> pixels(64 * 64 * 4);
  for (const auto end = std::chrono::steady_clock::now() + time; std::chrono::steady_clock::now() < end;) {
    const OpenGLTurn turn;
    std::array<GLuint, 3> pictures{}, targets{};
    gl.glGenTextures(pictures.size(), pictures.data());
    gl.glGenFramebuffers(targets.size(), targets.data());
    gl.glEnable(GL_TEXTURE_2D);
    for (size_t i = 0; i < pictures.size(); ++i) {
      gl.glBindTexture(GL_TEXTURE_2D, pictures[i]);
      gl.glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
      gl.glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 64, 64, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
      gl.glBindFramebuffer(GL_FRAMEBUFFER, targets[i]);
      gl.glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, pictures[i], 0);
    }
    for (size_t i = 0; i < 30; ++i) {
      gl.glBindFramebuffer(GL_FRAMEBUFFER, targets[i % 3]);
      gl.glBindTexture(GL_TEXTURE_2D, pictures[(i + 1) % 3]);
      gl.glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 32, 32, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
      if (i % 2) gl.glClear(GL_COLOR_BUFFER_BIT);
      glRectf(-1, -1, 1, 1);
      gl.glFlush();
    }
    gl.glDeleteFramebuffers(targets.size(), targets.data());
    gl.glDeleteTextures(pictures.size(), pictures.data());
  }
}

TEST(OpenGLTurnTest, KeepsTheSoftwareDriverFromCrashing) {
  QOffscreenSurface surfaces[16];
  for (QOffscreenSurface& surface : surfaces) surface.create();
  {
    QOpenGLContext context;
    ASSERT_TRUE(context.create() && context.makeCurrent(&surfaces[0]));
    OpenGLTurn::LookAtDriver();
  }
  mallopt(M_PERTURB, 165);  // Whoever reads what is freed finds rubbish.
  {
    std::vector<std::jthread> threads;
    for (QOffscreenSurface& surface : surfaces)
      threads.emplace_back([&] { drawFor(surface, std::chrono::seconds(3)); });
  }
  mallopt(M_PERTURB, 0);
}

}  // namespace
}  // namespace Ivra::Platform
