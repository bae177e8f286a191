#include "Ivra.Framework/Imaging/Engines/InksEngine.h"

#include <lcms2.h>
#include <QFile>
#include <QStandardPaths>
#include <csetjmp>
#include <cstdio>  // Before jpeglib.h, which needs it.
#include <cstdlib>
#include <memory>
#include <vector>

#include <jpeglib.h>

namespace Ivra::Framework {
namespace {

using Profile = std::unique_ptr<void, decltype(&cmsCloseProfile)>;
using Transform = std::unique_ptr<void, decltype(&cmsDeleteTransform)>;

Profile usualInks() {
  const QString file =
      QStandardPaths::locate(QStandardPaths::GenericDataLocation, "color/icc/ghostscript/default_cmyk.icc");
  return {cmsOpenProfileFromFile(QFile::encodeName(file).constData(), "r"), cmsCloseProfile};
}

Profile inksOf(jpeg_decompress_struct& jpeg) {
  JOCTET* bytes = nullptr;
  unsigned length = 0;
  if (!jpeg_read_icc_profile(&jpeg, &bytes, &length)) return usualInks();
  Profile own(cmsOpenProfileFromMem(bytes, length), cmsCloseProfile);
  std::free(bytes);
  return own && cmsGetColorSpace(own.get()) == cmsSigCmykData ? std::move(own) : usualInks();
}

Transform toScreen(jpeg_decompress_struct& jpeg) {
  const Profile inks = inksOf(jpeg), screen(cmsCreate_sRGBProfile(), cmsCloseProfile);
  if (!inks) return {nullptr, cmsDeleteTransform};
  const cmsUInt32Number order = jpeg.saw_Adobe_marker ? TYPE_CMYK_8_REV : TYPE_CMYK_8;  // Adobe's 0 is all ink.
  return {cmsCreateTransform(inks.get(), order, screen.get(), TYPE_BGRA_8, INTENT_RELATIVE_COLORIMETRIC,
                             cmsFLAGS_BLACKPOINTCOMPENSATION),
          cmsDeleteTransform};
}

class Reading {
 public:
  Reading() {
    _jpeg.err = jpeg_std_error(&_errors);
    _errors.error_exit = [](j_common_ptr jpeg) { std::longjmp(static_cast<Errors*>(jpeg->err)->Exit, 1); };
    _errors.output_message = [](j_common_ptr) {};
    jpeg_create_decompress(&_jpeg);
  }
  Reading(const Reading&) = delete;
  ~Reading() { jpeg_destroy_decompress(&_jpeg); }

  /// An error jumps back to its start: nothing that has a destructor may live in it.
  bool Run(const QByteArray& bytes, int shrinking) {
    if (setjmp(_errors.Exit) != 0) return false;
    jpeg_mem_src(&_jpeg, reinterpret_cast<const unsigned char*>(bytes.constData()), bytes.size());
    jpeg_save_markers(&_jpeg, JPEG_APP0 + 2, 0xFFFF);  // These hold the profile.
    jpeg_read_header(&_jpeg, TRUE);
    _jpeg.out_color_space = JCS_CMYK;
    _jpeg.scale_num = 1;
    _jpeg.scale_denom = shrinking;
    jpeg_start_decompress(&_jpeg);
    if (!prepare()) return false;
    while (_jpeg.output_scanline < _jpeg.output_height) {
      JSAMPROW row = _row.data();
      uchar* const pixels = Image.scanLine(static_cast<int>(_jpeg.output_scanline));
      jpeg_read_scanlines(&_jpeg, &row, 1);
      cmsDoTransform(_toScreen.get(), row, pixels, _jpeg.output_width);
    }
    return true;
  }

  QImage Image;

 private:
  struct Errors : jpeg_error_mgr {
    std::jmp_buf Exit;
  };

  bool prepare() {
    _toScreen = toScreen(_jpeg);
    _row.resize(size_t(4) * _jpeg.output_width);
    Image = QImage(static_cast<int>(_jpeg.output_width), static_cast<int>(_jpeg.output_height), QImage::Format_RGB32);
    Image.fill(Qt::white);  // The transform leaves the fourth byte as it is.
    return _toScreen && !Image.isNull();
  }

  jpeg_decompress_struct _jpeg{};
  Errors _errors{};
  Transform _toScreen{nullptr, cmsDeleteTransform};
  std::vector<JSAMPLE> _row;
};

class InksEngine final : public IInksEngine {
 public:
  QImage ReadJpeg(const QByteArray& jpeg, int shrinking) const override {
    Reading reading;
    return reading.Run(jpeg, shrinking) ? reading.Image : QImage();
  }
};

const InksEngine engine;

}  // namespace

extern "C" const IInksEngine* const IvraEngine = &engine;

}  // namespace Ivra::Framework
