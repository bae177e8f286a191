#include "Ivra.HelixPlugin3D/Obj3D/Obj3DGroupViewModel.h"

#include "Ivra.HelixPlugin3D/Obj3D/Obj3DViewModel.h"

namespace Ivra::HelixPlugin3D {

void Obj3DGroupViewModel::Show(State state) {
  SetHasFocus(state.Focus);
  SetIsVisible(state.Visible);
}

RelayCommand* Obj3DGroupViewModel::FocusObjectCommand() {
  return GetCheckCommand("FocusObject", [this] { _parent.FocusGroup(*this); },
                         {.Details = [this] { return _parent.DetailsWith("HasFocus", !HasFocus()); }});
}

RelayCommand* Obj3DGroupViewModel::HideObjectCommand() {
  return GetCheckCommand("UpdateVisibility", [this] { _parent.HideGroup(*this, IsVisible()); },
                         {.Details = [this] { return _parent.DetailsWith("Visibility", !IsVisible()); }});
}

}  // namespace Ivra::HelixPlugin3D
