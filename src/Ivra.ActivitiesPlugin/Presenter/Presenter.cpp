#include "Ivra.ActivitiesPlugin/Presenter/Presenter.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Services/IRenderService.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr Logger logger{"Presenter"};

/// The first where the id is no number, as while all slides are shown.
int currentPageOf(const IWorkspaceItemInstance& instance) { return instance.CurrentPageId().toInt(); }

}  // namespace

Presenter::Presenter(std::weak_ptr<const Sdk::ActivityBase> activity, std::shared_ptr<Sdk::IActivitySession> session,
                     std::shared_ptr<Sdk::IUser> user, std::shared_ptr<IWorkspaceItemInstance> instance, int renderSize)
    : _activity(std::move(activity)),
      _session(std::move(session)),
      _user(std::move(user)),
      _instance(std::move(instance)),
      _renderSize(renderSize),
      _pageCount(std::max(1, _instance->Data().GetValue(ItemDataKeys::PageCount, 1))),
      _page(std::clamp(currentPageOf(*_instance), 0, _pageCount - 1)) {}

PresenterStartDataArgs Presenter::StartArgs() const { return {DataArgs(), _pageCount, _page}; }

void Presenter::Start() {
  _isPresenting = true;
  _instance->Data().SetValue(ControlledByKey, _user->Name());
  _instance->StartRemoteControl(_user->Theme());
}

void Presenter::Stop() {
  if (!std::exchange(_isPresenting, false)) return;
  _instance->StopRemoteControl();
  _instance->Data().Remove(ControlledByKey);
}

// Its pages.

std::shared_ptr<IItemInstancePage> Presenter::pageOf(int page) const {
  return _instance->Instance()->GetOrCreatePage(QString::number(page));
}

void Presenter::turnTo(int page) {
  _page = page;
  if (const QString id = QString::number(page); _instance->CurrentPageId() != id) _instance->ChangeCurrentPage(id);
}

Task<> Presenter::SendFirstRendersAsync() {
  const auto self = shared_from_this();
  if (std::exchange(_hasSentFirst, true)) co_return;
  const int first = _page;
  for (const int page : {first, first + 1, first - 1})
    if (_isPresenting && !_hasFailed && hasPage(page)) co_await sendPageAsync(page);
}

/// Ends once the picture is drawn; it goes its way by itself.
Task<> Presenter::sendPageAsync(int page) {
  const auto self = shared_from_this();
  const auto fail = [self](const SafeCheckExceptionArgs&) {
    if (!std::exchange(self->_hasFailed, true)) self->Failed.Raise();
  };
  const auto draw = [self, page] { return Resolve<IRenderService>()->RenderPageAsync(self->pageOf(page), {}); };
  const QImage picture = co_await Safe::Check(draw, "SendPageAsync").OnException(fail).RunAsync();
  if (!_hasFailed && _isPresenting)
    Safe::Check([self, picture, page] { return self->uploadAsync(picture, page); }, "SendPageAsync")
        .OnException(fail)
        .RunAndForget();
}

Task<> Presenter::uploadAsync(QImage picture, int page) {
  const auto self = shared_from_this();
  if (picture.isNull()) throw InvalidOperationException("Image is null");
  const bool hasRoundCorners = !_instance->Item()->NoRoundedCorner;
  const auto file = co_await _session->UploadImageAsync(picture, {}, _renderSize, /*asPng=*/hasRoundCorners);
  if (!file || !file->Success())
    throw InvalidOperationException("Failed to upload image : " + (file ? file->ErrorMessage() : QString()));
  const PageArgs told{co_await file->GetUriAsync(), file->FileId(), page};
  const auto activity = _activity.lock();
  if (activity && !co_await _session->BroadcastToAsync(*activity, *_user, "presenterPage", told))
    logger.Warn("Failed to notify file has been updated");
}

// What its presenter does.

Task<> Presenter::UpdatePageAsync(PresenterPageDataArgs data) {
  const auto self = shared_from_this();
  if (data.NewPage && !hasPage(*data.NewPage)) data.NewPage.reset();
  const bool isFree = !_updating.IsHeld();
  if (isFree && data.NewPage && _isPresenting) turnTo(*data.NewPage);  // In this very frame.

  {
    const auto hold = co_await _updating.LockAsync();
    if (!_isPresenting) co_return;
    if (data.NewPage && !isFree) turnTo(*data.NewPage);
    co_await drawAsync(std::move(data.Strokes));
    co_await eraseAsync(std::move(data.DeletedStrokes));
  }
  if (data.NewPage && data.NeedsUpload.value_or(false)) co_await sendPageAsync(*data.NewPage);
}

/// On the page that the phone shows.
Task<> Presenter::drawAsync(std::vector<PresenterStroke> strokes) {
  const auto self = shared_from_this();
  std::vector<Ink::InkStroke> ink;
  QStringList ids;
  for (const PresenterStroke& stroke : strokes) {
    if (stroke.Id.isEmpty() || _strokes.contains(stroke.Id) || ids.contains(stroke.Id)) continue;
    if (const auto drawn = stroke.ToInk()) {
      ink.push_back(*drawn);
      ids << stroke.Id;
    }
  }
  if (ink.empty()) co_return;
  const auto annotation = pageOf(_page)->Annotation();
  const std::vector<Ink::StrokeId> drawn = co_await annotation->AddStrokesAsync(std::move(ink));
  for (size_t i = 0; i < drawn.size(); ++i) _strokes.insert(ids[qsizetype(i)], {annotation, drawn[i]});
}

Task<> Presenter::eraseAsync(std::vector<StrokeReference> strokes) {
  const auto self = shared_from_this();
  for (const StrokeReference& stroke : strokes) {
    const Drawn drawn = _strokes.take(stroke.Id);
    if (drawn.Annotation) co_await drawn.Annotation->RemoveStrokesAsync({drawn.Stroke});
  }
}

}  // namespace Ivra::ActivitiesPlugin
