#pragma once
#include "Ivra.BasePlugin/Guestbook/GuestbookExtension.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"

namespace Ivra::BasePlugin {

/// An open guestbook: its left page shows a saved page, and its right one is written on.
class GuestbookViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Background, background)
  // Where the two pages lie, in fractions of the book.
  Q_PROPERTY(QRectF leftPage READ LeftPage CONSTANT)
  Q_PROPERTY(QRectF rightPage READ RightPage CONSTANT)
  /// False in a kiosk, whose projects are never saved.
  Q_PROPERTY(bool keepsPages READ KeepsPages CONSTANT)
  IVRA_READONLY_PROPERTY(int, PageCount, pageCount, 0)
  /// Of the saved page that is shown; -1 without one.
  IVRA_READONLY_PROPERTY(int, Index, index, -1)
  /// Its ink, a `std::shared_ptr<Ink::InkStrokeContainer>`, for a `GuestbookPageView`. Null for a blank page.
  IVRA_READONLY_PROPERTY(QVariant, CurrentPage, currentPage)
  /// Only a part of the page that is shown could be read.
  IVRA_READONLY_PROPERTY(bool, IsDamaged, isDamaged, false)
  IVRA_READONLY_PROPERTY(bool, IsLoadingPage, isLoadingPage, false)
  /// Something stands on the right page.
  IVRA_READONLY_PROPERTY(bool, HasAnnotation, hasAnnotation, false)
  IVRA_COMMAND(SaveAnnotationCommand, saveAnnotationCommand)
  IVRA_COMMAND(PreviousAnnotationCommand, previousAnnotationCommand)
  IVRA_COMMAND(NextAnnotationCommand, nextAnnotationCommand)
  IVRA_COMMAND(RemovePageCommand, removePageCommand)

 public:
  static QRectF LeftPage() { return GuestbookService::LeftPage; }
  static QRectF RightPage() { return GuestbookService::RightPage; }
  static bool KeepsPages();
  bool HasPrevious() const { return Index() > 0; }
  bool HasNext() const { return Index() < PageCount() - 1; }

  /// The view's right page.
  Q_INVOKABLE void AttachInk(Ivra::Framework::UI::AnnotationSite* site);
  /// From now on the board hides that element while the item moves. It stays while somebody writes.
  Q_INVOKABLE void TreatAsPageButton(QQuickItem* element);

 private:
  void OnInitialize() override;
  void OnCleanup() override { _showing.Stop(); }

  void followInk(const std::shared_ptr<Ink::InkStrokeContainer>& writing);
  void show(int index, bool isChanged = false);
  Task<> showAsync(int index, std::stop_token run);
  Task<> saveAsync();
  Task<> removeCurrentPageAsync();
  UIActionDetails details(const QString& key, const QString& value) const;

  std::shared_ptr<GuestbookExtension> _book;
  GuestbookPages _pages;
  bool _isStale = true;  // The project may have others.
  std::shared_ptr<Ink::InkStrokeContainer> _writing;
  Subscriptions _writingChanges;
  LatestRun _showing;
};

}  // namespace Ivra::BasePlugin
