// Pictures and films from anywhere: their sizes, their pixels, and a film's first frame.
#include <QBuffer>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/MediaProbe.h"
#include "Support.h"

using namespace Ivra;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  QByteArray bytes = Fuzz::BytesOf(data, size);
  QBuffer file(&bytes);
  file.open(QBuffer::ReadOnly);
  // Each reader leaves the position somewhere else, so all of them get the buffer through this and
  // start at its first byte.
  const auto rewound = [&]() -> QIODevice& {
    file.seek(0);
    return file;
  };
  Fuzz::TryTo([&] { Framework::ReadImageSize(rewound()); });
  Fuzz::TryTo([&] { Framework::SampleImage(rewound(), 8); });
  Fuzz::TryTo([&] {
    // Failing with an Exception is fine, but a picture that is returned must not be null, nor
    // longer than 16 on either side.
    const QImage picture = DecodeImage(rewound(), 16, 90);
    if (picture.isNull() || std::max(picture.width(), picture.height()) > 16) qFatal("The picture does not fit.");
  });
  Framework::ReadMediaFacts(rewound());
  Framework::ReadMediaStill(rewound(), 16, std::chrono::milliseconds(100));
  return 0;
}
