#include "Ivra.BasePlugin/Quizz/Model/QuizzSerializer.h"

#include <QXmlStreamReader>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin::QuizzSerializer {
namespace {

constexpr auto schemaInstances = "http://www.w3.org/2001/XMLSchema-instance";

// What stands in the attributes of each element, in the order in which they are written. `Record` may be constant.

template <class Record, class Type>
concept Either = std::derived_from<std::remove_const_t<Record>, Type>;

void attributesOf(Either<Quizz> auto& quizz, auto&& field) {
  field("label", quizz.Label);
  field("color", quizz.Color);
  field("textColor", quizz.TextColor);
}
void attributesOf(Either<QuizzSection> auto& section, auto&& field) { field("id", section.Id); }
void attributesOf(Either<QuizzInfo> auto& info, auto&& field) {
  field("id", info.Id);
  field("label", info.Label);
  field("valueKey", info.ValueKey);
}
void attributesOf(Either<QuizzAnswer> auto& answer, auto&& field) {
  field("id", answer.Id);
  field("nextPageId", answer.NextPageId);
  field("label", answer.LabelAttribute);
  field("score", answer.Score);
  if (answer.Type >= AnswerTypeChoices::imageAnswer) field("visual", answer.Visual);
  if (answer.Type >= AnswerTypeChoices::visualAnswer) field("visualChecked", answer.VisualChecked);
}
void attributesOf(Either<ScoreResult> auto& result, auto&& field) {
  field("scoreMax", result.ScoreMax);
  field("title", result.Title);
  field("sideVisual", result.SideVisual);
  field("document", result.Document);
}
template <Either<QuizzPageBase> Page>
void attributesOf(Page& page, auto&& field) {
  field("id", page.Id);
  field("nextPageId", page.NextPageId);
  field("sectionId", page.SectionId);
  field("label", page.Label);
  field("text", page.Label);  // Another name of the same.
  field("visual", page.Visual);
  field("link", page.Link);
  field("linkVisual", page.LinkVisual);
  field("sideVisual", page.SideVisual);
  field("loopSideVisual", page.LoopSideVisual);
  field("valueKey", page.ValueKey);
  if constexpr (Either<Page, QuizzQuestionPage>) {
    field("allowMultiple", page.AllowMultiple);
  } else if constexpr (Either<Page, QuizzDocumentPage>) {
    field("document", page.Document);
  } else if constexpr (Either<Page, QuizzImageSliderPage>) {
    field("leftVisual", page.LeftVisual);
    field("leftLabel", page.LeftLabel);
    field("rightVisual", page.RightVisual);
    field("rightLabel", page.RightLabel);
    field("stepQuantity", page.StepQuantity);
    field("default", page.Default);
    field("hideImageDecorations", page.HideImageDecorations);
  } else if constexpr (Either<Page, QuizzNumericSliderPage>) {
    field("min", page.Min);
    field("max", page.Max);
    field("minLabel", page.MinLabel);
    field("maxLabel", page.MaxLabel);
    field("default", page.Default);
    field("format", page.Format);
    field("stepSize", page.StepSize);
    field("stepName", page.StepName);
  } else if constexpr (Either<Page, QuizzOrderPage>) {
    field("answerNumber", page.AnswerNumber);
  } else if constexpr (Either<Page, QuizzLabelSliderPage>) {
    field("default", page.Default);
    field("format", page.Format);
    field("stepName", page.StepName);
  } else if constexpr (Either<Page, QuizzVideoPage>) {
    field("content", page.Content);
    field("disableSkip", page.DisableSkip);
    field("endAction", page.EndAction);
  }
}

/// What stands between the tags of an element; null for one whose text says nothing.
auto* textOf(auto& record) {
  using Record = std::remove_const_t<std::remove_reference_t<decltype(record)>>;
  if constexpr (std::same_as<Record, QuizzSection>)
    return &record.Name;
  else if constexpr (std::same_as<Record, QuizzAnswer>)
    return &record.LabelContent;
  else if constexpr (std::same_as<Record, ScoreResult>)
    return &record.Content;
  else
    return static_cast<QString*>(nullptr);
}

struct PageElement {
  const char* Name;
  AnyQuizzPage Empty;
  /// The page's own type, as the schema calls it.
  const char* Type;
};
/// In the order of the variant.
const std::array<PageElement, std::variant_size_v<AnyQuizzPage>>& pageElements() {
  static const std::array<PageElement, std::variant_size_v<AnyQuizzPage>> elements{{
      {"page", QuizzPage(), "QuizzPage"},
      {"infoPage", QuizzInfoPage(), "QuizzInfoPage"},
      {"questionPage", QuizzQuestionPage(), "QuizzQuestionPage"},
      {"documentPage", QuizzDocumentPage(), "QuizzDocumentPage"},
      {"imageSliderPage", QuizzImageSliderPage(), "QuizzImageSliderPage"},
      {"numericSliderPage", QuizzNumericSliderPage(), "QuizzNumericSliderPage"},
      {"summaryPage", QuizzSummaryPage(), "QuizzSummaryPage"},
      {"openSummaryPage", QuizzOpenSummaryPage(), "QuizzOpenSummaryPage"},
      {"orderPage", QuizzOrderPage(), "QuizzOrderPage"},
      {"labelSliderPage", QuizzLabelSliderPage(), "QuizzLabelSliderPage"},
      {"videoPage", QuizzVideoPage(), "QuizzVideoPage"},
      {"scoresResultPage", QuizzScoresResultPage(), "QuizzScoresResultPage"},
  }};
  return elements;
}

/// By the exact name.
std::optional<AnswerTypeChoices> answerTypeOf(QStringView name) {
  const auto type = ParseEnum<AnswerTypeChoices>(name);
  return type && name == NameOf(*type) ? type : std::nullopt;
}

class Reader {
 public:
  explicit Reader(const QByteArray& bytes) : _xml(bytes) {
    _xml.addExtraNamespaceDeclaration({"xsi", schemaInstances});  // Authors write `xsi:type` without declaring it.
  }

