#pragma once
#include "Ivra.Framework/Core/Colors/Theme.h"

namespace Ivra::Sdk {

/// Somebody in the audience. Their names are whatever they typed, of any length.
class IUser {
 public:
  virtual ~IUser() = default;

  virtual const QString& Id() const = 0;
  virtual const QString& Name() const = 0;
  /// Their initials: one or two characters, or none.
  virtual QString ShortName() const = 0;
  /// Of their device. Empty while they are known only from stored data.
  virtual const QString& ConnectionId() const = 0;
  virtual const Framework::Theme& Theme() const = 0;
};

}  // namespace Ivra::Sdk
