#include "Ivra.UI/Pages/Project/SideBar/Palette/InkPalette.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Analytics/UIAction.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {
namespace {

using Ink::InkInput, Ink::Pen;
using enum Ink::InkColor;

constexpr Logger logger{"PalettePanelViewModel"};

struct Swatch {
  Ink::InkColor Color;
  const char* Name;
};
constexpr std::array<Swatch, 9> Swatches{{{Yellow, "Yellow"},
                                          {White, "White"},
                                          {Turquoise, "Turquoise"},
                                          {Orange, "Orange"},
                                          {Black, "Black"},
                                          {Blue, "Blue"},
                                          {Red, "Red"},
                                          {Pink, "Pink"},
                                          {Green, "Green"}}};

QList<Pen> pens() { return {Pen::Fine(), Pen::Thick(), Pen::Marker()}; }

void logChoice(const QString& action, const QString& key, const QString& value) {
  logger.UIAction(action, {.Properties = {{key, value}}});
}

}  // namespace

QVariantList InkPalette::Colors() {
  QVariantList colors;
  for (const auto& [color, name] : Swatches)
    colors << QVariantMap{{"name", Res::Get(QString("Palette.Color.") + name)},
                          {"color", Ink::Ink::GetColor(color, false)}};
  return colors;
}

QVariantList InkPalette::Sizes() {
  QVariantList sizes;
  for (const Pen& pen : pens())
    sizes << QVariantMap{{"name", Res::Get("Ink.Pen." + pen.Name)}, {"diameter", pen.Thickness * 1.5}};
  return sizes;
}

void InkPalette::ChangeColor(int index) {
  logChoice("Palette.ChangeColor", "color", Swatches.at(index).Name);
  update([&](Ink::Ink& ink) { ink.InkColor = Swatches.at(index).Color; });
}

void InkPalette::ChangeSize(int index) {
  logChoice("Palette.ChangeSize", "size", pens().at(index).Name);
  update([&](Ink::Ink& ink) { ink.Pen = pens().at(index); });
}

void InkPalette::ChangeTool(bool isPen) {
  const Pen pen = isPen ? pens().at(SelectedSize()) : Pen::Eraser();
  logChoice("Palette.ChangePen", "pen", pen.Name);
  update([&](Ink::Ink& ink) { ink.Pen = pen; });
}

void InkPalette::ChangeFingerInking(bool isOn) {
  logChoice("Palette.Fingerinking", "enabled", isOn ? "True" : "False");
  update([&](Ink::Ink& ink) { ink.Input = isOn ? InkInput::Touch : InkInput::Pen; });
}

Subscription InkPalette::Attend() {
  ++_attending;
  selectInk();
  return Subscription([self = SharedFrom(this)] {
    if (--self->_attending > 0) return;
    self->update([&](Ink::Ink& ink) {
      ink.Input = InkInput::Pen;
      if (!self->IsPen()) ink.Pen = pens().at(self->SelectedSize());
    });
  });
}

void InkPalette::selectInk() {
  const Ink::Ink ink = _project->DefaultInk();
  const auto swatch = std::ranges::find(Swatches, ink.InkColor, &Swatch::Color);
  SetSelectedColor(swatch == Swatches.end() ? -1 : static_cast<int>(swatch - Swatches.begin()));
  SetColor(Ink::Ink::GetColor(ink.InkColor, false));
  SetIsPen(ink.Pen != Pen::Eraser());
  if (const qsizetype size = pens().indexOf(ink.Pen); size >= 0) SetSelectedSize(static_cast<int>(size));
  SetIsFingerInking(ink.Input == InkInput::Touch);
}

void InkPalette::update(const std::function<void(Ink::Ink&)>& change) {
  Ink::Ink ink = _project->DefaultInk();
  change(ink);
  if (ink == _project->DefaultInk()) return;
  _project->SetDefaultInk(ink);
  selectInk();

  const auto settings = Resolve<ISettings>();
  const auto keep = [&](const auto& setting, const auto& value) {
    if (settings->Get(setting) != value) settings->Set(setting, value);  // Each `Set` waits for the disk.
  };
  keep(Settings::Workspace::Ink::Color, ink.InkColor);
  if (IsPen()) keep(Settings::Workspace::Ink::PenName, ink.Pen.Name);
}

}  // namespace Ivra::UI
