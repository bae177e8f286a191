#pragma once

namespace Ivra::UI {

enum class RequestCloseResult { Canceled, Saved, SaveFailed, ExitWithoutSaving };

constexpr bool HasClosed(RequestCloseResult result) {
  return result == RequestCloseResult::Saved || result == RequestCloseResult::ExitWithoutSaving;
}

}  // namespace Ivra::UI
