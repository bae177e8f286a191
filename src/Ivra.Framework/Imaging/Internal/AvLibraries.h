#pragma once
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/display.h>
#include <libswscale/swscale.h>
}

// clang-format off
#define IVRA_AV_FUNCTIONS(X) \
  X(av_display_rotation_get) X(av_find_best_stream) X(av_frame_alloc) X(av_frame_free) \
  X(av_frame_move_ref) X(av_frame_unref) X(av_freep) \
  X(av_guess_sample_aspect_ratio) X(av_log_set_level) X(av_malloc) X(av_packet_alloc) X(av_packet_free) \
  X(av_packet_unref) X(av_read_frame) X(av_seek_frame) X(av_strdup) X(av_stream_get_side_data) \
  X(avcodec_alloc_context3) X(avcodec_find_decoder) X(avcodec_free_context) X(avcodec_open2) \
  X(avcodec_parameters_to_context) X(avcodec_receive_frame) X(avcodec_send_packet) X(avformat_alloc_context) \
  X(avformat_close_input) X(avformat_find_stream_info) X(avformat_open_input) X(avio_alloc_context) \
  X(avio_context_free) X(sws_freeContext) X(sws_getCoefficients) X(sws_getContext) X(sws_scale) \
  X(sws_setColorspaceDetails)
// clang-format on

namespace Ivra::Framework {

/// The functions that we use of libavformat and its sisters. With all that those bring they would slow every start.
struct AvLibraries {
  /// Loads them once. Null where they are not installed.
  static const AvLibraries* Get();

  // FFmpeg 5, on Debian 12, has nothing newer than av_stream_get_side_data.
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wdeprecated-declarations"
#define IVRA_AV_MEMBER(name) decltype(&::name) name = nullptr;
  IVRA_AV_FUNCTIONS(IVRA_AV_MEMBER)
#undef IVRA_AV_MEMBER
#pragma clang diagnostic pop
};

}  // namespace Ivra::Framework
