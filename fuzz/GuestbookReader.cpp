// The pages of a guestbook, as a project stores them.
#include "Ivra.BasePlugin/Guestbook/GuestbookService.h"
#include "Support.h"

using namespace Ivra;
using namespace Ivra::BasePlugin;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const GuestbookPages pages(QString::fromUtf8(Fuzz::BytesOf(data, size)));
  for (int index = 0; index < pages.Count(); ++index) {
    const GuestbookPage page = GuestbookService::DeserializePage(pages[index]);
    const QString written = GuestbookService::SerializePage(page.Strokes);
    if (GuestbookService::DeserializePage(written).Strokes.size() != page.Strokes.size()) qFatal("A page has changed.");
    const QString rest = pages.Without(index);  // A single blank page is stored as none.
    if (!rest.isEmpty() && GuestbookPages(rest).Count() + 1 != pages.Count()) qFatal("A page is lost.");
  }
  if (GuestbookPages(pages.With("x")).Count() != pages.Count() + 1) qFatal("The new page is lost.");
  return 0;
}
