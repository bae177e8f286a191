#pragma once
#include <mpv/client.h>
#include <mpv/render_gl.h>
#include <mpv/stream_cb.h>

// clang-format off
#define IVRA_MPV_FUNCTIONS(X) \
  X(mpv_command_async) X(mpv_create) X(mpv_error_string) X(mpv_get_property_async) X(mpv_initialize) \
  X(mpv_observe_property) X(mpv_render_context_create) X(mpv_render_context_free) X(mpv_render_context_render) \
  X(mpv_render_context_set_update_callback) X(mpv_render_context_update) X(mpv_set_option_string) \
  X(mpv_set_wakeup_callback) X(mpv_stream_cb_add_ro) X(mpv_terminate_destroy) X(mpv_wait_event)
// clang-format on

namespace Ivra::Media {

/// The functions that we use of libmpv. Linked in, it would add a tenth of a second to every start.
struct MpvLibrary {
  /// The first call loads the library. Fails where that is not installed.
  static const MpvLibrary& Get();

#define IVRA_MPV_MEMBER(name) decltype(&::name) name = nullptr;
  IVRA_MPV_FUNCTIONS(IVRA_MPV_MEMBER)
#undef IVRA_MPV_MEMBER
};

}  // namespace Ivra::Media
