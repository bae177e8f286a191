/*
 * Carries the proxy's four calls to the CRM's SOAP endpoint and turns the answers back into ids
 * and records. Each call packs its arguments into a lambda; `sendAsync` lets it write the envelope
 * on the pool and posts that through `postAsync`, and `readAsync` then picks the result element
 * out of the answer, again on the pool. The helpers take the proxy by value, so that a call under
 * way keeps its own address, token and timeout. A failure carries status 0 where no whole answer
 * came, 200 where a successful answer could not be read, and otherwise the status of the answer.
 */
#include "Ivra.DynamicsCrmSdk/OrganizationDataWebServiceProxy.h"

#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"
#include "Ivra.DynamicsCrmSdk/Utilities/XmlElement.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Ivra.Framework/Core/Web/SendOnce.h"

namespace Ivra::DynamicsCrmSdk {
namespace {

constexpr Logger logger{"OrganizationDataWebServiceProxy"};
constexpr auto Endpoint = "/XRMServices/2011/Organization.svc/web";
constexpr auto Action = "http://schemas.microsoft.com/xrm/2011/Contracts/Services/IOrganizationService/";
// In seconds. It stands in for a `Timeout` of zero or less.
constexpr int DefaultTimeout = 100;
/// A line that takes less a second counts as dead.
constexpr qint64 SlowestLine = 64 << 10;

/// One that goes on beyond this is no longer read, and so times out.
constexpr qint64 LargestAnswer = 64 << 20;

/// Most of the prefixes stand only in type names.
constexpr auto EnvelopeStart =
    "<s:Envelope"
    " xmlns:s='http://schemas.xmlsoap.org/soap/envelope/'"
    " xmlns:a='http://schemas.microsoft.com/xrm/2011/Contracts'"
    " xmlns:i='http://www.w3.org/2001/XMLSchema-instance'"
    " xmlns:b='http://schemas.datacontract.org/2004/07/System.Collections.Generic'"
    " xmlns:c='http://www.w3.org/2001/XMLSchema'"
    " xmlns:d='http://schemas.microsoft.com/xrm/2011/Contracts/Services'"
    " xmlns:e='http://schemas.microsoft.com/2003/10/Serialization/'"
    " xmlns:f='http://schemas.microsoft.com/2003/10/Serialization/Arrays'"
    " xmlns:g='http://schemas.microsoft.com/crm/2011/Contracts'"
    " xmlns:h='http://schemas.microsoft.com/xrm/2011/Metadata'"
    " xmlns:j='http://schemas.microsoft.com/xrm/2011/Metadata/Query'"
    " xmlns:k='http://schemas.microsoft.com/xrm/2013/Metadata'"
    " xmlns:l='http://schemas.microsoft.com/xrm/2012/Contracts'"
    " xmlns:m='http://schemas.microsoft.com/xrm/2014/Contracts'"
    " xmlns:n='http://schemas.microsoft.com/xrm/7.1/Metadata'"
    " xmlns:o='http://schemas.microsoft.com/xrm/7.1/Contracts'>";

// `writeBody` gets the text while the element named after the operation is open, so it writes only
// the arguments, without an element around them.
template <class Body>
QByteArray makeEnvelope(const QUuid& callerId, const QByteArray& operation, const Body& writeBody) {
  XmlText xml;
  xml << EnvelopeStart << "<s:Header>";
  // A null id leaves the header out altogether instead of sending zeros as a user.
  if (!callerId.isNull()) xml.Id("a:CallerId", callerId);
  xml << "<a:SdkClientVersion>7.1.0.1085</a:SdkClientVersion></s:Header>";
  xml.Element("s:Body", [&] { xml.Element("d:" + operation, [&] { writeBody(xml); }); });
  xml << "</s:Envelope>";
  return xml.Take();
}

/// The service's fault, or the bare status where the answer tells none.
std::exception_ptr failureIn(int status, const QByteArray& answer) {
  try {
    const XmlElement document = XmlElement::Parse(answer);
    std::vector<const XmlElement*> faults;
    // The fault is looked for by namespace and name rather than by a fixed path through the
    // envelope. One without a message counts as none, so that a 500 with an empty fault still
    // gives "The CRM answered 500."
    document.FindAll(Namespaces::Contracts, QLatin1String("OrganizationServiceFault"), faults);
    const auto fault = faults.empty() ? nullptr : OrganizationServiceFault::LoadFromXml(*faults.front());
    if (fault && !fault->Message.isEmpty()) return std::make_exception_ptr(OrganizationServiceFault(status, *fault));
  } catch (const Exception&) {
    // It is a page for people, or nothing at all.
  }
  return std::make_exception_ptr(ServiceCallException(status, QString("The CRM answered %1.").arg(status)));
}

/// Gives the answer's text.
Task<QByteArray> postAsync(OrganizationDataWebServiceProxy proxy, QByteArray operation, QByteArray envelope,
                           std::stop_token token) {
  // A call that was stopped while its envelope was being written ends here, before anything is
  // sent.
  ThrowIfStopped(token);
  const std::chrono::seconds silence(proxy.Timeout > 0 ? proxy.Timeout : DefaultTimeout);
  // The whole call may take longer than the silence by the time that a large request needs at the
  // slowest speed. With the default, 6,553,600 bytes add 100 seconds to the 100; the division
  // drops the rest, so less than 64 KiB adds nothing. The size has to be read before the envelope
  // is given away below.
  const std::chrono::seconds longest = silence + std::chrono::seconds(envelope.size() / SlowestLine);
  // Address and path are joined as they stand, so `OrganizationUri` has to end without a slash.
  QNetworkRequest request(QUrl(proxy.OrganizationUri + Endpoint));
  // With redirects left to the caller, a 3xx answer ends as a failure below, and the bearer token
  // goes to no other address.
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  // Qt counts this time anew whenever bytes move, so it catches only a silent line. `longest` is
  // what bounds the call as a whole.
  request.setTransferTimeout(static_cast<int>(std::chrono::milliseconds(silence).count()));
  request.setHeader(QNetworkRequest::ContentTypeHeader, "text/xml; charset=utf-8");
  request.setRawHeader("Authorization", "Bearer " + proxy.AccessToken.toUtf8());
  request.setRawHeader("Accept", "application/json");
  request.setRawHeader("SOAPAction", Action + operation);
  logger.Info("Send " + operation + " to " + request.url().toString(QUrl::RemoveUserInfo));

  // Qt may take a line for it that is just closing, as after a request that was cancelled. Questions can be repeated.
  QNetworkAccessManager& client = Resolve<Framework::HttpClientService>()->Client();
  // The prefix covers both "Retrieve" and "RetrieveMultiple". An operation that changes something
  // must not get a name that begins so, or it would go the way of those that may be repeated.
  QNetworkReply* const sent = operation.startsWith("Retrieve")
                                  ? client.post(request, std::exchange(envelope, {}))
                                  : Framework::SendOnce(client, request, "POST", std::exchange(envelope, {}));
  sent->setReadBufferSize(LargestAnswer);
  HttpAnswer answer;
  try {
    answer = co_await CompleteAsync(sent, {.Limit = longest, .TooLate = "The CRM does not answer."}, std::move(token));
  } catch (const TimeoutException& failure) {
    // Status 0 tells that there is no answer whose status could be given.
    throw ServiceCallException(0, failure.what());
  }
  if (!answer.IsWhole()) throw ServiceCallException(0, answer.Outcome());
  if (answer.Success()) co_return answer.Body;

  // The failure comes back as a pointer instead of being thrown on the pool, so that it can be
  // logged before it goes on to the caller.
  const std::exception_ptr failure =
      co_await RunInBackground([answer] { return failureIn(answer.Status, answer.Body); });
  logger.Error(operation + ' ' + LogText(failure));
  std::rethrow_exception(failure);
}

/// `writeBody` runs on the pool, and writes what stands in the operation's element.
template <class Body>
Task<QByteArray> sendAsync(OrganizationDataWebServiceProxy proxy, QByteArray operation, Body writeBody,
                           std::stop_token token) {
  // Of the proxy only the caller's id goes to the pool; the rest stays here for `postAsync`.
  QByteArray envelope = co_await RunInBackground(
      [=, caller = proxy.CallerId, body = std::move(writeBody)] { return makeEnvelope(caller, operation, body); });
  // The envelope is given away, not shared, so that this frame does not keep a large request in
  // memory while it waits for the answer.
  co_return co_await postAsync(std::move(proxy), operation, std::exchange(envelope, {}), std::move(token));
}

/// What `read` makes of the answer's last element of that name.
template <class Read>
auto readAsync(QByteArray answer, QLatin1String name, Read read)
    -> Task<std::optional<std::invoke_result_t<Read, const XmlElement&>>> {
  using Result = std::optional<std::invoke_result_t<Read, const XmlElement&>>;
  // The HTTP call has succeeded by now, so an answer that cannot be parsed or read fails with
  // status 200. An answer that merely lacks the element is no failure here: the caller gets an
  // empty optional and decides what that means.
  try {
    co_return co_await RunInBackground([=]() -> Result {
      const XmlElement document = XmlElement::Parse(answer);
      std::vector<const XmlElement*> results;
      document.FindAll(Namespaces::Services, name, results);
      return results.empty() ? Result() : read(*results.back());
    });
  } catch (const Exception& failure) {
    throw ServiceCallException(200, failure.what());
  }
}

}  // namespace

Task<QUuid> OrganizationDataWebServiceProxy::CreateAsync(Entity record, std::stop_token token) const {
  // The lambda owns the record, because it runs on the pool.
  const auto write = [record = std::move(record)](XmlText& xml) {
    xml.Element("d:entity", [&] { record.ToValueXml(xml); });
  };
  // The id is read from the response element itself, not from a child looked up by name.
  const auto id = co_await readAsync(co_await sendAsync(*this, "Create", write, token), QLatin1String("CreateResponse"),
                                     [](const XmlElement& element) { return LoadFromXml<QUuid>(&element); });
  co_return id.value_or(QUuid());
}

Task<Entity> OrganizationDataWebServiceProxy::RetrieveAsync(QString entityName, QUuid id, ColumnSet columns,
                                                            std::stop_token token) const {
  // The elements stand in the order of the service's own parameters: name, id, columns.
  const auto write = [=](XmlText& xml) {
    xml.Text("d:entityName", entityName);
    xml.Id("d:id", id);
    xml.Element("d:columnSet", [&] { columns.ToValueXml(xml); });
  };
  const auto record = co_await readAsync(co_await sendAsync(*this, "Retrieve", write, token),
                                         QLatin1String("RetrieveResult"), Entity::LoadFromXml);
  co_return record.value_or(Entity());
}

Task<std::optional<EntityCollection>> OrganizationDataWebServiceProxy::RetrieveMultipleAsync(
    QueryExpression query, std::stop_token token) const {
  const auto write = [query = std::move(query)](XmlText& xml) {
    // The service declares this parameter as the base type `QueryBase`, so the element has to name
    // the type that it really holds.
    xml.Element("d:query", [&] { query.ToValueXml(xml); }, QueryExpression::TypeName);
  };
  // The optional is passed on as it is, so that a caller can tell an answer without a list from a
  // list without records.
  co_return co_await readAsync(co_await sendAsync(*this, "RetrieveMultiple", write, token),
                               QLatin1String("RetrieveMultipleResult"), EntityCollection::LoadFromXml);
}

Task<> OrganizationDataWebServiceProxy::UpdateAsync(Entity record, std::stop_token token) const {
  const auto write = [record = std::move(record)](XmlText& xml) {
    xml.Element("d:entity", [&] { record.ToValueXml(xml); });
  };
  // An update brings no value back. The lambda's `true` only marks that the response element was
  // there.
  const auto done = co_await readAsync(co_await sendAsync(*this, "Update", write, token),
                                       QLatin1String("UpdateResponse"), [](const XmlElement&) { return true; });
  // This asks whether the optional holds something, not for the value in it. A well-formed XML
  // document from some other server, sent with a success status, ends here instead of passing for
  // a finished update.
  if (!done) throw ServiceCallException(200, "What has answered is not the CRM.");
}

}  // namespace Ivra::DynamicsCrmSdk
