/*
 * Cuts a DDS cube into six plain DDS files and decodes each into a picture. `ReadSkyBoxAsync`
 * reads the whole file in the background, and `SplitSkyBox` gives every face a copy of the header
 * with the cube marks cleared.
 */
#include "Ivra.HelixPlugin3D/Obj3D/SkyBox.h"

#include <QBuffer>
#include <QtEndian>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::HelixPlugin3D {

std::array<QByteArray, 6> SplitSkyBox(const QByteArray& file) {
  constexpr qsizetype plainHeader = 128, formatPlace = 84, cubePlace = 112, extension = 20, miscPlace = 128 + 8;
  constexpr quint32 cubeFlags = 0xFE00, cubeOfTextures = 4;
  const bool isExtended = file.size() > plainHeader + extension && file.mid(formatPlace, 4) == "DX10";
  const qsizetype headerSize = isExtended ? plainHeader + extension : plainHeader;
  // More than 6 bytes of content leave at least one for each face.
  if (!file.startsWith("DDS ") || file.size() <= headerSize + 6)
    throw InvalidDataException("The sky box is no DDS file.");

  QByteArray header = file.left(headerSize);
  // Clears the flags in the copied header and tells whether one of them was set.
  const auto clear = [&header](qsizetype place, quint32 flags) {
    const auto value = qFromLittleEndian<quint32>(header.constData() + place);
    qToLittleEndian(value & ~flags, header.data() + place);
    return (value & flags) != 0;
  };
  // `clear` stands first so that it also runs for an extended header, which may do without these
  // flags.
  if (!clear(cubePlace, cubeFlags) && !isExtended) throw InvalidDataException("The sky box has only one face.");
  if (isExtended) clear(miscPlace, cubeOfTextures);

  // With 600 bytes after a header of 128, each face has 100, and the third starts at 328. A
  // remainder is dropped.
  const qsizetype faceSize = (file.size() - headerSize) / 6;  // With its smaller versions.
  std::array<QByteArray, 6> faces;
  for (size_t face = 0; face < faces.size(); ++face)
    faces[face] = header + file.mid(headerSize + static_cast<qsizetype>(face) * faceSize, faceSize);
  return faces;
}

Task<std::array<SharedPicture, 6>> ReadSkyBoxAsync(std::shared_ptr<IIvraFile> file) {
  const auto stream = co_await file->OpenStreamForReadAsync();
  co_return co_await ReadInBackground(stream, [](QIODevice& device) {
    std::array<SharedPicture, 6> sky;
    std::ranges::transform(SplitSkyBox(device.readAll()), sky.begin(), [](const QByteArray& face) {
      // `QBuffer` wants an array that it could change, and `face` is const.
      QByteArray bytes = face;
      QBuffer buffer(&bytes);
      buffer.open(QBuffer::ReadOnly);
      return ToScenePicture(DecodeImage(buffer, Framework::PictureCache::LongestSide));
    });
    return sky;
  });
}

}  // namespace Ivra::HelixPlugin3D
