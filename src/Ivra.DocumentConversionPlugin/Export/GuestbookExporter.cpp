#include "Ivra.DocumentConversionPlugin/Export/GuestbookExporter.h"

#include <QThread>
#include <deque>

#include "Ivra.DocumentConversionPlugin/Export/AddEach.h"
#include "Ivra.DocumentConversionPlugin/Export/PdfComposition.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

/// What the pictures that are drawn at the same time may take.
constexpr qsizetype mostBytesAtOnce = 96 << 20;

struct Spread {
  PackedPicture Picture;
  bool IsDamaged = false;
};

/// Draws the spreads ahead of whoever adds them in their order.
class SpreadQueue {
 public:
  SpreadQueue(QStringList pages, QImage background, IGuestbookExporter::Compose compose)
      : _pages(std::move(pages)), _background(std::move(background)), _compose(std::move(compose)) {
    const auto room = mostBytesAtOnce / std::max<qsizetype>(1, 2 * _background.sizeInBytes());
    _mostAtOnce = std::clamp<qsizetype>(room, 1, QThread::idealThreadCount());
  }

  int Count() const { return static_cast<int>((_pages.size() + 1) / 2); }

  Task<Spread> Next() {
    while (_started < Count() && std::ssize(_drawing) < _mostAtOnce) {
      const QString left = _pages[2 * _started], right = _pages.value(2 * _started + 1);
      _drawing.push_back(RunInBackground([background = _background, compose = _compose, left, right] {
        const GuestbookSpread spread = compose(background, left, right);
        return Spread{Pack(spread.Picture), spread.IsDamaged};
      }));
      ++_started;
    }
    Task<Spread> next = std::move(_drawing.front());
    _drawing.pop_front();
    return next;
  }

 private:
  QStringList _pages;
  QImage _background;
  IGuestbookExporter::Compose _compose;
  std::deque<Task<Spread>> _drawing;
  qsizetype _mostAtOnce;
  int _started = 0;
};

Task<> addAsync(PdfComposition& pdf, Task<Spread> drawing, int index, ExportData data) {
  const Spread spread = co_await drawing;
  co_await pdf.AddPackedAsync(spread.Picture);
  if (spread.IsDamaged) data.Skip(Res::Format("Documents.Export.DamagedSpread", index + 1));
}

}  // namespace

Task<> GuestbookExporter::ExportGuestbookToPdfAsync(QStringList pages, std::shared_ptr<IIvraFile> background,
                                                    ExportData data, Compose compose) {
  QImage book = co_await DecodeImageAsync(background);
  book = co_await RunInBackground([book] { return OnGround(book); });  // A JPEG needs no copy of that.
  SpreadQueue spreads(std::move(pages), book, std::move(compose));
  PdfComposition pdf;
  co_await AddEachAsync(spreads.Count(), data, [&](int index) {
    return OrSkipAsync(addAsync(pdf, spreads.Next(), index, data), data,
                       Res::Format("Documents.Export.Spread", index + 1),
                       QString("Failed to add image to pdf page %1").arg(2 * index));
  });
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

}  // namespace Ivra::DocumentConversionPlugin
