// Kova starts this program for what it cannot do itself, and names the task as the argument.
#include <QCoreApplication>
#include <cstdio>

#include "Ivra.MailHelper/MailScenario.h"

using namespace Ivra;

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  try {
    if (argc != 2 || std::string_view(argv[1]) != "MAPI" || qEnvironmentVariableIsEmpty("KOVA_HELPER_SOCKET"))
      throw std::runtime_error("Only Kova can start this program.");
    Platform::MailComposer mails;
    Platform::DesktopNotifications notifications;
    return MailHelper::RunMailScenario(mails, notifications);
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "kova-helper: %s\n", failure.what());
    return EXIT_FAILURE;
  }
}
