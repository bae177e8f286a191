#pragma once
#include <QImage>
#include <QStringList>

#include "Ivra.Sdk/Export/IExportHelper.h"

namespace Ivra::Sdk {

/// Two facing pages of a guestbook, as one picture.
struct GuestbookSpread {
  QImage Picture;
  /// Some of the stored ink could not be read, and is missing.
  bool IsDamaged = false;
};

/// A plug-in registers it in `Ioc`. Calls may overlap.
class IGuestbookExporter {
 public:
  /// Draws the ink of a left and a right page on the book's background. Either text may be empty. Runs on the pool,
  /// several at a time.
  using Compose = std::function<GuestbookSpread(const QImage& background, const QString& left, const QString& right)>;

  virtual ~IGuestbookExporter() = default;

  /// Writes a PDF with a page for each two of these, which is as large as the background.
  virtual Task<> ExportGuestbookToPdfAsync(QStringList pages, std::shared_ptr<Framework::IIvraFile> background,
                                           ExportData data, Compose compose) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::GuestbookSpread, Sdk::IGuestbookExporter;
}
