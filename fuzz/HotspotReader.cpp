// The hotspots and text boxes that "_pois.json" puts on the pictures of a folder.
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Slides/Model/Slide.h"
#include "Support.h"

using namespace Ivra;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Fuzz::TryTo([&] {
    const auto picture = std::make_shared<Slides::SlideImage>(0, nullptr);
    const auto show = FromJson<SlideshowData>(Framework::ParseJsonObject(Fuzz::BytesOf(data, size)));
    for (const Sdk::SlideshowSlideData& record : show.Slides) {
      const Slides::Slide slide = Shifted(ToModel(record, picture), 1000);
      if (slide.Size().isEmpty() || !(slide.GetAspectRatio() > 0)) qFatal("A slide has no size.");
    }
  });
  return 0;
}
