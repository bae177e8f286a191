#include "Ivra.Framework/UI/ViewModels/SettingViewModel.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Framework::UI {

QString SettingViewModel::textOf(const char* suffix) const { return Res::Get(_resNamespace + suffix, {}); }

void SettingViewModel::StartWrite(std::function<Task<>()> write) {
  const auto self = SharedFrom(this);
  Safe::Check([self, write] { return self->ModelOperationAsync(write); }, "setValueAsync")
      .Finally([self] {
        self->RaisePropertiesChanged(&SettingViewModel::valueChanged, &SettingViewModel::valueAsStringChanged);
      })
      .RunAndForget();
}

}  // namespace Ivra::Framework::UI