  Quizz Read() {
    Quizz quizz;
    if (_xml.readNextStartElement()) {
      if (isCalled(u"quizz") && !isNil())
        readQuizz(quizz);
      else
        _xml.raiseError(Res::Format("Quiz.NotExpected", currentElement()));
    }
    while (!_xml.atEnd()) _xml.readNext();  // What follows the root counts too.
    if (_xml.hasError())
      throw QuizzException(Res::Format("Quiz.CannotBeRead", _xml.lineNumber(), _xml.columnNumber()) + "\n" +
                           _xml.errorString());
    return quizz;
  }

 private:
  bool isCalled(QStringView name) const { return _xml.namespaceUri().isEmpty() && _xml.name() == name; }
  bool isNil() const {
    const QString nil = _xml.attributes().value(schemaInstances, "nil").trimmed().toString();
    return nil == u"true" || nil == u"1";
  }
  QString currentElement() const { return QString("<%1 xmlns='%2'>").arg(_xml.name(), _xml.namespaceUri()); }

  void readQuizz(Quizz& quizz) {
    checkType("Quizz");
    readAttributes(quizz);
    readChildren(quizz, [&] {
      if (isCalled(u"sections") && !isNil())
        readEach([&] { return isCalled(u"section") && (isNil() ? skip() : readInto(quizz.Sections, "QuizzSection")); });
      else if (isCalled(u"pages") && !isNil())
        readEach([&] { return readPage(quizz.Pages); });
      else
        return false;
      return true;
    });
  }

  bool readPage(std::vector<AnyQuizzPage>& pages) {
    const auto known =
        std::ranges::find_if(pageElements(), [this](const PageElement& e) { return isCalled(QString(e.Name)); });
    if (known == pageElements().end()) return false;
    if (isNil()) return skip();
    checkType(known->Type);
    std::visit([this](auto& page) { readPageContent(page); }, pages.emplace_back(known->Empty));
    return true;
  }

