/*
 * Checks whether text can be drawn as an icon, and falls back to the folder glyph if not.
 */
#include "Ivra.UI.Editor/Items/Icon.h"

#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Imaging/PathData.h"
#include "Ivra.Framework/UI/Controls/Symbols/Icons.h"

namespace Ivra::UI::Editor {

QString ValidIcon(const QString& glyphOrPath) {
  const QString path = Framework::UI::Icons::PathOf(glyphOrPath);
  // Text that yields a path counts only if that path can be parsed; other text has to name a
  // glyph.
  const bool isIcon = path.isEmpty() ? !Framework::UI::Icons::GlyphOf(glyphOrPath, {}).isEmpty()
                                     : Framework::ReadPathData(path).has_value();
  return isIcon ? glyphOrPath : QString(Glyphs::Folder);
}

}  // namespace Ivra::UI::Editor
