#pragma once
#include <QImage>
#include <QOpenGLContext>
#include <atomic>
#include <functional>
#include <optional>

#include "Ivra.Media/Playback/Internal/MpvLibrary.h"
#include "Ivra.Platform/OpenGLTurn.h"

namespace Ivra::Media {

/// Has mpv draw a film's frames off the screen, with an OpenGL context that belongs to the calling thread, and reads
/// them back. So a film never holds up the window, whatever that is drawn with, and plays whether a view shows it or
/// not.
class MpvFrames {
 public:
  /// `wake` is called from any thread when there may be a new frame. Fails without OpenGL.
  MpvFrames(mpv_handle& player, QSurface& surface, std::function<void()> wake);
  ~MpvFrames();

  /// The film's frame, stretched to that size. Null if neither the frame nor the size is new. `isAtFrame` says that the
  /// film has come to a frame since its file was opened.
  QImage DrawIfChanged(QSize size, bool isAtFrame);

 private:
  void resize(QSize size);

  const MpvLibrary& _mpv = MpvLibrary::Get();
  std::function<void()> _wake;
  std::optional<Platform::OpenGLTurn> _lastTurn;  // In which the context ends, too.
  QOpenGLContext _context;                        // Takes the texture and the frame buffer with it.
  mpv_render_context* _renderer = nullptr;
  GLuint _texture = 0;
  GLuint _frameBuffer = 0;
  std::atomic_bool _isDue = false;  // mpv has asked to be drawn.
  QSize _size;                      // Invalid before the first frame.
};

}  // namespace Ivra::Media
