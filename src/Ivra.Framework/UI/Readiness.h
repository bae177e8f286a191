#pragma once
#include <QPointer>
#include <QQuickItem>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Framework::UI {

/// Ends when each `ItemView` in the view says that it is initialised, and no picture there is still loading; or when
/// the view is gone.
Task<> WaitUntilLoadedAsync(QPointer<QQuickItem> view, std::stop_token token);

/// Ends when all that is drawn for a size in it has as many pixels as its size in the scene asks for.
Task<> SharpenAsync(QQuickItem* view, std::stop_token token);

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::SharpenAsync, Framework::UI::WaitUntilLoadedAsync;
}
