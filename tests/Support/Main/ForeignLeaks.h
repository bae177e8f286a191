#pragma once

// For one file of each test program: what other people's libraries never free.
#if __has_feature(address_sanitizer)
extern "C" int dlclose(void*) { return 0; }  // So that reports of leaks can name the library.
// The web engine frees some of its objects by the size of their base.
extern "C" const char* __asan_default_options() { return "new_delete_type_mismatch=0"; }
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libdbus-1\nleak:libfontconfig\nleak:libglib-2.0\nleak:libpulse\n"
         "leak:_dri.so\nleak:libGLX\nleak:libgallium\nleak:libLLVM\n"
         "leak:libQt6Pdf\nleak:libQt6WebEngine\nleak:QQmlData::signalEmitted\n"
         "leak:QOpenGLContextPrivate::setCurrentContext\nleak:QSGBatchRenderer::Renderer::nodeWasAdded\n"
         "leak:QQuickMultiPointTouchArea::addTouchPoint\n";
}
#endif
