/*
 * Plays a CRM's SOAP service in memory for tests, with a directory that lists such servers as
 * JSON. A request's XML becomes a tree of nodes, which `answer` checks and records in `Calls`
 * before `perform` reads or changes `_records`; `describe` turns records back into XML. A refusal
 * at any depth is a thrown `Fault`, which `answer` catches and sends as a SOAP fault. Tokens are
 * numbered by their place in the tenant's list of redemptions, which the servers of one tenant
 * share, while each server keeps its own mark for expiry.
 */
#include "Support/Cloud/CrmServer.h"

#include <QUuid>
#include <QXmlStreamReader>

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Testing {
namespace {

// A macro, because adjacent string literals are joined at compile time, which would not work with
// a `constexpr` pointer.
#define M "http://schemas.microsoft.com"
constexpr auto Soap = "http://schemas.xmlsoap.org/soap/envelope/";
constexpr auto Services = M "/xrm/2011/Contracts/Services";
constexpr auto Contracts = M "/xrm/2011/Contracts";
constexpr auto Pairs = "http://schemas.datacontract.org/2004/07/System.Collections.Generic";
constexpr auto Instance = "http://www.w3.org/2001/XMLSchema-instance";
constexpr auto Schema = "http://www.w3.org/2001/XMLSchema";
constexpr auto Serialization = M "/2003/10/Serialization/";
#undef M

/// The attributes of the kinds that clients may write.
const QMap<QString, QMap<QString, QString>> Kinds{
    {"contact",
     {{"firstname", "string"},
      {"lastname", "string"},
      {"emailaddress1", "string"},
      {"telephone1", "string"},
      {"company", "string"},
      {"creditlimit", "Money"},
      {"numberofchildren", "int"}}},
    {"opportunity",
     {{"name", "string"},
      {"parentcontactid", "EntityReference"},
      {"budgetamount", "Money"},
      {"description", "string"},
      {"need", "OptionSetValue"}}},
    {"annotation",
     {{"subject", "string"},
      {"documentbody", "string"},
      {"mimetype", "string"},
      {"filename", "string"},
      {"objectid", "EntityReference"}}},
    {"lead", {}},
};

// Without braces, since ids are compared as plain text further down.
QString NewId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

// Decides by the first letter: "int" belongs to `Schema`, "Money" to `Contracts`, and "guid" is
// the one lower-case exception. The type must not be empty, because `front()` needs a character.
QString NamespaceOf(const QString& type) {
  if (type == "guid") return Serialization;
  return type.front().isLower() ? Schema : Contracts;
}

// Escapes the text but not the name, so names must be valid XML as they stand.
QByteArray Tag(const char* name, const QString& text) {
  return '<' + QByteArray(name) + '>' + text.toHtmlEscaped().toUtf8() + "</" + name + '>';
}

}  // namespace

// Thrown by the reading, checking and storing code; `answer` turns it into the reply, so it must
// not be thrown outside a call to `answer`.
struct CrmServer::Fault {
  int Code;
  QString Message;
};

/// An element, with its type's prefix resolved.
struct CrmServer::Node {
  QString Namespace, Name, Text, TypeNamespace, Type;
  bool IsNil = false;
  std::vector<Node> Children;

  /// Its children must be exactly these, in this order.
  void Expect(const QStringList& names, const QString& space = Contracts) const {
    // A child from a foreign namespace gets a '?' before its name. The comparison then fails even
    // where the local name is right, and the message shows which child it was.
    QStringList found;
    for (const Node& child : Children) found << (child.Namespace == space ? child.Name : '?' + child.Name);
    if (found != names) throw Fault{-2147220970, Name + " holds " + found.join(", ") + ", not " + names.join(", ")};
  }
  // Gives the first child of that name, whatever its namespace, so call `Expect` first where the
  // namespace matters. The reference points into this node and is valid only as long as the tree
  // is.
  const Node& operator[](const QString& name) const {
    for (const Node& child : Children)
      if (child.Name == name) return child;
    throw Fault{-2147220970, Name + " has no " + name};
  }
};

// Builds the tree with a stack instead of recursion. `open` starts with a nameless node that
// stands for the document, so that the root element has a parent to be added to, like every other
// element.
CrmServer::Node CrmServer::read(const QByteArray& document) {
  QXmlStreamReader reader(document);
  std::vector<Node> open(1);
  std::vector<QMap<QString, QString>> prefixes(1);
  while (!reader.atEnd()) {
    const auto token = reader.readNext();
    if (token == QXmlStreamReader::StartElement) {
      // Each element starts with a copy of its parent's prefixes and adds its own, so a
      // declaration ends with the element that made it.
      prefixes.push_back(prefixes.back());
      for (const auto& declared : reader.namespaceDeclarations())
        prefixes.back()[declared.prefix().toString()] = declared.namespaceUri().toString();
      Node& node = open.emplace_back();
      node.Namespace = reader.namespaceUri().toString();
      node.Name = reader.name().toString();
      node.IsNil = reader.attributes().value(Instance, "nil") == QLatin1String("true");
      const QString type = reader.attributes().value(Instance, "type").toString();
      if (!type.isEmpty()) {
        node.Type = type.section(':', -1);
        // "b:Money" is looked up under "b", and a plain "int" under the empty prefix, which is the
        // default namespace. A prefix that was not declared gives an empty namespace, which then
        // fails the type checks.
        node.TypeNamespace = prefixes.back().value(type.contains(':') ? type.section(':', 0, 0) : QString());
      }
    } else if (token == QXmlStreamReader::Characters) {
      // Appends, because the reader may deliver one element's text in several pieces.
      open.back().Text += reader.text();
    } else if (token == QXmlStreamReader::EndElement) {
      // The node has to be moved out before `pop_back` destroys it; only then is its parent the
      // last one in `open`.
      Node node = std::move(open.back());
      open.pop_back();
      prefixes.pop_back();
      open.back().Children.push_back(std::move(node));
    }
  }
  // Must come before the next line: a broken or empty document may have left the first node
  // without children, and `front()` needs one.
  if (reader.hasError()) throw Fault{-2147220970, reader.errorString()};
  return std::move(open.front().Children.front());
}

// The route keeps `this`, so a server must stay where it was built. `CrmDirectory` holds its
// servers in a deque for that reason to be met: `emplace_back` leaves the existing elements in
// place.
CrmServer::CrmServer(Tenant& tenant, QString name) : _tenant(tenant), _name(std::move(name)), _id(NewId()) {
  _api.Route("/XRMServices/2011/Organization.svc/web", [this](const HttpRequest& request) { return answer(request); });
  _site.Route("/main.aspx", {.Body = "The record's page."});
}

// Stores the values as they are, past the checks in `write`. A contact added this way has no
// "fullname" unless the caller gives one.
QString CrmServer::Add(const QString& kind, QMap<QString, CrmValue> values) {
  return _records.emplace_back(CrmRecord{kind, NewId(), std::move(values)}).Id;
}

// Gives copies in the order in which the records were stored; they do not follow later changes.
std::vector<CrmRecord> CrmServer::RecordsOf(const QString& kind) const {
  std::vector<CrmRecord> found;
  std::ranges::copy_if(_records, std::back_inserter(found), [&](const auto& record) { return record.Kind == kind; });
  return found;
}

// Entries wait in a queue, and each is used up by one call. Two entries for the same call are
// served one after the other, in the order they were added.
void CrmServer::Spoil(const QString& call, HttpResponse answer, bool isDone) {
  _troubles.push_back({call, std::move(answer), isDone});
}

// Enters a redemption as if somebody had signed in, and names the token by the list's new length:
// the third entry, at index 2, belongs to "access-3". `statusFor` relies on this numbering to find
// the scope again.
QString CrmServer::GiveToken() const {
  QUrlQuery form;
  form.addQueryItem("scope", Address() + "/user_impersonation");
  _tenant.Login.Redemptions.push_back(form);
  return QString("access-%1").arg(_tenant.Login.Redemptions.size());
}

// With three redemptions so far, "access-1" to "access-3" are refused from now on and "access-4"
// will pass. Other servers of the tenant are not affected.
void CrmServer::ExpireTokens() { _expired = _tenant.Login.Redemptions.size(); }

int CrmServer::statusFor(const QByteArray& authorization) const {
  // `sizeof` counts the literal's closing zero, hence the minus one: seven characters are cut off.
  const QByteArray token = authorization.mid(sizeof "Bearer " - 1);
  if (!authorization.startsWith("Bearer ") || !_tenant.Login.HasIssued(token)) return 401;
  // Text that is no number gives 0, which is never above `_expired`. Such a token ends in 401, and
  // `number - 1` below cannot wrap around.
  const size_t number = token.mid(sizeof "access-" - 1).toULongLong();
  if (number <= _expired) return 401;
  const QString scope = _tenant.Login.Redemptions[number - 1].queryItemValue("scope", QUrl::FullyDecoded);
  // A valid token whose scopes do not name this server's address gets 403, unlike an unknown or
  // expired one, which gets 401.
  return scope.split(' ').contains(Address() + "/user_impersonation") ? 200 : 403;
}

// The order of the checks is what tests see: the envelope's form, the record in `Calls`, the
// token, the headers, a prepared trouble, and last the operation itself.
HttpResponse CrmServer::answer(const HttpRequest& request) {
  const auto refuse = [](const Fault& fault) {
    const QByteArray detail =
        "<OrganizationServiceFault xmlns='" + QByteArray(Contracts) + "' xmlns:i='" + Instance + "'>" +
        Tag("ErrorCode", QString::number(fault.Code)) + "<ErrorDetails/>" + Tag("Message", fault.Message) +
        "<Timestamp>2026-05-04T10:20:30.1234567Z</Timestamp><InnerFault i:nil='true'/><TraceText i:nil='true'/>"
        "</OrganizationServiceFault>";
    return HttpResponse{.Status = 500,
                        .Body = "<s:Envelope xmlns:s='" + QByteArray(Soap) + "'><s:Body><s:Fault>" +
                                "<faultcode>s:Client</faultcode>" + Tag("faultstring", fault.Message) + "<detail>" +
                                detail + "</detail></s:Fault></s:Body></s:Envelope>",
                        .Headers = {{"Content-Type", "text/xml; charset=utf-8"}}};
  };
  // Worked out early but applied only after the call has been recorded.
  const int status = statusFor(request.Headers["authorization"]);
  try {
    const Node envelope = read(request.Body);
    envelope.Expect({"Header", "Body"}, Soap);
    const Node& body = envelope["Body"];
    if (body.Children.size() != 1 || body.Children[0].Namespace != Services) throw Fault{-1, "No operation."};
    const Node& content = body.Children[0];
    const QString operation = content.Name;
    // The kind stands in a different place for each operation. Anything but the two reading ones
    // is expected to carry an "entity"; if that is missing, the lookup throws before the call is
    // recorded.
    const QString kind = operation == "RetrieveMultiple" ? content["query"]["EntityName"].Text
                         : operation == "Retrieve"       ? content["entityName"].Text
                                                         : content["entity"]["LogicalName"].Text;
    const QString call = operation + ' ' + kind;
    Calls << call;
    // A body that could not be read has already ended in a fault by now, whatever its token was.
    if (status != 200) return {.Status = status};
    if (request.Headers["soapaction"] != QString("%1/IOrganizationService/%2").arg(Services, operation).toLatin1() ||
        request.Headers["content-type"] != "text/xml; charset=utf-8")
      throw Fault{-1, "The action does not fit."};

    // The iterator is used again after `perform`, which is possible because `perform` leaves
    // `_troubles` alone.
    const auto trouble = std::ranges::find(_troubles, call, &Trouble::Call);
    if (trouble != _troubles.end() && !trouble->IsDone) {
      // Copied first, since `erase` destroys the entry. Once it is gone, a repeated call goes
      // through normally.
      const HttpResponse wrong = trouble->Answer;
      _troubles.erase(trouble);
      return wrong;
    }
    // If this throws, the trouble stays in the queue and meets the next call of the same kind.
    // Otherwise its answer replaces the true one although the change is stored, like a reply lost
    // on the way.
    const QByteArray result = perform(operation, content);
    if (trouble != _troubles.end()) {
      const HttpResponse wrong = trouble->Answer;
      _troubles.erase(trouble);
      return wrong;
    }
    const QByteArray name = operation.toLatin1() + "Response";
    return {.Body = "<s:Envelope xmlns:s='" + QByteArray(Soap) + "'><s:Body><" + name + " xmlns='" + Services + "'>" +
                    result + "</" + name + "></s:Body></s:Envelope>",
            .Headers = {{"Content-Type", "text/xml; charset=utf-8"}}};
  } catch (const Fault& fault) {
    return refuse(fault);
  }
}

QByteArray CrmServer::perform(const QString& operation, const Node& content) {
  const QByteArray spaces = " xmlns:a='" + QByteArray(Contracts) + "' xmlns:i='" + Instance + "'";
  // Gives an iterator into `_records`, which a later `push_back` may invalidate, so use it at
  // once.
  const auto find = [&](const QString& kind, const QString& id) {
    const auto found =
        std::ranges::find_if(_records, [&](const CrmRecord& each) { return each.Kind == kind && each.Id == id; });
    if (found == _records.end()) throw Fault{-2147220969, kind + " With Id = " + id + " Does Not Exist"};
    return found;
  };

  if (operation == "Create" || operation == "Update") {
    content.Expect({"entity"}, Services);
    const Node& entity = content["entity"];
    entity.Expect({"Attributes", "EntityState", "FormattedValues", "Id", "KeyAttributes", "LogicalName",
                   "RelatedEntities", "RowVersion"});
    const QString id = entity["Id"].Text, kind = entity["LogicalName"].Text;
    if (operation == "Update") {
      // Works on a copy, because `write` may throw after it has set some attributes. The stored
      // record is replaced only when all of them were accepted.
      CrmRecord changed = *find(kind, id);
      write(changed, entity);
      *find(kind, id) = changed;
      return {};
    }
    // An id that is null or cannot be parsed is replaced by a new one; any other is kept as the
    // client wrote it.
    CrmRecord record{kind, QUuid(id).isNull() ? NewId() : id, {}};
    // Ids are unique across all kinds, not only within one.
    if (std::ranges::count(_records, record.Id, &CrmRecord::Id) > 0) throw Fault{-2147220937, "Duplicate key"};
    write(record, entity);
    _records.push_back(record);
    return Tag("CreateResult", record.Id);
  }

  if (operation == "Retrieve") {
    content.Expect({"entityName", "id", "columnSet"}, Services);
    // The column set is checked for its form only; the answer carries every attribute that has a
    // value.
    content["columnSet"].Expect({"AllColumns", "Columns"});
    return "<RetrieveResult" + spaces + ">" + describe(*find(content["entityName"].Text, content["id"].Text)) +
           "</RetrieveResult>";
  }

  if (operation != "RetrieveMultiple") throw Fault{-1, "Unknown operation " + operation};
  const Node& query = content["query"];
  if (query.Type != "QueryExpression" || query.TypeNamespace != Contracts) throw Fault{-1, "Not a query."};
  query.Expect(
      {"ColumnSet", "Criteria", "Distinct", "EntityName", "LinkEntities", "Orders", "PageInfo", "NoLock", "TopCount"});
  const QString kind = query["EntityName"].Text;
  if (!Kinds.contains(kind)) throw Fault{-2147217150, "The entity with a name = '" + kind + "' was not found."};
  // A nil "TopCount" means at most 5000 records. With 2 and three matches, the two that were
  // stored first are returned.
  const qsizetype most = query["TopCount"].IsNil ? 5000 : query["TopCount"].Text.toLongLong();
  QByteArray entities;
  qsizetype count = 0;
  for (const CrmRecord& record : _records)
    if (record.Kind == kind && count < most && matches(record, query["Criteria"])) {
      entities += "<a:Entity>" + describe(record) + "</a:Entity>";
      ++count;
    }
  return "<RetrieveMultipleResult" + spaces + "><a:Entities>" + entities + "</a:Entities>" + "<a:EntityName>" +
         kind.toLatin1() +
         "</a:EntityName><a:MinActiveRowVersion>-1</a:MinActiveRowVersion>"
         "<a:MoreRecords>false</a:MoreRecords><a:PagingCookie i:nil='true'/>"
         "<a:TotalRecordCount>-1</a:TotalRecordCount>"
         "<a:TotalRecordCountLimitExceeded>false</a:TotalRecordCountLimitExceeded></RetrieveMultipleResult>";
}

// Changes the record attribute by attribute and may throw in between, so callers pass one that is
// not yet in `_records`.
void CrmServer::write(CrmRecord& record, const Node& entity) const {
  if (!Kinds.contains(record.Kind)) throw Fault{-2147217150, "There is no kind " + record.Kind};
  // On a const `QMap`, `[]` returns a copy; binding it to a const reference keeps that copy alive
  // to the end of the method.
  const QMap<QString, QString>& types = Kinds[record.Kind];
  for (const Node& pair : entity["Attributes"].Children) {
    if (pair.Name != "KeyValuePairOfstringanyType") throw Fault{-1, "Not an attribute."};
    pair.Expect({"key", "value"}, Pairs);
    const QString name = pair["key"].Text;
    const Node& value = pair["value"];
    if (!types.contains(name)) throw Fault{-2147217149, record.Kind + " has no attribute " + name};
    const QString type = types[name];
    // A nil value needs no type. For a "string" or "int" it is stored as empty text, which
    // `describe` leaves out, so the attribute is cleared.
    if (!value.IsNil && (value.Type != type || value.TypeNamespace != NamespaceOf(type)))
      throw Fault{-2147220989, name + " is of the type " + type + ", not " + value.Type};
    CrmValue stored(type, value.Text);
    if (type == "EntityReference") {
      value.Expect({"Id", "KeyAttributes", "LogicalName", "Name", "RowVersion"});
      stored = {type, value["Id"].Text, value["LogicalName"].Text};
      // The target must already be stored with the same id and kind: a contact has to be created
      // before the opportunity that names it.
      if (std::ranges::none_of(
              _records, [&](const CrmRecord& each) { return each.Id == stored.Text && each.Kind == stored.Kind; }))
        throw Fault{-2147220969, stored.Kind + " With Id = " + stored.Text + " Does Not Exist"};
    } else if (type.front().isUpper()) {
      value.Expect({"Value"});
      stored.Text = value["Value"].Text;
    }
    // The text is compared in encoded form, four characters for three bytes. The default of
    // 134217728 bytes allows 134217728 / 3 * 4 = 178956968 characters.
    if (name == "documentbody" && stored.Text.size() > LargestNote / 3 * 4)
      throw Fault{-2147205623, "Attachment file size is too big."};
    record.Values[name] = stored;
  }
  // Derived from the merged record, so an update of "lastname" alone keeps the first name.
  // Trimming removes the blank when one of the two is missing. Clients cannot write "fullname", as
  // `Kinds` does not list it, but they can filter by it.
  if (record.Kind == "contact")
    record.Values["fullname"] = {"string", (record["firstname"] + ' ' + record["lastname"]).trimmed()};
}

// Collects one truth value for each condition and each nested filter, then joins them; nested
// filters are handled by recursion.
bool CrmServer::matches(const CrmRecord& record, const Node& filter) const {
  filter.Expect({"Conditions", "FilterOperator", "Filters", "IsQuickFindFilter"});
  std::vector<bool> parts;
  for (const Node& condition : filter["Conditions"].Children) {
    condition.Expect({"AttributeName", "Operator", "Values", "EntityName"});
    const QString name = condition["AttributeName"].Text, comparison = condition["Operator"].Text;
    if (name != name.toLower()) throw Fault{-2147217149, "There is no attribute " + name};
    if (condition["Values"].Children.size() != 1) throw Fault{-2147220970, comparison + " takes one value"};
    const QString wanted = condition["Values"].Children[0].Text;
    // The id is not among the values, so "contactid" of a contact is answered from `Id`. An
    // attribute that is not set compares as empty text.
    const QString value = name == record.Kind + "id" ? record.Id : record[name];
    if (comparison == "Equal")
      parts.push_back(value.compare(wanted, Qt::CaseInsensitive) == 0);
    else if (comparison == "BeginsWith")
      parts.push_back(value.startsWith(wanted, Qt::CaseInsensitive));
    else
      throw Fault{-2147220970, "This server does not know " + comparison};
  }
  for (const Node& inner : filter["Filters"].Children) parts.push_back(matches(record, inner));
  // A filter without parts lets everything through. Without this line an empty "Or" would match
  // nothing.
  if (parts.empty()) return true;
  // Every operator other than "Or" is treated as "And".
  return filter["FilterOperator"].Text == "Or" ? std::ranges::count(parts, true) > 0
                                               : std::ranges::count(parts, false) == 0;
}

// Gives only the inside of an entity. The caller's element must declare the prefixes "a" and "i",
// as `spaces` does in `perform`; "n" is declared here.
QByteArray CrmServer::describe(const CrmRecord& record) const {
  QByteArray attributes;
  const auto add = [&](const QString& name, const CrmValue& value) {
    if (value.Text.isEmpty()) return;
    QByteArray content = value.Text.toHtmlEscaped().toUtf8();
    if (value.Type == "EntityReference")
      content = "<a:Id>" + content + "</a:Id><a:KeyAttributes/><a:LogicalName>" + value.Kind.toUtf8() +
                "</a:LogicalName><a:Name i:nil='true'/><a:RowVersion i:nil='true'/>";
    else if (value.Type.front().isUpper())
      content = "<a:Value>" + content + "</a:Value>";
    // The type's prefix is declared on the value itself, so a client has to resolve it there and
    // cannot rely on a fixed prefix.
    attributes += "<a:KeyValuePairOfstringanyType><n:key>" + name.toUtf8() +
                  "</n:key><n:value i:type='q12:" + value.Type.toLatin1() + "' xmlns:q12='" +
                  NamespaceOf(value.Type).toLatin1() + "'>" + content + "</n:value></a:KeyValuePairOfstringanyType>";
  };
  for (const auto& [name, value] : record.Values.asKeyValueRange()) add(name, value);
  add(record.Kind + "id", {"guid", record.Id});
  // This is 2^53 + 1, which a double cannot hold: a client that reads it as one ends up with
  // 9007199254740992.
  add("versionnumber", {"long", "9007199254740993"});
  add("exchangerate", {"double", "1.25"});
  // These names are not in `Kinds`, so a client that sends back all it has read is refused by
  // `write`.
  for (int i = 0; i < Padding; ++i) add(QString("new_attribute%1").arg(i), {"string", "Padding, padding"});
  return "<a:Attributes xmlns:n='" + QByteArray(Pairs) + "'>" + attributes +
         "</a:Attributes><a:EntityState i:nil='true'/><a:FormattedValues/><a:Id>" + record.Id.toLatin1() +
         "</a:Id><a:KeyAttributes/><a:LogicalName>" + record.Kind.toLatin1() +
         "</a:LogicalName><a:RelatedEntities/><a:RowVersion>1</a:RowVersion>";
}

// The list is built anew for each request, so servers added later appear too. Any token the tenant
// has issued will do; neither its scope nor a server's `ExpireTokens` counts here.
CrmDirectory::CrmDirectory(Tenant& tenant) : _tenant(tenant) {
  _server.Route("/api/discovery/v1.0/Instances", [this](const HttpRequest& request) -> HttpResponse {
    // Counted before the token is checked, so refused requests are included.
    ++Requests;
    if (!_tenant.Login.HasIssued(request.Headers["authorization"].mid(sizeof "Bearer " - 1))) return {.Status = 401};
    JsonArray instances;
    for (const CrmServer& each : _servers)
      instances.push_back(JsonObject{{"Id", each.Id()},
                                     {"UniqueName", each.Name().toLower()},
                                     {"FriendlyName", each.Name()},
                                     {"State", 0},
                                     {"Url", each.Address()},
                                     {"ApiUrl", each.ApiAddress()}});
    return {.Body = PrintJson(JsonObject{{"value", instances}}), .Headers = {{"Content-Type", "application/json"}}};
  });
}

// Points the program's discovery address at this directory's own server; the nesting of the keys
// must match what the program looks up.
JsonObject CrmDirectory::Settings() const {
  const JsonObject microsoft{{"dynamicsDiscovery", _server.Address("").toString()},
                             {"clientIds", JsonObject{{"dynamics", "our-id"}}}};
  return {{"kova", JsonObject{{"accounts", JsonObject{{"microsoft", microsoft}}}}}};
}

}  // namespace Ivra::Testing
