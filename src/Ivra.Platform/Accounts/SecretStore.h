#pragma once
#include <QString>
#include <functional>

namespace Ivra::Platform {

/// Secrets that outlast the program, in no file of ours. Requests are carried out in their order.
class ISecretStore {
 public:
  virtual ~ISecretStore() = default;

  /// Answers with an empty text where there is none.
  virtual void Read(const QString& key, std::function<void(QString)> answer) = 0;
  virtual void Write(const QString& key, const QString& secret) = 0;
  virtual void Remove(const QString& key) = 0;
};

/// The desktop's keyring. Without one, nothing is kept, and a warning says so.
class KeyringSecretStore final : public ISecretStore {
 public:
  void Read(const QString& key, std::function<void(QString)> answer) override;
  void Write(const QString& key, const QString& secret) override;
  void Remove(const QString& key) override;
};

}  // namespace Ivra::Platform
