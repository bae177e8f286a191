#include "Ivra.UI/Activation/Internal/CommandLineAppActivation.h"

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::UI {
namespace {

constexpr auto AddSource = "addsource";
constexpr auto AutoLocalSource = "autolocalsource";

}  // namespace

bool CommandLineAppActivation::IsVerbOrSwitch(const QString& argument) {
  return argument == AddSource || argument == AutoLocalSource || argument.startsWith('-');
}

Task<> CommandLineAppActivation::HandleCoreAsync(AppActivationUIContext context) {
  if (context == AppActivationUIContext::SetupLoading) co_return Decline();
  const QStringList& arguments = _invocation.Arguments;
  const FilePath& folder = _invocation.WorkingFolder;
  const auto universes = Resolve<UniverseService>();

  if (arguments.contains(AddSource)) {
    CurrentSource = co_await universes->AddCustomLocalSourceAsync(folder);
  } else if (const qsizetype verb = arguments.indexOf(AutoLocalSource); verb >= 0) {
    const QString path = arguments.value(verb + 1).remove('"');
    if (path.isEmpty()) throw Exception(Res::Format("Activation.PathMissing", QString(AutoLocalSource)));
    CurrentSource = co_await universes->AutoLocalSourceAsync(folder, path);
  } else {
    throw Exception(Res::Format("Activation.UnknownArguments", arguments.join(' ')));
  }
}

}  // namespace Ivra::UI
