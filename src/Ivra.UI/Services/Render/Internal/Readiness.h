#pragma once
#include <QPointer>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/UI/Controls/Board/ItemView.h"

namespace Ivra::UI::Render {

/// Ends when the view says that it is initialised and none of its pictures is still loading; or when it is gone.
Task<> WaitUntilLoadedAsync(QPointer<ItemView> view, std::stop_token token);

/// Ends when all that is drawn for a size in it has as many pixels as its size in the scene asks for.
Task<> SharpenAsync(QQuickItem* view, std::stop_token token);

}  // namespace Ivra::UI::Render
