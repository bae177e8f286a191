#include "Ivra.Sdk/Settings/Settings.h"

#include <QUrl>

#include "Ivra.Platform/Storage/FilePath.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Sdk::Settings {
namespace {

bool isOn(const ISettings& settings, QStringView key) { return settings.Get(Setting<bool>{key}); }

}  // namespace

constexpr DerivedSetting<bool> DisableDemosContent{
    [](const ISettings& settings) { return isOn(settings, u"kova.disableDemosContent") || !IVRA_DEMO_CONTENT; }};

constexpr DerivedSetting<bool> Start::DisableReviews{
    [](const ISettings& settings) { return isOn(settings, u"kova.start.disableReviews") || settings.Get(Offline); }};

constexpr DerivedSetting<QString> Start::Sources::DefaultUId{[](const ISettings& settings) {
  const QString source = settings.Get(Default);
  if (!source.startsWith(u'/')) return source;
  return NameOf(UniverseOrigin::CustomUserLocalLocation) + u'/' +
         QString::fromLatin1(QUrl::toPercentEncoding(FilePath(source).ToString()));
}};

constexpr DerivedSetting<bool> Start::Projects::New::Hide{[](const ISettings& settings) {
  return isOn(settings, u"kova.start.projects.new.hide") && !settings.Get(Open::Hide);
}};

constexpr DerivedSetting<bool> Tutorial::SkipOffice365{
    [](const ISettings& settings) { return isOn(settings, u"kova.tutorial.skipOffice365") || settings.Get(Offline); }};

constexpr DerivedSetting<bool> Tutorial::ForceOffice365{[](const ISettings& settings) {
  return isOn(settings, u"kova.tutorial.forceOffice365") && !settings.Get(Offline);
}};

constexpr DerivedSetting<bool> Tutorial::SkipInstallDemo{[](const ISettings& settings) {
  return isOn(settings, u"kova.tutorial.skipInstallDemo") || settings.Get(DisableDemosContent);
}};

constexpr DerivedSetting<bool> Tutorial::SkipAnalyticsAgreement{[](const ISettings& settings) {
  return isOn(settings, u"kova.tutorial.skipAnalyticsAgreement") || settings.Get(Offline);
}};

constexpr DerivedSetting<int> Workspace::Manipulation::Deadzone{[](const ISettings& settings) {
  const int underFormerKey = settings.Get(Setting<int>{u"kova.workspace.manipulationDeadzone", 2});
  return settings.Get(Setting<int>{u"kova.workspace.manipulation.deadzone", underFormerKey});
}};

}  // namespace Ivra::Sdk::Settings
