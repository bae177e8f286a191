#pragma once
#include <functional>
#include <stop_token>

#include "Ivra.Core.UI/Services/App/AppService.h"

namespace Ivra::UI {

/// Has `open` make a project current, and leaves for its board. That ends the visit to the start page, after which
/// this does nothing: of two people who tap two tiles, one is followed.
void EnterProject(const std::stop_token& visit, const std::function<void(AppService&)>& open);

}  // namespace Ivra::UI
