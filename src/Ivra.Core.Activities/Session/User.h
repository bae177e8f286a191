#pragma once
#include "Ivra.Sdk/Activities/IUser.h"

namespace Ivra::Core::Activities {

/// One person is one object, in the session and in every activity, also after they have left and come back.
class User final : public Sdk::IUser {
 public:
  /// The connection is empty for somebody who is known only from stored data.
  User(const QString& name, QString id, QString connectionId = {});

  const QString& Id() const override { return _id; }
  const QString& Name() const override { return _name; }
  QString ShortName() const override;
  const QString& ConnectionId() const override { return _connectionId; }
  const Framework::Theme& Theme() const override { return _theme; }

  /// Their device has come, and says what it calls them. A nameless one leaves them their name.
  void Connect(const QString& name, QString connectionId);

 private:
  QString _name;
  const QString _id;
  QString _connectionId;
  const Framework::Theme _theme;
};

}  // namespace Ivra::Core::Activities
