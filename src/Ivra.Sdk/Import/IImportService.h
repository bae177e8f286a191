#pragma once
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Sdk/Plugins/IIOTargetInfo.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Sdk {

class ISessionService;

class IImportSourceInfo : public IIOTargetInfo {
 public:
  virtual bool IsAvailable() const { return true; }
};

/// One way to bring content into the open project.
class IImportSource : public IImportSourceInfo {
 public:
  virtual QString ItemTypeName() const { return TargetId(); }
  virtual Task<> ImportAsync(std::shared_ptr<ISessionService> session) = 0;
};

/// Sources that come and go, such as cameras.
class IImportSourceCollection : public IImportSourceInfo {
 public:
  virtual const ObservableCollection<std::shared_ptr<IImportSource>>& Sources() = 0;
};

/// Marks a plug-in's collection whose sources are listed under "capture": each takes a picture or a film.
class IImportCaptureSourceCollection {
 public:
  virtual ~IImportCaptureSourceCollection() = default;
};

/// Marks a plug-in's collection whose sources are listed under "streams": each is shown live.
class IImportStreamableSourceCollection {
 public:
  virtual ~IImportStreamableSourceCollection() = default;
};

class IImportSourcePlugin : public IImportSourceCollection {
 public:
  using Info = PluginInfoOf<IImportSourcePlugin>;

  virtual void Initialize(Info&) {}
};

class IImportService {
 public:
  virtual ~IImportService() = default;
  virtual void AddImportSourceCollection(std::shared_ptr<IImportSourceCollection> collection) = 0;

  // What the side bars' import menu lists, in this order.
  virtual std::vector<std::shared_ptr<IImportSource>> GetImportSources() = 0;
  virtual std::shared_ptr<IImportSourceCollection> GetCaptureCollection() = 0;
  virtual std::shared_ptr<IImportSourceCollection> GetStreamableSourceCollection() = 0;
};

}  // namespace Ivra::Sdk
