#pragma once
#include <QString>
#include <memory>

namespace Ivra::Sdk {

class IProject;

/// What a plug-in runs for as long as a project is open. Each project gets one of its own.
class IProjectService {
 public:
  virtual ~IProjectService() = default;

  /// The workspace is prepared by now. The project owns the service, and outlives its `OnProjectExit`.
  virtual void OnProjectEntered(const std::shared_ptr<IProject>& project) = 0;
  virtual void OnProjectExit() {}

  /// Told when an instance has left the board, perhaps for the history.
  virtual void OnItemInstanceRemovedFromWorkspace(const QString& /*instanceId*/) {}
  /// Told when an instance is gone for good: once for it, and once for each that was attached to it.
  virtual void OnItemInstanceDestroyed(const QString& /*instanceId*/) {}
};

}  // namespace Ivra::Sdk
