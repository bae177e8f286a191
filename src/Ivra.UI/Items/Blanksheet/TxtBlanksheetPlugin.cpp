/*
 * Shows the beginning of a text file on a portrait sheet. Preparing the item reads a limited
 * number of bytes, drops a character cut at their end, decodes them and shortens the text to what
 * fits; the sheet's view-model then takes the result from Text.
 */
#include "Ivra.UI/Items/Blanksheet/TxtBlanksheetPlugin.h"

#include <QTextBoundaryFinder>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Ivra.UI/Items/Blanksheet/BlanksheetViewModel.h"

namespace Ivra::UI::Items {
namespace {

constexpr qsizetype mostCharacters = 1500;
constexpr qsizetype leastCharacters = 200;
constexpr qsizetype charactersPerLine = 10;
constexpr qint64 bytesToRead = 16 << 10;  // More than the most characters take in any character set.

/// Half a character at the end would make good UTF-8 look like another character set.
QByteArray withoutCutCharacter(const QByteArray& bytes) {
  // Fewer bytes than were asked for are taken to be the whole file, so nothing was cut.
  if (bytes.size() < bytesToRead) return bytes;
  // A UTF-8 character has at most four bytes, so a cut one leaves up to three to drop.
  for (int cut = 0; cut < 4; ++cut)
    if (bytes.chopped(cut).isValidUtf8()) return bytes.chopped(cut);
  return bytes;
}

/// With an ellipsis where the file goes on.
QString beginningOf(const QByteArray& bytes) {
  const QString text = Framework::SplitLines(Core::EncodingHelper::Decode(withoutCutCharacter(bytes))).join('\n');
  const qsizetype lines = text.left(mostCharacters).count('\n');
  QTextBoundaryFinder end(QTextBoundaryFinder::Grapheme, text);
  // With 20 line breaks the limit is 1500 - 200 = 1300 characters; from 130 breaks on it stays at
  // 200.
  end.setPosition(std::max(leastCharacters, mostCharacters - lines * charactersPerLine));
  // Steps back to a whole grapheme, so that an emoji or an accented letter isn't split.
  const qsizetype length = end.isAtBoundary() ? end.position() : end.toPreviousBoundary();
  return text.left(length) + (QStringView(text).mid(length).trimmed().isEmpty() ? "" : "…");
}

}  // namespace

Task<> TxtBlanksheetExtension::PrepareAsync(ItemProgressInfo progress) {
  const auto item = shared_from_this();
  const auto file = item->Resource() ? item->Resource()->File() : nullptr;
  // The text then stays empty, and so does the sheet.
  if (!file) co_return;
  const auto stream = co_await file->OpenStreamForReadAsync();
  const QByteArray bytes = co_await stream->ReadAsync(bytesToRead, progress.CancellationToken);
  _text = co_await RunInBackground([bytes] { return beginningOf(bytes); });
}

void TxtBlanksheetPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  BlanksheetPlugin::Initialize(kind);
  kind.SetExtension<TxtBlanksheetExtension, BlanksheetViewModel>(View);
  kind.AddIdentifier(ResourceStoreType::File, {"txt", "csv", "json", "xml", "css", "js", "mtl"});
}

}  // namespace Ivra::UI::Items
