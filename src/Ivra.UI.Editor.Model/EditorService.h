#pragma once
#include "Ivra.Framework/Core/ObservableObject.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"
#include "Ivra.UI.Editor.Model/DesignerSize.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

/// The way into the universe editor. One universe is edited at a time.
class IEditorService : public Framework::ObservableObject {
 public:
  /// Null while none is edited. It tells when that changes.
  virtual std::shared_ptr<UniverseEditor> CurrentUniverse() const = 0;
  virtual bool IsValidUniverseName(const QString& name) const = 0;

  /// Remembered for the next start.
  virtual const DesignerSize& CurrentDesignerSize() const = 0;
  virtual void SetCurrentDesignerSize(const DesignerSize& size) = 0;
  virtual const std::vector<DesignerSize>& DesignerSizes() const = 0;

  /// Ends when the universe's folder is tidy: all deletions are final then.
  virtual Task<> CloseUniverseAsync() = 0;
  /// Closes the one that is edited. Fails for a universe that lies on no disk.
  virtual void EditUniverse(std::shared_ptr<IUniverseInfo> universe) = 0;
  virtual Task<> EditNewUniverseAsync(std::shared_ptr<IUniverseSource> source, QString name) = 0;
};

class EditorService final : public IEditorService {
 public:
  EditorService();

  std::shared_ptr<UniverseEditor> CurrentUniverse() const override { return _current; }
  bool IsValidUniverseName(const QString& name) const override;

  const DesignerSize& CurrentDesignerSize() const override { return *_designerSize; }
  void SetCurrentDesignerSize(const DesignerSize& size) override;
  const std::vector<DesignerSize>& DesignerSizes() const override;

  Task<> CloseUniverseAsync() override;
  void EditUniverse(std::shared_ptr<IUniverseInfo> universe) override;
  Task<> EditNewUniverseAsync(std::shared_ptr<IUniverseSource> source, QString name) override;

 private:
  const DesignerSize& sizeOf(int id) const;

  std::shared_ptr<UniverseEditor> _current;
  const DesignerSize* _designerSize;
};

}  // namespace Ivra::UI::Editor

namespace Ivra {
using UI::Editor::IEditorService;
}
