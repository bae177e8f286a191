#include "Ivra.WebVisualizerPlugin/Link/KeepsakeLinkViewModel.h"

#include <QMimeData>

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Platform/Clipboard.h"
#include "Ivra.Sdk/Services/ISessionService.h"
#include "Ivra.WebVisualizerPlugin/Link/HandlebarsTemplate.h"
#include "Ivra.WebVisualizerPlugin/Link/WebVisualizerExportContext.h"
#include "Ivra.WebVisualizerPlugin/Service/OpenInBrowser.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

constexpr auto DefaultTemplate = ":/Ivra/WebVisualizerPlugin/Mail/keepsakeMailTemplate.html";

}  // namespace

KeepsakeLinkViewModel::KeepsakeLinkViewModel(std::shared_ptr<IExportContext> context, WebVisualizerConfig config,
                                             ExportProjectLink link)
    : _context(std::move(context)), _config(std::move(config)), _link(std::move(link)) {
  const auto add = [this](const char* icon, const QString& key, RelayCommand* command) {
    const auto action =
        MakeShared<KeepsakeLinkActionViewModel>(icon, Res::Get(key), Res::Get(key + "Description"), command);
    _keepsakeActions.Add(action);
    return action;
  };
  if (IsWebAddress(QUrl(_link.ReadOnlyUrl))) add(Glyphs::Cloud, "ExportTarget.WebShare.Try", TryLinkCommand());
  _copying = add(Glyphs::Duplicate, "ExportTarget.WebShare.Copy", CopyLinkCommand());
  if (const auto outlook = Resolve<ISessionService>()->GetMailExportTarget())
    _keepsakeActions.Add(MakeShared<KeepsakeLinkActionViewModel>(
        outlook->Icon(), outlook->Name(), outlook->Description(), SendOutlookOffice365MailCommand()));
  add(Glyphs::Mail, "ExportTarget.WebShare.Mail", SendMailCommand());
}

Task<> KeepsakeLinkViewModel::ShowAsync(std::stop_token token) {
  const auto self = SharedFrom(this);
  _context->UiContext().Navigate(Framework::Page::On(View, self), {.ClearHistory = true});
  co_await WaitAsync(_mailed.GetTask(), token);
}

void KeepsakeLinkViewModel::OnNavigatedTo() {
  if (const auto mail = _mail.lock()) mail->UserCancel();
}

RelayCommand* KeepsakeLinkViewModel::TryLinkCommand() {
  return GetCheckCommand("Share.Web.TryLink", [this] { return OpenInBrowserAsync(QUrl(_link.ReadOnlyUrl)); });
}

RelayCommand* KeepsakeLinkViewModel::CopyLinkCommand() {
  return GetCheckCommand("Share.Web.CopyLink", [this] { copyLink(); });
}

void KeepsakeLinkViewModel::copyLink() {
  const QString password = Res::Get("ExportTarget.WebShare.Password");
  QString html = "<a href=\"" + _link.PublicUrl.toHtmlEscaped() + "\">" +
                 Res::Get("ExportTarget.WebShare.KeepsakeLink.Label").toHtmlEscaped() + "</a>";
  if (HasPassword()) html += "<p>" + password.toHtmlEscaped() + "<b>" + _link.Password.toHtmlEscaped() + "</b></p>";
  QString text = _link.PublicUrl;
  if (!_link.Password.isEmpty()) text += ", " + password + _link.Password;

  auto content = std::make_unique<QMimeData>();
  content->setHtml(html);
  content->setText(text);
  Resolve<Platform::Clipboard>()->SetContent(std::move(content));
  _copying->SetToast(Res::Get("ExportTarget.WebShare.Copied"));
  _toast.Start(3s, [this] { _copying->SetToast({}); });  // So that the next copy is confirmed too.
}

RelayCommand* KeepsakeLinkViewModel::SendMailCommand() {
  return GetCheckCommand("Share.Web.SendMail", [this] {
    QString body = Res::Get("ExportTarget.WebShare.MailIntro") + "\n\n" +
                   Res::Get("ExportTarget.WebShare.KeepsakeLink.Label") + '\n' + _link.PublicUrl;
    if (HasPassword()) body += '\n' + Res::Get("ExportTarget.WebShare.Password") + _link.Password;
    return LaunchAsync(QUrl::fromEncoded("mailto:?body=" + QUrl::toPercentEncoding(body.replace('\n', "\r\n"))));
  });
}

RelayCommand* KeepsakeLinkViewModel::SendOutlookOffice365MailCommand() {
  return GetCheckCommand("Share.Web.SendOutlookOffice365Mail", [this] { return sendOutlookMailAsync(); });
}

Task<> KeepsakeLinkViewModel::sendOutlookMailAsync() {
  const auto self = SharedFrom(this);
  const auto lifetime =
      _config.ServerSettings ? TryFromJson<QString>((*_config.ServerSettings)["lifetime"]) : std::nullopt;
  const JsonObject values{
      {"French", Res::Get("Language") == u"fr"},
      {"HasPassword", HasPassword()},
      {"HasThumbnail", _context->Info()->IncludeWorkspaceCapture},
      {"Link", _link.PublicUrl},
      {"Password", _link.Password},
      {"Lifetime", lifetime.value_or("30")},
  };
  const QString source =
      _config.HtmlMailTemplate.isEmpty() ? Res::GetTextResource(DefaultTemplate) : _config.HtmlMailTemplate;
  const QString body = co_await RenderHandlebarsAsync(source, values);
  const auto mail = std::make_shared<WebVisualizerExportContext>(_context);
  _mail = mail;
  const auto& info = *_context->Info();
  const QImage picture = info.IncludeWorkspaceCapture ? info.WorkspaceCapture : QImage();
  co_await Resolve<ISessionService>()->ShowComposeMailAsync(mail, mail->Token(), {}, body, {}, picture);
  if (!mail->Error().isEmpty()) {
    _context->UiContext().Back();  // To the link.
    throw Exception(mail->Error());
  }
  if (!mail->IsCancelled()) _mailed.SetResult();
}

}  // namespace Ivra::WebVisualizerPlugin
