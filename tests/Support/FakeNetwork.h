#pragma once
#include "Ivra.Platform/NetworkStatus.h"

namespace Ivra::Testing {

class FakeNetwork final : public Platform::INetworkStatus {
 public:
  bool IsInternet() const override { return _isOnline; }

  void SetOnline(bool isOnline) {
    _isOnline = isOnline;
    Q_EMIT NetworkStatusChanged();
  }

 private:
  bool _isOnline = true;
};

}  // namespace Ivra::Testing
