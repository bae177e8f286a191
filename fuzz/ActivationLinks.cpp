// The links by which any web page may open the program.
#include "Ivra.UI/Activation/Activations.h"
#include "Support.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const QString text = QString::fromUtf8(Ivra::Fuzz::BytesOf(data, size));
  if (!Ivra::UI::ActivationFromArgs({{"kova:" + text}, Ivra::FilePath("/")})) qFatal("A link without an answer.");
  return 0;
}
