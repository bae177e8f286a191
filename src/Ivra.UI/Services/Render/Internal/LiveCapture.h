#pragma once
#include "Ivra.Sdk/Export/IExportHelper.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

class QQuickItem;

namespace Ivra::UI {
class Board;
}

// Pictures of what the window shows, without buttons. Each is null where the window does not draw that now.
// Captures must not overlap.
namespace Ivra::UI::Render {

/// Up to this, what is drawn for the screen may be enlarged as it is.
constexpr double SharpEnlargement = 1.2;

/// While these last, what it keeps out of pictures isn't drawn. That keeps its room, as ink and notes lie beside it.
void HideControls(const IWorkspaceItemInstance& instance, Subscriptions& hidden);

/// Null where none is open.
Board* FindBoard();
QSize PixelsOf(const QQuickItem& item, QSizeF size);

/// The pixels of its longer side; nothing unless the window draws that page now.
std::optional<int> LengthOnBoard(const InstancePage& page);

/// With its ink, but without what is attached to it, and without the board's round corners.
Task<QImage> CapturePageAsync(InstancePage page, QSize pixels, std::stop_token token);
/// With its background. It has at least that many pixels. `forExport` as in `PageRendering`.
Task<QImage> CaptureBoardAsync(QSize pixels, bool forExport, std::stop_token token);

}  // namespace Ivra::UI::Render
