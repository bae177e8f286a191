#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"

namespace Ivra::Core {

class Resource;
class ValueStore;
struct ItemValuePathMatcher;
struct MetadataInfo;

/// A side file of an item, with the names that it is found by.
struct FileResource {
  std::shared_ptr<Core::Resource> Resource;
  QString MetadataName;  // What kind of side file it is: "preview".
  QString StoreName;
  QString ChildName;  // For a file in a folder's "_meta": the item that it describes, "Intro" or "1 - Intro".
};

/// The one key/value store: item metadata, the data of instances, pages and projects, settings, data rows.
///
///   "video.loop"           an own value; names match exactly first, then in any letter case
///   "*.video.loop"         written for the container and its descendants
///   "/films/*:video.loop"  written for the descendants whose identifier matches the pattern
///   "list.json"            a text written here is parsed and stored at "list"
///   "$"                    all own values
///   "$.data.7.price"       read from the top of the document of which this is a view (`GetData`)
///
/// A key may hold a plain value and have keys below it too: the plain value then lies in its member "value".
class MetadataContainer {
 public:
  using Entries = std::vector<std::pair<QString, Json>>;
  using Resolver = std::function<std::optional<QString>(const QString& name)>;

  MetadataContainer();
  /// Begins with these own values. A member with dots in its name becomes a text under that key.
  explicit MetadataContainer(JsonObject values);
  virtual ~MetadataContainer();

  // Reading never fails: a value that does not convert counts as absent.

  template <class T>
  std::optional<T> TryGetValue(const JsonKey& key) const {
    Reader<T> reader;
    walk(key.Text(), reader);
    return std::move(reader.Result);
  }

  template <class T>
  T GetValue(const JsonKey& key, T fallback = {}) const {
    return TryGetValue<T>(key).value_or(std::move(fallback));
  }

  QString GetValue(const JsonKey& key, const char* fallback) const { return GetValue<QString>(key, fallback); }

  /// The number at that key. A text such as "25%" gives that share of `reference`.
  double GetRelativeValue(const JsonKey& key, double reference, double fallback) const;

  /// Whether the container has a value at that key. In an item's metadata, inherited values count too.
  virtual bool HasValue(const JsonKey& key) const;

  // The own values as a whole.

  bool IsEmpty() const;
  /// A snapshot of the own values, as the container's owner stores them.
  JsonObject GetInternalStore() const;
  /// The keys of all plain values, in the order in which they are stored: "video.loop".
  QStringList Keys() const;
  /// The names that stand directly below that key.
  QStringList GetKeys(const JsonKey& parent = u"") const;
  /// Every plain value as text, with its key. Those written with "*." come first, and keep that in their keys.
  std::vector<std::pair<QString, QString>> GetDirectValues() const;

  /// A live view on the object at that key, or null if there is none. What is written to the view is written to this
  /// container, which raises no `ValueChanged` for it. A view whose object is removed here keeps the last values.
  std::shared_ptr<MetadataContainer> GetData(const JsonKey& key) const;
  /// A copy of the container's own values, and of those written with "*.".
  std::shared_ptr<MetadataContainer> Copy() const;
  /// A copy of the own values with the "{placeholders}" in their texts replaced. Null where there are no values.
  std::shared_ptr<MetadataContainer> GetTransformed(const Resolver& resolver) const;

  // The following writes set `Modified` and raise `ValueChanged`.

  /// Writes a value. Null removes the one that is there, and an object is merged into one that is there. Throws for a
  /// malformed pattern or ".json" text, and then changes nothing.
  template <class T>
  void SetValue(const JsonKey& key, const T& value) {
    setValue(key.Text().toString(), ToJson(value));
  }

  /// `SetValue`, but only where that makes a difference; tells whether it did. For what a view writes by itself, so
  /// that opening an item does not mark a saved project as modified.
  template <class T>
  bool ChangeValue(const JsonKey& key, const T& value) {
    const Json wanted = ToJson(value);
    if (holds(key.Text(), wanted)) return false;
    setValue(key.Text().toString(), wanted);
    return true;
  }

