#include "Ivra.UI/Pages/Project/Internal/DefaultInk.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {
namespace {

/// Nobody begins with the eraser.
std::optional<Ink::Pen> penNamed(const QString& name) {
  for (const Ink::Pen& pen : {Ink::Pen::Fine(), Ink::Pen::Thick(), Ink::Pen::Marker()})
    if (name.compare(pen.Name, Qt::CaseInsensitive) == 0) return pen;
  return std::nullopt;
}

/// By its name, or its number.
std::optional<Ink::InkColor> colorOf(const Core::MetadataContainer& universe) {
  const QStringList names{"red", "orange", "yellow", "green", "turquoise", "blue", "pink", "violet", "black", "white"};
  const qsizetype named = names.indexOf(universe.GetValue<QString>("ink.color").trimmed().toLower());
  const qsizetype number = named >= 0 ? named : universe.GetValue("ink.color", -1);
  return number >= 0 && number < names.size() ? std::optional(static_cast<Ink::InkColor>(number)) : std::nullopt;
}

}  // namespace

Ink::Ink DefaultInkOf(const Core::MetadataContainer& universe, const ISettings& settings) {
  const Ink::Pen usersPen = penNamed(settings.Get(Settings::Workspace::Ink::PenName)).value_or(Ink::Ink().Pen);
  return {.Pen = penNamed(universe.GetValue<QString>("ink.penName")).value_or(usersPen),
          .InkColor = colorOf(universe).value_or(settings.Get(Settings::Workspace::Ink::Color))};
}

}  // namespace Ivra::UI
