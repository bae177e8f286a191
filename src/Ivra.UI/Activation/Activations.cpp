#include "Ivra.UI/Activation/Activations.h"

#include "Ivra.UI/Activation/DefaultAppActivation.h"
#include "Ivra.UI/Activation/Internal/CommandLineAppActivation.h"
#include "Ivra.UI/Activation/Internal/FileAppActivation.h"
#include "Ivra.UI/Activation/Internal/ProtocolAppActivation.h"
#include "Ivra.UI/Activation/Internal/ShareOperationAppActivation.h"

namespace Ivra::UI {
namespace {

bool hasScheme(const QString& argument, const QString& scheme) {
  return argument.startsWith(scheme + ':', Qt::CaseInsensitive);
}

FilePath pathOf(const QString& argument, const FilePath& workingFolder) {
  if (hasScheme(argument, "file")) return FilePath::FromUrl(QUrl(argument));
  return FilePath(argument.startsWith('/') ? argument : workingFolder.ToString() + '/' + argument);
}

std::optional<ShareOperation> sharedBy(const QStringList& arguments, const FilePath& workingFolder) {
  if (arguments.isEmpty()) return std::nullopt;
  ShareOperation shared;
  for (const QString& argument : arguments)
    if (hasScheme(argument, "http") || hasScheme(argument, "https"))
      shared.WebLinks << QUrl(argument);
    else
      shared.StorageItems.push_back(pathOf(argument, workingFolder));
  return shared;
}

}  // namespace

std::shared_ptr<IAppActivation> ActivationFromArgs(const Platform::Invocation& invocation) {
  const auto& [arguments, folder, token] = invocation;
  if (arguments.isEmpty()) return std::make_shared<DefaultAppActivation>();
  // What follows a link is ignored: it may have been smuggled in by whoever wrote the link.
  if (hasScheme(arguments.first(), "kova")) return std::make_shared<ProtocolAppActivation>(QUrl(arguments.first()));
  if (arguments.first() == "--share")
    return std::make_shared<ShareOperationAppActivation>(sharedBy(arguments.mid(1), folder));
  if (std::ranges::any_of(arguments, CommandLineAppActivation::IsVerbOrSwitch))
    return std::make_shared<CommandLineAppActivation>(invocation);

  std::vector<FilePath> files;
  for (const QString& argument : arguments) files.push_back(pathOf(argument, folder));
  return std::make_shared<FileAppActivation>(files);
}

}  // namespace Ivra::UI
