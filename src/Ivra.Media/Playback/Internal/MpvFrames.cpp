#include "Ivra.Media/Playback/Internal/MpvFrames.h"

#include <QSurface>

#include "Ivra.Framework/Core/Exceptions.h"

// OpenGL is called directly, not by `QOpenGLFunctions`: Qt lists their users without a lock, and two films that end at
// the same moment would damage that list.
extern "C" void glGenFramebuffers(GLsizei count, GLuint* buffers);
extern "C" void glBindFramebuffer(GLenum target, GLuint buffer);
extern "C" void glFramebufferTexture2D(GLenum target, GLenum attachment, GLenum kind, GLuint texture, GLint level);

namespace Ivra::Media {

MpvFrames::MpvFrames(mpv_handle& player, QSurface& surface, std::function<void()> wake) : _wake(std::move(wake)) {
  const Platform::OpenGLTurn turn;
  _context.setFormat(surface.format());
  if (!_context.create() || !_context.makeCurrent(&surface)) throw NotSupportedException("There is no OpenGL.");

  const auto findFunction = [](void* context, const char* name) {
    return reinterpret_cast<void*>(static_cast<QOpenGLContext*>(context)->getProcAddress(name));
  };
  mpv_opengl_init_params openGl{findFunction, &_context};
  char api[] = MPV_RENDER_API_TYPE_OPENGL;  // The software one aborts on a film with a rotation tag.
  mpv_render_param parameters[] = {
      {MPV_RENDER_PARAM_API_TYPE, api}, {MPV_RENDER_PARAM_OPENGL_INIT_PARAMS, &openGl}, {}};
  if (const int error = _mpv.mpv_render_context_create(&_renderer, &player, parameters); error < 0)
    throw NotSupportedException(_mpv.mpv_error_string(error));
  _mpv.mpv_render_context_set_update_callback(
      _renderer,
      [](void* self) {
        static_cast<MpvFrames*>(self)->_isDue = true;
        static_cast<MpvFrames*>(self)->_wake();
      },
      this);

  glGenTextures(1, &_texture);
  glGenFramebuffers(1, &_frameBuffer);
}

MpvFrames::~MpvFrames() {
  _mpv.mpv_render_context_free(_renderer);  // Draws nothing, and waits for a sound server that has fallen silent.
  _lastTurn.emplace();
}

QImage MpvFrames::DrawIfChanged(QSize size, bool isAtFrame) {
  // A frame that has waited for 0.2 s no longer counts as new. Where the film stands, no other would come.
  const bool isLate = isAtFrame && _isDue;
  const bool isNew = _mpv.mpv_render_context_update(_renderer) & MPV_RENDER_UPDATE_FRAME;
  if (!isNew && !isLate && (size == _size || !_size.isValid())) return {};
  _isDue = false;
  Platform::OpenGLTurn turn;
  if (size != _size) resize(size);

  mpv_opengl_fbo target{static_cast<int>(_frameBuffer), size.width(), size.height(), 0};
  int waitsForItsTime = 0;
  mpv_render_param parameters[] = {
      {MPV_RENDER_PARAM_OPENGL_FBO, &target}, {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &waitsForItsTime}, {}};
  _mpv.mpv_render_context_render(_renderer, parameters);
  turn.AwaitDrawing();

  QImage frame(size, QImage::Format_RGBX8888);
  if (frame.isNull()) return {};
  glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
  glReadPixels(0, 0, size.width(), size.height(), GL_RGBA, GL_UNSIGNED_BYTE, frame.bits());
  glBindFramebuffer(GL_FRAMEBUFFER, 0);  // mpv expects the state that it left.
  return frame;
}

void MpvFrames::resize(QSize size) {
  _size = size;
  glBindTexture(GL_TEXTURE_2D, _texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, size.width(), size.height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glBindTexture(GL_TEXTURE_2D, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

}  // namespace Ivra::Media
