#pragma once
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/Cloud/DriveProvider.h"
#include "Support/Cloud/GraphServer.h"
#include "Support/FakeDesktop.h"
#include "Support/FakeNetwork.h"

namespace Ivra::Testing {

/// Signs with the test cloud's token.
struct TestAuthentication final : SharePointAuthenticationBase {
  SharePointAuthenticationProtocol Protocol() const override { return SharePointAuthenticationProtocol::Custom; }
  void Invalidate() override {
    ++Invalidations;
    Token = "t";
  }

  QByteArray Token = "t";
  int Invalidations = 0;

 private:
  Task<Sdk::HttpHeaders> ApplyCoreAsync(QUrl, bool) override {
    return TaskFromResult(Sdk::HttpHeaders{{"Authorization", "Bearer " + Token}});
  }
};

/// The program's side of a drive.
struct DriveUser {
  explicit DriveUser(const QString& address) {
    Ioc::Instance().Register<Framework::HttpClientService>();
    Client = Connect(address);
    Restart();
  }

  DriveProvider::Client Connect(const QString& address) const {
    return std::make_shared<SharePointClientRestV2Base>(address, Signature, "Test drive", Logger("TestDrive"), Network);
  }

  /// Forgets all that is in memory, as a new start of the program does.
  void Restart() {
    Local = std::make_shared<CloudLocalStore>(Drives);
    Provider = std::make_shared<DriveProvider>(Local, Client);
  }

  std::shared_ptr<FakeNetwork> Network = std::make_shared<FakeNetwork>();
  std::shared_ptr<FakeDriveWatcher> Drives = std::make_shared<FakeDriveWatcher>();
  std::shared_ptr<TestAuthentication> Signature = std::make_shared<TestAuthentication>();
  DriveProvider::Client Client;
  std::shared_ptr<CloudLocalStore> Local;
  std::shared_ptr<DriveProvider> Provider;
};

struct ServedDrive {
  GraphServer Server;
};

/// Both sides.
struct TestDrive : ServedDrive, DriveUser {
  TestDrive() : DriveUser(Server.Address()) {}
};

}  // namespace Ivra::Testing
