#pragma once
#include <QSize>

class QQuickItem;

namespace Ivra::Media {

/// With how many pixels a film of that size is to be drawn for `screen`, as large as that is on the display now. An
/// empty size stands for a film that does not tell its own. Nothing while the screen is in no window.
QSize FrameSizeFor(const QQuickItem* screen, QSize filmSize);

/// The size of a film that would fill the screen, and be as sharp as any.
QSize ShapeOf(const QQuickItem* screen);

}  // namespace Ivra::Media
