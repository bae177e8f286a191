/*
 * Runs the program as a child process on a throwaway profile in a temporary folder. Run first
 * writes the settings and copies the samples, and only then starts the child, whose environment
 * points into that folder. The application's event loop turns until the child has finished, and
 * the child's exit code becomes the result.
 */
#include "Support/Demo.h"

#include <sys/prctl.h>
#include <QProcess>
#include <QTemporaryDir>
#include <csignal>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::Testing {
namespace {

namespace Disk = Framework::Disk;

/// The samples are the universes in the profile's documents.
void copySamples(const FilePath& documents) {
  // Two levels above the executable's folder: from /k/build/demos this is /k/samples.
  const FilePath samples = FilePath(QCoreApplication::applicationDirPath()).Parent().Parent() / "samples";
  const FilePath universes = documents / "Kovalis";
  Disk::CreateFolder(universes);
  // Loose files such as "Showroom.kova" are no universes, nor are folders with an underscore, such
  // as "_tiles", which the map demo serves.
  for (const Disk::Entry& entry : Disk::List(samples))
    if (entry.IsFolder && !entry.Path.Name().startsWith('_'))
      Disk::Copy(entry.Path, universes / entry.Path.Name(), Disk::IfTaken::Fail);
}

}  // namespace

int Demo::Run(const JsonObject& settings, const QStringList& programArguments) {
  // Declared before the process, so it is destroyed after it: the folder goes when nothing uses it
  // any more.
  const QTemporaryDir place;
  const FilePath profile(place.path()), documents = profile / "Documents", cache = profile / "data/Kova/LocalCache";
  JsonObject all{{"kova", JsonObject{{"tutorial", JsonObject{{"disable", true}}}}}};
  all.Merge(settings);
  for (const FilePath& each : {cache, profile / "config"}) Disk::CreateFolder(each);
  Disk::WriteSafely(cache / "settings.json", PrintJson(all));
  // The documents folder has no variable of its own among those below. It is looked up in this
  // file, under XDG_CONFIG_HOME.
  Disk::WriteSafely(profile / "config/user-dirs.dirs", "XDG_DOCUMENTS_DIR=\"" + documents.ToString().toUtf8() + "\"\n");
  copySamples(documents);

  QProcess program;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  for (const auto& [name, folder] : {std::pair("XDG_DATA_HOME", "data"),
                                     {"XDG_CONFIG_HOME", "config"},
                                     {"XDG_CACHE_HOME", "cache"},
                                     {"XDG_STATE_HOME", "state"}})
    environment.insert(name, (profile / folder).ToString());
  // Else signing in at the stand-in would replace the user's real sign-in in the desktop's keyring.
  environment.insert("DBUS_SESSION_BUS_ADDRESS", "unix:path=" + (profile / "no-bus").ToString());
  program.setProcessEnvironment(environment);
  program.setProcessChannelMode(QProcess::ForwardedChannels);
  // Runs in the child before the program is loaded. The kernel then sends it SIGTERM when the demo
  // dies, so it isn't left behind.
  program.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });

  connect(&program, &QProcess::finished, this, [](int code) { exit(code); });
  connect(&program, &QProcess::errorOccurred, this, [&program](QProcess::ProcessError error) {
    // A crash also arrives through finished, which ends the loop. Only after a failed start does
    // that signal stay out.
    if (error != QProcess::FailedToStart) return;
    qCritical() << "The program cannot start:" << program.errorString();
    exit(EXIT_FAILURE);
  });
  std::signal(SIGINT, SIG_IGN);  // Ctrl+C ends the program, and with it this function.
  program.start(applicationDirPath() + "/../kova", programArguments);
  return exec();
}

}  // namespace Ivra::Testing
