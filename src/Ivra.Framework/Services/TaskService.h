#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IDialogService.h"
#include "Ivra.Framework/Services/ITaskService.h"

namespace Ivra::Framework {

class TaskService final : public ITaskService {
 public:
  using Dependencies = Needs<IDialogService>;
  explicit TaskService(std::shared_ptr<IDialogService> dialogs) : _dialogs(std::move(dialogs)) {}

  Task<> OnExceptionAsync(std::exception_ptr failure, bool silent, QString context) override;

 private:
  Subscription showLoading(UIProgress progress, QString title, std::function<void()> onCancel) override;

  std::shared_ptr<IDialogService> _dialogs;
};

}  // namespace Ivra::Framework
