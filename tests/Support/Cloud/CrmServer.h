#pragma once
#include <deque>

#include "Support/Cloud/Tenant.h"

namespace Ivra::Testing {

/// A value as the CRM keeps it: a type of its schema ("string", "int", "Money"…) and its text. A reference's text is
/// the other record's id, and `Kind` that record's kind.
struct CrmValue {
  QString Type;
  QString Text;
  QString Kind = {};

  CrmValue() = default;
  CrmValue(const char* text) : Type("string"), Text(QString::fromUtf8(text)) {}
  CrmValue(QString type, QString text, QString kind = {})
      : Type(std::move(type)), Text(std::move(text)), Kind(std::move(kind)) {}
};

struct CrmRecord {
  QString Kind;
  QString Id;
  QMap<QString, CrmValue> Values;

  QString operator[](const QString& name) const { return Values.value(name).Text; }
};

/// One CRM of a `Tenant`, on loopback, as strict as the real service: it reads requests by their namespaces, and
/// refuses elements out of order, attributes that a kind has not or of another type, and tokens for another CRM.
class CrmServer {
 public:
  CrmServer(Tenant& tenant, QString name);

  const QString& Id() const { return _id; }
  const QString& Name() const { return _name; }
  /// Where people use it, and what its tokens are for. Its API has another port.
  QString Address() const { return _site.Address("").toString(); }
  QString ApiAddress() const { return _api.Address("").toString(); }

  /// Gives the new record's id.
  QString Add(const QString& kind, QMap<QString, CrmValue> values);
  std::vector<CrmRecord> RecordsOf(const QString& kind) const;
  /// The operations that arrived, also those that were refused: "Create contact".
  QStringList Calls;

  /// The next call of that kind ("Create annotation") gets this answer. With `isDone` the record is stored before.
  void Spoil(const QString& call, HttpResponse answer, bool isDone = false);
  /// A token for this CRM, as somebody gets who signs in.
  QString GiveToken() const;
  /// Tokens that were given out until now are no longer accepted.
  void ExpireTokens();
  qsizetype LargestNote = 128 << 20;
  /// Every answer carries so many further attributes.
  int Padding = 0;

 private:
  struct Node;
  struct Fault;
  struct Trouble {
    QString Call;
    HttpResponse Answer;
    bool IsDone;
  };

  static Node read(const QByteArray& document);
  HttpResponse answer(const HttpRequest& request);
  int statusFor(const QByteArray& authorization) const;
  QByteArray perform(const QString& operation, const Node& content);
  void write(CrmRecord& record, const Node& entity) const;
  bool matches(const CrmRecord& record, const Node& filter) const;
  QByteArray describe(const CrmRecord& record) const;

  Tenant& _tenant;
  const QString _name;
  const QString _id;
  HttpServer _site;
  HttpServer _api;
  std::vector<CrmRecord> _records;
  std::deque<Trouble> _troubles;
  size_t _expired = 0;
};

/// Tells whoever is signed in which CRMs there are.
class CrmDirectory {
 public:
  explicit CrmDirectory(Tenant& tenant);

  CrmServer& Add(const QString& name) { return _servers.emplace_back(_tenant, name); }
  /// What the program needs beside the tenant's own settings.
  JsonObject Settings() const;

  int Requests = 0;

 private:
  Tenant& _tenant;
  HttpServer _server;
  std::deque<CrmServer> _servers;
};

}  // namespace Ivra::Testing
