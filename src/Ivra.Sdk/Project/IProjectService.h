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

  /// It has left the board, maybe for the history.
  virtual void OnItemInstanceRemovedFromWorkspace(const QString& /*instanceId*/) {}
  /// It is gone for good. Told once for each instance, also for those that were attached to it.
  virtual void OnItemInstanceDestroyed(const QString& /*instanceId*/) {}
};

}  // namespace Ivra::Sdk
