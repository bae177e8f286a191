#include "Ivra.UI/Items/PlaceholderViewModel.h"

#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::UI {
namespace {

constexpr auto view = "qrc:/Ivra/UI/Items/PlaceholderView.qml";

}  // namespace

Framework::UI::HostedView PlaceholderViewModel::Preparing(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  return {view, MakeShared<PlaceholderViewModel>(*instance, false)};
}

Framework::UI::HostedView PlaceholderViewModel::Error(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  return {view, MakeShared<PlaceholderViewModel>(*instance, true)};
}

// Copies the texts once, as the properties are constant for QML. An error that comes later needs a
// new placeholder.
PlaceholderViewModel::PlaceholderViewModel(const IWorkspaceItemInstance& instance, bool hasFailed)
    : _name(instance.Instance()->Name()), _hasFailed(hasFailed), _errorDescription(instance.ErrorDescription()) {}

}  // namespace Ivra::UI
