#pragma once
#include "Ivra.UI/Items/Blanksheet/BlanksheetPlugin.h"

namespace Ivra::UI::Items {

class TxtBlanksheetExtension final : public BlanksheetExtension {
 public:
  void Setup(Core::Item& item) override { SetUpSheet(item); }
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  const BlanksheetStyle& Style() const override { return BlanksheetPlugin::Vertical; }

  /// As much of the file as fits a sheet: 1,500 characters, ten fewer for each line, and at least 200. It ends
  /// in "…" where the file goes on.
  const QString& Text() const { return _text; }

 private:
  QString _text;
};

/// A text file, as a portrait sheet that shows its beginning. What is typed goes into the project, never the file.
class TxtBlanksheetPlugin final : public BlanksheetPlugin {
 public:
  static constexpr auto Id = "Ivra.UI.Items.Blanksheet.TxtBlanksheetPlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;
};

}  // namespace Ivra::UI::Items
