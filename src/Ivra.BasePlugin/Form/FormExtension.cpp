#include "Ivra.BasePlugin/Form/FormExtension.h"

#include "Ivra.BasePlugin/Common/Questions.h"
#include "Ivra.BasePlugin/Form/FormReader.h"
#include "Ivra.Common/Data/NamedContent.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/CommasException.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

/// Finds what the elements name. Before they inherit: a section's picture is not that of each of its questions.
void FindContent(const Item& item, FormElement& element) {
  element.Image = ImageInfo::Of(Common::FindNamedFile(item, element.Attribute("image")));
  if (element.Kind == FormElementKind::Entry || element.Kind == FormElementKind::FormLink)
    element.SourceItem = Common::FindNamedItem(item, element.Attribute("source"));
  const bool isCompact = !element.IsContainer() && element.IsCompact();
  for (FormElement& child : element.Content) {
    FindContent(item, child);
    child.Compact = isCompact;
  }
}

bool AsksData(const FormElement& element) {
  return !element.Attribute("dataKey").isEmpty() || std::ranges::any_of(element.Content, AsksData);
}

/// The drop-downs would be empty, and nobody would know why.
Task<> CheckDataAsync(std::shared_ptr<Item> item) {
  const Resource::List files = Core::RootOf(item)->Resource()->Children;  // The project may be closed meanwhile.
  for (const auto& file : files)
    if (file->Type == ResourceType::Data && file->StoreExtension.toLower() == u".csv" &&
        Core::CommasException::IsMeantBy(co_await file->ReadLinesAsync()))
      throw FormException(Res::Format("DamagedFile.Commas", file->StoreItem->Name()));
}

Task<std::shared_ptr<const FormElement>> ImportAsync(std::shared_ptr<Item> item, std::shared_ptr<IIvraFile> file) {
  QByteArray xml;
  try {
    xml = co_await file->ReadBytesAsync();
  } catch (const Exception&) {
    throw FormException(Res::Format("Form.CannotBeRead", MessageOf(std::current_exception()), ""));
  }
  std::optional<FormElement> form = co_await RunInBackground([xml] { return ReadForm(xml); });
  if (!form) throw FormException(Res::Get("Form.MissingForm"));
  if (AsksData(*form)) co_await CheckDataAsync(item);
  FindContent(*item, *form);
  Inherit(*form);
  co_return std::make_shared<const FormElement>(*std::move(form));
}

}  // namespace

void FormExtension::Setup(Item& item) {
  item.NoRoundedCorner = true;
  item.IgnorableDataKeys = {AspectRatioKey};
}

Task<> FormExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  if (const auto definition = co_await FindQuestionsAsync(item)) {
    _form = co_await ImportAsync(item, definition);
    item->InitialAspectRatio = _form->AspectRatioValue();
  }
  _background = SideFileOf(*item, Core::DefaultMetadata::Background.Name);
  _header = SideFileOf(*item, Core::DefaultMetadata::Header.Name);
  _footer = SideFileOf(*item, Core::DefaultMetadata::Footer.Name);
}

std::shared_ptr<MetadataContainer> FormExtension::LocalAnswer(const FormElement& question) {
  auto& answer = _localAnswers[&question];
  if (!answer) answer = std::make_shared<MetadataContainer>();
  return answer;
}

}  // namespace Ivra::BasePlugin
