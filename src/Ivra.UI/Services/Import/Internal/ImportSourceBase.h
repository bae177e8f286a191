/*
 * Answers the id, icon and name of a menu entry from a label, for sources and collections alike.
 */
#pragma once
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Import/IImportService.h"

namespace Ivra::UI {

// The pointers are kept, not the text, so the text must outlive the source, as literals do.
struct ImportLabel {
  const char* Id;
  const char* Glyph;
  const char* NameKey;
};

/// A built-in source or collection, as menus show it.
template <class Interface = Sdk::IImportSource>
class ImportSourceBase : public Interface {
 public:
  explicit ImportSourceBase(ImportLabel label) : _label(label) {}

  QString TargetId() const override { return _label.Id; }
  QString Icon() const override { return _label.Glyph; }
  QString Name() const override { return Res::Get(_label.NameKey); }

 private:
  const ImportLabel _label;
};

}  // namespace Ivra::UI
