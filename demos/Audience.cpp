// A crowd joins the Showroom's session, and takes part in whatever runs: 40 people unless told. Enter cuts the line.
#include <QFile>
#include <QSocketNotifier>
#include <QTemporaryDir>
#include <cstdio>

#include "Support/Audience/Crowd.h"
#include "Support/Demo.h"

using namespace Ivra;
using namespace Ivra::Testing;

int main(int argc, char** argv) {
  Demo demo(argc, argv);
  AudienceService service;
  Crowd crowd(service);
  // No argument gives 40, but one that is not a number gives 0.
  const int people = demo.arguments().value(1, "40").toInt();
  crowd.TrickleIn(people, 300ms);
  // The more people, the shorter the interval: 40 give 300 ms, and 2,000 would give 6, which is
  // raised to 10. The inner max prevents a division by zero.
  crowd.TakePart(Milliseconds(std::max(10, 12000 / std::max(1, people))));

  QSocketNotifier input(fileno(stdin), QSocketNotifier::Read);
  QObject::connect(&input, &QSocketNotifier::activated, [&] {
    char text[256];
    // At the end of input the notifier would fire again and again, so it is switched off.
    if (!std::fgets(text, sizeof(text), stdin)) return input.setEnabled(false);
    if (service.HasBoard()) service.CutBoard();
  });
  std::printf(
      "Start a session in the side bar's tab \"Audience\": %d people will join.\n"
      "Then open a vote, a wall of notes or the files there, or hand a picture to somebody.\nEnter cuts the line.\n",
      people);

  const QTemporaryDir folder;
  const QString project = folder.filePath("Showroom.kova");
  // The demo opens a copy, which leaves the sample unchanged and goes with the temporary folder.
  QFile::copy(demo.applicationDirPath() + "/../samples/Showroom.kova", project);
  return demo.Run({{"activities", JsonObject{{"serviceUrl", service.Address().toString()}}}}, {project});
}
