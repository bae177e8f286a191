#include "Ivra.UI/Pages/Start/Sources/SourceSharing.h"

#include <QUrl>

#include "Ivra.Core.UI/Services/App/NativeOpening.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {
namespace {

QString shareHost() { return Resolve<ISettings>()->Get(Settings::Start::Sources::ShareHost); }
QString escaped(const QString& text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); }

QString shareUrl(const IUniverseSource& source) {
  return "https://" + shareHost() + "/kova/sharesource?path=" + source.UId() +
         "&category=" + escaped(source.Category()) + "&name=" + escaped(source.Name());
}

}  // namespace

bool IsShareableSource(const IUniverseSource& source) {
  return source.Origin() == UniverseOrigin::CloudProvider && !shareHost().isEmpty() &&
         source.RelativeId().section('|', 1, 1).compare(u"TeamsChannel", Qt::CaseInsensitive) == 0;
}

Task<> ShareSourceAsync(std::shared_ptr<const IUniverseSource> shared) {
  const IUniverseSource& source = *shared;
  const QString subject = Res::Format("Source.ShareMailSubject", QString(source.Name() + " | " + source.Category()));
  const bool isFrench = Res::Get("Language") == u"fr";
  const QString body = Res::GetTextResource(isFrench ? ":/Ivra/UI/Assets/mails/share-source.fr.txt"
                                                     : ":/Ivra/UI/Assets/mails/share-source.txt")
                           .replace("[teamUrl]", shareUrl(source))
                           .replace("[teamName]", source.Category())
                           .replace("[teamChannel]", source.Name());
  if (!co_await LaunchAsync(QUrl("mailto:?subject=" + escaped(subject) + "&body=" + escaped(body))))
    throw Exception(Res::Get("Source.NoMailProgram"));
}

}  // namespace Ivra::UI
