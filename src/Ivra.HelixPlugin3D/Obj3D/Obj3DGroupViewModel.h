#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.HelixPlugin3D/Obj3D/Obj3DModel.h"

namespace Ivra::HelixPlugin3D {

class Obj3DViewModel;

/// The item metadata "obj3D.renderingMode": how all of a model is drawn.
enum class RenderingMode { Normal, Transparent, Wireframe };
constexpr auto NamesOf(RenderingMode) {
  using enum RenderingMode;
  return EnumNames<RenderingMode>({{Normal, "Normal"}, {Transparent, "Transparent"}, {Wireframe, "Wireframe"}});
}

/// One file of a model, which can be looked at alone, or hidden.
class Obj3DGroupViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  Q_PROPERTY(QString name READ Name CONSTANT)
  /// The others are hardly there meanwhile.
  IVRA_READONLY_PROPERTY(bool, HasFocus, hasFocus, false)
  IVRA_READONLY_PROPERTY(bool, IsVisible, isVisible, true)
  IVRA_COMMAND(FocusObjectCommand, focusObjectCommand)
  IVRA_COMMAND(HideObjectCommand, hideObjectCommand)

 public:
  /// As a project stores it.
  struct State {
    bool Focus = false;
    bool Visible = false;
    QString Name;  // Of the group. Older projects lack it.

    static void Fields(auto& field, auto& self) {
      field("Focus", self.Focus);
      field("Visible", self.Visible);
      field("Name", self.Name);
    }
  };

  /// `parent` outlives it. `index` is that of its group in the parent's model.
  Obj3DGroupViewModel(Obj3DViewModel& parent, QString name, size_t index)
      : _parent(parent), _name(std::move(name)), _index(index) {}

  const QString& Name() const { return _name; }
  size_t Index() const { return _index; }

  State ToState() const { return {HasFocus(), IsVisible(), _name}; }
  void Show(State state);

 private:
  Obj3DViewModel& _parent;
  const QString _name;
  const size_t _index;
};

}  // namespace Ivra::HelixPlugin3D
