#pragma once

/// The keys of an instance's data that several kinds use. Projects store them.
namespace Ivra::Core::ItemDataKeys {

/// What is typed on the item.
inline constexpr char Text[] = "text";
/// What `Text` began with, where that is a copy of what another item keeps.
inline constexpr char GivenText[] = "givenText";
/// The lines of `Text` that were handwriting.
inline constexpr char ConvertedText[] = "text.converted";
/// `Text` without those, as of the last conversion. Only earlier versions of the program read it, to go back to it.
inline constexpr char TypedText[] = "text.typed";
/// What the presenter calls a wall or a vote.
inline constexpr char ActivityName[] = "activity.name";
/// The paper of a note: "#FDD924".
inline constexpr char NoteColor[] = "noteColor";
/// What an audience has answered.
inline constexpr char Answers[] = "activity.data";
/// Whether people have left something that only the instance keeps: on a slide, in a quiz, simulator or application.
inline constexpr char HoldsWork[] = "holdsWork";
/// By how many degrees the content is turned: 0, 90, 180 or 270. Until it is turned, the item's metadata says so.
inline constexpr char Orientation[] = "orientation";
/// How many pages a document had when it was last shown.
inline constexpr char PageCount[] = "pageCount";
/// Who in the audience has sent an imported file: in the item's own metadata.
inline constexpr char Sender[] = "origin.sender";

}  // namespace Ivra::Core::ItemDataKeys

namespace Ivra {
namespace ItemDataKeys = Core::ItemDataKeys;
}
