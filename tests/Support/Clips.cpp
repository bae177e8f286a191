/*
 * Makes small media files with ffmpeg, once per process for each extension and set of arguments,
 * and names the colours seen in them.
 */
#include "Support/Clips.h"

#include <QProcess>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {

QByteArray MakeClip(const QString& extension, const QString& arguments) {
  static QHash<QString, QByteArray> made;
  QByteArray& clip = made[extension + arguments];
  // After a failure the entry is still empty, so the next call tries again.
  if (!clip.isEmpty()) return clip;

  const TempFolder folder;
  const QString name = "clip." + extension;
  // Split at each space without regard to quotes, so no single argument may contain one.
  const QStringList words = ("-nostdin -v error " + arguments).split(u' ', Qt::SkipEmptyParts);
  if (QProcess::execute("ffmpeg", words + QStringList{(folder / name).ToString()}) != 0)
    throw Exception("ffmpeg could not make a clip: " + arguments);
  return clip = folder.Read(name);
}

// One second each of red, green and blue, so a frame's colour tells the time: green means 1 to 2
// s.
QByteArray TrafficLight(const QString& extension, const QString& options) {
  return MakeClip(extension,
                  "-filter_complex color=red:s=160x90:d=1[r];color=lime:s=160x90:d=1[g];color=blue:s=160x90:d=1[b];"
                  "[r][g][b]concat=n=3,fps=25;sine=d=3 " +
                      options);
}

QByteArray PhoneClip() {
  // Red on the left half, blue on the right, so a turn can be seen. Twenty bytes replace twenty,
  // which leaves all offsets in the file valid.
  QByteArray clip = MakeClip("mp4", "-filter_complex color=red:s=80x90:d=1,pad=160:90:0:0:blue");
  // The matrix in a track's header turns it. Each ffmpeg has to be asked for that in another way.
  return clip.replace(clip.indexOf("tkhd") + 44, 20,
                      QByteArray::fromHex("00000000 00010000 00000000 ffff0000 00000000"));
}

QByteArray Song(const QString& extension, bool withCover) {
  const QString cover = "-f lavfi -i color=lime:s=128x64:r=1:d=1 -map 0 -map 1 -c:v mjpeg -disposition:v attached_pic";
  return MakeClip(extension, "-f lavfi -i sine=d=2 " + (withCover ? cover : QString()));
}

// Leaves room for lossy coding: (250, 8, 3) is still "red". Mixed colours give their hex name.
std::string ColorName(QColor color) {
  const auto isOnly = [](int strong, int weak, int other) { return strong > 200 && weak < 60 && other < 60; };
  if (isOnly(color.red(), color.green(), color.blue())) return "red";
  if (isOnly(color.green(), color.red(), color.blue())) return "green";
  if (isOnly(color.blue(), color.red(), color.green())) return "blue";
  return color.name().toStdString();
}

}  // namespace Ivra::Testing
