#include "Ivra.DocumentConversionPlugin/Import/OwnProgram.h"

#include <unistd.h>
#include <QProcess>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

/// Its input ends when we close it, or die. Then, or once the program has ended, the whole group of processes does.
constexpr auto watched = R"(("$0" "$@"; kill -s KILL -- -$$) & read -r _; kill -s KILL -- -$$)";

}  // namespace

Task<> RunOwnProgramAsync(QString program, QStringList arguments, Milliseconds limit, QString tooLong,
                          std::optional<Framework::Disk::ProcessLock> lock) {
  const TaskSource<> ended;
  QProcess process;
  QObject::connect(&process, &QProcess::finished, [ended] { ended.SetResult(); });
  QObject::connect(&process, &QProcess::errorOccurred, [ended] { ended.SetResult(); });
  process.setStandardOutputFile(QProcess::nullDevice());
  process.setStandardErrorFile(QProcess::nullDevice());
  process.setChildProcessModifier([lock] {
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);  // Whoever reads what we write would wait for its end too.
    if (lock) lock->Inherit();
    setsid();
  });
  process.start("/bin/sh", QStringList{"-c", watched, program} + arguments);

  const std::exception_ptr failure = co_await FailureOf(WithTimeout(ended.GetTask(), limit, tooLong));
  if (!failure) co_return;
  process.closeWriteChannel();
  co_await ended.GetTask();
  std::rethrow_exception(failure);
}

}  // namespace Ivra::DocumentConversionPlugin
