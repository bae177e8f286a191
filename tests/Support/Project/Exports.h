#pragma once
#include "Support/Project/FakeExport.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {

/// Makes a test's exports. Those left open end with it: their pages would wait for their user for good.
class Exports {
 public:
  Exports() = default;
  ~Exports() {
    for (const auto& each : _made) each->UserCancel();
    Settle();
  }
  Q_DISABLE_COPY(Exports)

  std::shared_ptr<FakeExport> Make(ExportArgs args, std::shared_ptr<Sdk::IProject> project) {
    return _made.emplace_back(std::make_shared<FakeExport>(std::move(args), std::move(project)));
  }

 private:
  std::vector<std::shared_ptr<FakeExport>> _made;
};

}  // namespace Ivra::Testing
