#pragma once
#include <QColor>
#include <QDateTime>
#include <typeinfo>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Collections/ObservableCollection.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Ink/Ink.h"
#include "Ivra.Sdk/Project/IDataProvider.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core {
class Resource;
}

namespace Ivra::Sdk {

class IProjectFileInfo;
class IUniverseInfo;
class IWorkspaceItemInstance;
using WorkspaceItemInstances = std::vector<std::shared_ptr<IWorkspaceItemInstance>>;

/// The colours that a studio keys out.
struct ChromakeyTheme {
  QColor BaseColor;
  QColor ContrastColor;
};

/// The open project. As a data provider it knows "name", "universe", "source", "createdby" and "lastmodifiedby" as
/// texts, "created" and "lastmodified" as times, and "now" as either.
class IProject : public IDataProvider {
 public:
  using Items = std::vector<std::shared_ptr<Core::Item>>;

  // What it is.
  /// The project's name; empty until it is saved.
  virtual const QString& Name() const = 0;
  /// Never null.
  virtual const std::shared_ptr<IUniverseInfo>& UniverseInfo() const = 0;
  /// The package that it was opened from or last saved to, or null.
  virtual const std::shared_ptr<IProjectFileInfo>& LastSavedFileInfo() const = 0;
  /// Whether the project has never been saved. Then it has no package.
  virtual bool IsNew() const = 0;
  /// Whether the project was recovered after a crash, and not saved since.
  virtual bool IsCrashed() const = 0;
  virtual bool IsKioskDefault() const = 0;
  virtual bool IsDemo() const = 0;
  virtual const QDateTime& CreationTime() const = 0;
  virtual const QDateTime& EnterTime() const = 0;
  virtual const UserInfos& CreatedBy() const = 0;
  virtual const UserInfos& LastModifiedBy() const = 0;
  /// An encoded picture of the board, or empty.
  virtual const QByteArray& Thumbnail() const = 0;

  virtual bool ModifiedSinceLastSave() const = 0;
  /// Whether saving has to ask for a name or a place.
  virtual bool NeedSaveAs() const = 0;

  // What can be put on the board.
  /// The item of the universe's own folder, above all others. Null for a universe without content.
  virtual std::shared_ptr<Core::Item> UniverseRootItem() const = 0;
  virtual Items IntegratedToolboxItems() const = 0;
  virtual Items LocalToolboxItems() const = 0;
  virtual const ObservableCollection<std::shared_ptr<Core::Item>>& ImportedItems() const = 0;

  /// The item of the kind with that extension class, made with that metadata at the first request for its id.
  /// Without an id there is one item for the kind. Null where no plug-in has declared the kind.
  /// It inherits from the folder of `context` if that is a plug-in item too, else from the universe.
  template <class Extension>
  std::shared_ptr<Core::Item> GetOrCreatePluginItem(const QString& id = {},
                                                    const std::shared_ptr<Core::Item>& context = {},
                                                    const Core::MetadataContainer* metadata = {}) {
    return getOrCreatePluginItem(typeid(Extension), id, context, metadata);
  }

  // Its instances.
  /// The top-level instances on the board.
  virtual const ObservableCollection<std::shared_ptr<IWorkspaceItemInstance>>& Workspace() const = 0;
  /// All instances on the board: each top-level one is followed by all that is attached to it.
  virtual WorkspaceItemInstances AllWorkspaceInstances() const = 0;
  /// The instances that were closed, the latest first.
  virtual const ObservableCollection<std::shared_ptr<IItemInstance>>& History() const = 0;
  virtual const ObservableCollection<std::shared_ptr<IItemInstance>>& Favorites() const = 0;
  /// All instances of the project, on the board or not: first those that are attached to nothing, then what is attached
  /// to each.
  virtual ItemInstances AllInstances() const = 0;
  /// Makes a new instance of the item, without showing it yet. It is attached to `page`, or to nothing if that is null.
  virtual std::shared_ptr<IItemInstance> CreateItemInstance(const std::shared_ptr<Core::Item>& item,
                                                            const std::shared_ptr<IItemInstancePage>& page = {},
                                                            JsonObject data = {}) = 0;
  virtual WorkspaceItemInstances StandbyItemInstances() const = 0;

  // Its looks.
  virtual const Framework::Theme& Theme() const = 0;
  virtual const std::optional<ChromakeyTheme>& Chromakey() const = 0;
  /// The universe's background item, which never joins the board; or null.
  virtual std::shared_ptr<IWorkspaceItemInstance> BackgroundItemInstance() const = 0;
  /// The universe's background pictures: each may be for another shape of screen.
  virtual std::vector<std::shared_ptr<Core::Resource>> BackgroundResources() const = 0;
  /// The background picture of the place that the universe comes from, or null.
  virtual std::shared_ptr<Core::Resource> SourceBackground() const = 0;
  virtual const Ink::Ink& DefaultInk() const = 0;
  /// Chooses the ink for the whole board: every instance gives up its own for it.
  virtual void SetDefaultInk(const Ink::Ink& ink) = 0;

  // Its values.
  /// Values that all instances share, and that are saved with the project.
  virtual Core::MetadataContainer& Data() const = 0;
  /// The universe's own values. These and its metadata are empty for a universe without content.
  virtual const Core::MetadataContainer& UniverseData() const = 0;
  virtual const Core::MetadataContainer& UniverseMetadata() const = 0;

  /// The first of the alternatives in "customer.name?kova.account.name?project.name" that has a `T`.
  /// "kova.<provider>.", "project." and "universe." ask a data provider; any other key is looked for in the data of
  /// the project, of `context` and of the universe. Never fails.
  template <class T>
  std::optional<T> FindData(const QString& expression, const Core::Item* context = nullptr) const {
    std::optional<T> found;
    const auto ask = [&](const auto& place, const QString& key) {
      found = place.template TryGetValue<T>(key);
      return found.has_value();
    };
    visitData(expression, context, {ask, ask});
    return found;
  }

  /// Whom `FindData` asks in turn, until one of these functions gives true for having found the value.
  struct DataVisitor {
    std::function<bool(const IDataProvider&, const QString& name)> Provider;
    std::function<bool(const Core::MetadataContainer&, const QString& key)> Container;
  };

 private:
  virtual void visitData(const QString& expression, const Core::Item* context, const DataVisitor& visitor) const = 0;
  virtual std::shared_ptr<Core::Item> getOrCreatePluginItem(const std::type_info& extension, const QString& id,
                                                            const std::shared_ptr<Core::Item>& context,
                                                            const Core::MetadataContainer* metadata) = 0;
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IProject, Sdk::WorkspaceItemInstances;
}
