#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI/Pages/Project/SideBar/IPinSideBar.h"
#include "Ivra.UI/Pages/Project/SideBar/Palette/InkPalette.h"

namespace Ivra::UI {

/// The palette in one side bar, which it holds open while fingers draw or pens erase.
class PalettePanelViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A side bar makes it.")
  Q_PROPERTY(Ivra::UI::InkPalette* inkPalette READ Palette CONSTANT)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/SideBar/Palette/PalettePanel.qml";

  /// The bar lives for as long as it shows the panel.
  PalettePanelViewModel(std::shared_ptr<InkPalette> palette, IPinSideBar* bar)
      : _palette(std::move(palette)), _bar(*bar) {}

  InkPalette* Palette() const { return _palette.get(); }

  void OnNavigatedTo() override {
    _following += _bar.SideBarStateChanged.Subscribe([this](SideBarState, SideBarState) { update(); });
    for (const auto changed : {&InkPalette::isFingerInkingChanged, &InkPalette::isPenChanged})
      _following += _palette->RegisterPropertyChanged(changed, [this] { updatePinSideBar(); });
    update();
  }

  void OnNavigatedFrom() override {
    _following.Clear();
    _attending.Reset();
    _bar.ResetPin();
  }

 private:
  void update() {
    if (_bar.State() == SideBarState::Close)
      _attending.Reset();
    else if (!_attending)
      _attending = _palette->Attend();
    updatePinSideBar();
  }

  void updatePinSideBar() {
    _attending && (_palette->IsFingerInking() || !_palette->IsPen()) ? _bar.RequestPin() : _bar.ResetPin();
  }

  const std::shared_ptr<InkPalette> _palette;
  IPinSideBar& _bar;
  Subscription _attending;
  Subscriptions _following;
};

}  // namespace Ivra::UI