  template <class Page>
  void readPageContent(Page& page) {
    readAttributes(page);
    readChildren(page, [&] {
      if constexpr (std::same_as<Page, QuizzInfoPage>)
        return isCalled(u"info") && readInto(page.Infos, "QuizzInfo");
      else if constexpr (std::same_as<Page, QuizzScoresResultPage>)
        return isCalled(u"scoreResult") && readInto(page.Results, "ScoreResult");
      else if constexpr (std::same_as<Page, QuizzQuestionPage>)
        return _xml.namespaceUri().isEmpty() && readAnswer(page.Answers, answerTypeOf(_xml.name()));
      else if constexpr (requires { page.Answers; })
        return isCalled(u"answer") && readAnswer(page.Answers, AnswerTypeChoices::answer);
      else
        return false;
    });
  }

  bool readAnswer(QuizzAnswers& answers, std::optional<AnswerTypeChoices> element) {
    if (!element) return false;
    QuizzAnswer& answer = answers.emplace_back();
    answer.Element = answer.Type = *element;
    const QString named = _xml.attributes().value(schemaInstances, "type").trimmed().toString();
    if (const auto type = answerTypeOf(named); type && *type > *element)
      answer.Type = *type;
    else
      checkType(NameOf(*element));
    readRecord(answer);
    return true;
  }

  template <class Record>
  bool readInto(std::vector<Record>& records, const char* type) {
    checkType(type);
    readRecord(records.emplace_back());
    return true;
  }
  void readRecord(auto& record) {
    readAttributes(record);
    readChildren(record, [] { return false; });
  }

  /// An element may say of which type it is, but only the truth.
  void checkType(const QString& expected) {
    const QString named = _xml.attributes().value(schemaInstances, "type").trimmed().toString();
    if (named.isEmpty() || named == expected) return;
    QString nameSpace;
    for (const QXmlStreamNamespaceDeclaration& declared : _xml.namespaceDeclarations())
      if (declared.prefix() == named.section(':', 0, -2)) nameSpace = declared.namespaceUri().toString();
    _xml.raiseError(Res::Format("Quiz.UnknownType", named.section(':', -1), nameSpace, currentElement()));
  }

  /// In the order of the document: of two names of one field, the last counts.
  void readAttributes(auto& record) {
    for (const QXmlStreamAttribute& attribute : _xml.attributes()) {
      if (!attribute.namespaceUri().isEmpty()) continue;
      attributesOf(record, [&](const char* name, auto& field) {
        if (attribute.name() == QLatin1String(name)) convert(attribute.value(), field);
      });
    }
  }
  void convert(QStringView text, QString& field) { field = text.isEmpty() ? QString("") : text.toString(); }
  void convert(QStringView text, bool& field) {
    const QStringView word = text.trimmed();
    field = word == u"true" || word == u"1";
    if (!field && word != u"false" && word != u"0") _xml.raiseError(Res::Format("Quiz.InvalidValue", text, "Boolean"));
  }
  void convert(QStringView text, int& field) {
    bool isNumber = false;
    field = text.trimmed().toInt(&isNumber);
    if (!isNumber) _xml.raiseError(Res::Format("Quiz.InvalidValue", text, "Int32"));
  }
  void convert(QStringView text, VideoEndAction& field) {
    const QStringView word = text.trimmed();
    field = VideoEndAction::Nothing;
    Framework::ForEachEnumName<VideoEndAction>([&](VideoEndAction action, QLatin1String name) {
      if (word == name || word == QString::number(static_cast<int>(action))) field = action;
    });
  }

