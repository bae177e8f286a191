// A crowd joins the Showroom's session: 40 people unless told. Enter cuts the board's line.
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
  const int people = demo.arguments().value(1, "40").toInt();
  crowd.TrickleIn(people, 300ms);

  QSocketNotifier input(fileno(stdin), QSocketNotifier::Read);
  QObject::connect(&input, &QSocketNotifier::activated, [&] {
    char text[256];
    if (!std::fgets(text, sizeof(text), stdin)) return input.setEnabled(false);
    if (service.HasBoard()) service.CutBoard();
  });
  std::printf("Start a session in the side bar's tab \"Audience\": %d people will join.\nEnter cuts its line.\n",
              people);

  const QTemporaryDir folder;
  const QString project = folder.filePath("Showroom.kova");
  QFile::copy(demo.applicationDirPath() + "/../samples/Showroom.kova", project);
  return demo.Run({{"activities", JsonObject{{"serviceUrl", service.Address().toString()}}}}, {project});
}
