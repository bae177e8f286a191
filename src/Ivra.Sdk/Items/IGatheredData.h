#pragma once

namespace Ivra::Sdk {

/// For the view-model behind a kind's view that gathers quick changes, such as a crowd's votes, and writes them into
/// its instance's data only now and then.
class IGatheredData {
 public:
  virtual ~IGatheredData() = default;

  /// Writes what is still missing. Called before the instance's data is saved, backed up, exported or copied.
  virtual void StoreGatheredData() = 0;
};

}  // namespace Ivra::Sdk