  /// Reads up to the element's end. `readChild` says whether it has read the child at which the reader stands; one that
  /// it doesn't know is skipped. Of several texts with something between them, the last counts.
  template <class Record>
  void readChildren(Record& record, auto readChild) {
    QString* const text = textOf(record);
    const bool keepsSpace = _xml.attributes().value("xml:space") == u"preserve";
    std::optional<QString> run;
    const auto endRun = [&] {
      if (!run || !text) return;
      *text = *std::exchange(run, {});
      if constexpr (std::same_as<Record, ScoreResult>) text->remove('\t');
    };
    while (!_xml.atEnd()) {
      switch (_xml.readNext()) {
        case QXmlStreamReader::EndElement:
          return endRun();
        case QXmlStreamReader::StartElement:
          endRun();
          if (!readChild()) _xml.skipCurrentElement();
          break;
        case QXmlStreamReader::Characters:
          // What only indents the markup is no text.
          if (run || keepsSpace || !_xml.isWhitespace() || _xml.isCDATA())
            run = run.value_or("") + _xml.text().toString();
          break;
        case QXmlStreamReader::Comment:
        case QXmlStreamReader::ProcessingInstruction:
          endRun();
          break;
        default:
          break;
      }
    }
  }
  void readEach(auto readChild) {
    while (_xml.readNextStartElement())
      if (!readChild()) _xml.skipCurrentElement();
  }
  bool skip() {
    _xml.skipCurrentElement();
    return true;
  }

  QXmlStreamReader _xml;
};

class Writer {
 public:
  QByteArray Write(const Quizz& quizz) {
    _xml.writeStartDocument();
    _xml.writeStartElement("quizz");
    writeAttributes(quizz);
    writeList("sections", quizz.Sections, [this](const QuizzSection& section) { writeRecord("section", section); });
    writeList("pages", quizz.Pages, [this](const AnyQuizzPage& page) {
      std::visit([&](const auto& p) { writePage(pageElements()[page.index()].Name, p); }, page);
    });
    _xml.writeEndElement();
    _xml.writeEndDocument();
    return _bytes;
  }

 private:
  void writeList(const QString& name, const auto& entries, auto write) {
    _xml.writeStartElement(name);
    for (const auto& entry : entries) write(entry);
    _xml.writeEndElement();
  }

  void writePage(const QString& name, const auto& page) {
    _xml.writeStartElement(name);
    writeAttributes(page);
    if constexpr (requires { page.Infos; })
      for (const QuizzInfo& info : page.Infos) writeRecord("info", info);
    if constexpr (requires { page.Results; })
      for (const ScoreResult& result : page.Results) writeRecord("scoreResult", result);
    if constexpr (requires { page.Answers; })
      for (const QuizzAnswer& answer : page.Answers) writeAnswer(answer);
    _xml.writeEndElement();
  }

  void writeAnswer(const QuizzAnswer& answer) {
    if (answer.Type < answer.Element)
      throw InvalidOperationException("The answer " + answer.ExportName() + " has no picture to write.");
    writeRecord(NameOf(answer.Element), answer, answer.Type == answer.Element ? QString() : NameOf(answer.Type));
  }

  void writeRecord(const QString& name, const auto& record, const QString& type = {}) {
    _xml.writeStartElement(name);
    if (!type.isEmpty()) _xml.writeAttribute(schemaInstances, "type", type);
    writeAttributes(record);
    if (const QString* text = textOf(record); text && !text->isNull()) _xml.writeCharacters(*text);
    _xml.writeEndElement();
  }

  void writeAttributes(const auto& record) {
    attributesOf(record, [this]<class Field>(const char* name, const Field& field) {
      if constexpr (std::same_as<Field, QString>) {
        if (!field.isNull()) _xml.writeAttribute(name, field);
      } else if constexpr (std::same_as<Field, bool>) {
        _xml.writeAttribute(name, field ? "true" : "false");
      } else if constexpr (std::same_as<Field, int>) {
        _xml.writeAttribute(name, QString::number(field));
      } else {
        _xml.writeAttribute(name, NameOf(field));
      }
    });
  }

  QByteArray _bytes;
  QXmlStreamWriter _xml{&_bytes};
};

}  // namespace

Quizz Deserialize(const QByteArray& xml) { return Reader(xml).Read(); }

QByteArray Serialize(const Quizz& quizz) { return Writer().Write(quizz); }

}  // namespace Ivra::BasePlugin::QuizzSerializer
