#pragma once
#include <functional>
#include <stop_token>

#include "Ivra.Core.UI/Services/App/AppService.h"

namespace Ivra::UI {

/// Has `open` make a project current, and leaves for its board, onto which the files are put.
void EnterProject(const std::function<void(AppService&)>& open, std::vector<std::shared_ptr<IIvraFile>> files = {});

/// Enters a project from the start page. That ends the visit to the page, after which this does nothing: of two people
/// who tap two tiles, one is followed.
void EnterProject(const std::stop_token& visit, const std::function<void(AppService&)>& open);

}  // namespace Ivra::UI
