#pragma once
#include <QMargins>
#include <QTransform>

#include "Ivra.Sdk/Export/IExportHelper.h"
#include "Ivra.Sdk/Services/IRenderService.h"

// Where a page and what is attached to it lie in a picture, by what the project has stored. Sizes are in pixels.
namespace Ivra::UI::Render {

struct TransformedInstancePage {
  InstancePage Page;
  QSize Size;
  /// From its own picture into that of the page at the bottom, without margins.
  QTransform Transform;
};

struct PageLayout {
  QSize Size;
  std::vector<TransformedInstancePage> Entries;
  /// What the entries need around the page.
  QMargins Margins;
};

ItemInstances AttachedTo(const InstancePage& page);

/// Width over height, as it lies on the board.
double AspectRatioOf(const InstancePage& page);
/// By how many degrees the board turns the view, and the ink with it.
int ContentTurnOf(const IItemInstance& instance);
/// The size that it had on the board, or would get there.
QSizeF NaturalSizeOf(const InstancePage& page);
QSizeF SquareFit(double ratio, double side);

/// The lowest first, each followed by what is attached to it. Those without a place are left out.
std::vector<TransformedInstancePage> GetAllAttachedInstances(const ItemInstances& attached, QSize host, bool forExport,
                                                             const QTransform& hostTransform = {});

/// The page's longer side is `length`, or less where page and margins together would exceed `limit`.
PageLayout LayOut(double ratio, const ItemInstances& attached, int length, int limit, Sdk::PageRendering how);

}  // namespace Ivra::UI::Render