  /// Writes a plain value that has further keys below it: those of the object `details`.
  void SetValue(const JsonKey& key, const Json& value, const Json& details);
  /// Removes the value at that key, and the objects above it that are left empty.
  void Remove(const JsonKey& key);
  /// Raises `ValueChanged` without a key: anything may have changed.
  void Invalidate() { notify({}); }

  // The following writes neither set `Modified` nor raise `ValueChanged`.

  void AddInitialValue(const JsonKey& key, const Json& value) { write(key.Text(), value); }
  virtual void AddInitialValues(const Entries& entries);

  /// Replaces the own values by the content of a metadata file, whose members "*" and "/pattern" go to their places.
  /// Throws for a malformed pattern, and then changes nothing.
  virtual void SetJsonObject(JsonObject content);
  /// An empty text clears everything; one that is no JSON object is ignored.
  void SetJsonObject(const QString& text);

  /// Replaces the own values by rows under "data.<first cell>.<column>". The first line names the columns.
  void SetCsvData(const QStringList& lines, const QString& separator);

  /// Adds the other container's values as `JsonObject::Merge` does, also those written with "*.". With `override`, they
  /// win over values that are here already.
  void Merge(const MetadataContainer& other, bool override);
  /// Adds the other container's values, also those written with "*.", where there are none of that name in any letter
  /// case. Objects are filled up; a list stays as it is.
  void AddMissing(const MetadataContainer& defaults);
  /// Exchanges all values for those of `source`, or for none. The side files stay.
  void Reset(const MetadataContainer* source = nullptr);

  // Side files. Names match as `IsSameName` has it.

  void AddFileResource(FileResource file) { _fileResources.push_back(std::move(file)); }
  bool HasFileResources() const { return !_fileResources.empty(); }
  const std::vector<FileResource>& GetFileResources() const { return _fileResources; }
  /// The first side file of that kind ("preview") or with that file name; null if there is none.
  std::shared_ptr<Resource> GetFileResource(const QString& name) const;
  std::shared_ptr<Resource> GetFileResource(const MetadataInfo& kind) const;

  /// Raised after a value was written, with its key as the writer gave it. An empty key says that anything may have
  /// changed.
  Event<QString> ValueChanged;
  /// Whether something was written since the owner has last set this to false. Only the owner does that.
  bool Modified = false;

 protected:
  /// A reader of one key. It is offered the values that the key has, the nearest first, until it takes one.
  struct Visitor {
    virtual bool Take(const Json& value) = 0;

   protected:
    ~Visitor() = default;
  };

  /// Offers the values that count after the own ones. Tells whether the visitor has taken one.
  virtual bool walkInherited(QStringView key, Visitor& visitor) const;
  virtual std::shared_ptr<Resource> inheritedFileResource(const QString& /*metadataName*/) const { return nullptr; }
  virtual void setValue(const QString& key, const Json& value);

  /// Offers the values that this container's patterns assign to the item of that identifier.
  bool walkPathAssigned(QStringView key, const QString& itemId, Visitor& visitor) const;
  static bool isSameName(const QString& a, const QString& b);

 private:
  template <class T>
  struct Reader final : Visitor {
    bool Take(const Json& value) override {
      Result = TryFromJson<T>(readsObjects(static_cast<T*>(nullptr)) ? value : directValue(value));
      return Result.has_value();
    }
    std::optional<T> Result;
  };

  template <class T>
  static constexpr bool readsObjects(T*) {
    return Framework::JsonRecord<T> || Framework::JsonMap<T> || std::same_as<T, Json> || std::same_as<T, JsonObject>;
  }
  template <class T>
  static constexpr bool readsObjects(std::optional<T>*) {
    return readsObjects(static_cast<T*>(nullptr));
  }
  static const Json& directValue(const Json& value);

  bool walk(QStringView key, Visitor& visitor) const;
  /// Whether that is the own value of a plain key. Null stands for none.
  bool holds(QStringView key, const Json& value) const;
  void write(QStringView key, const Json& value);
  void replaceOwnValues(JsonObject values);
  void notify(const QString& key);

  std::shared_ptr<ValueStore> _values;  // Never null. Shared with the views that `GetData` made.
  std::vector<ItemValuePathMatcher> _pathAssigned;
  std::vector<FileResource> _fileResources;
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::MetadataContainer;
}
