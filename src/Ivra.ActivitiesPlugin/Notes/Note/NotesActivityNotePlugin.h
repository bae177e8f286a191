#pragma once
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Items/IDeletionListener.h"
#include "Ivra.Sdk/Items/ItemExtensionInfo.h"

namespace Ivra::ActivitiesPlugin {

class NotesActivityNoteExtension final : public Sdk::IItemExtension,
                                         public Sdk::IPluginItemExtension,
                                         public Sdk::IDeletionListener {
 public:
  /// In an instance's data: the author's name.
  static constexpr auto UserKey = "user";
  /// The ids of the author, and of the wall that has the note.
  static constexpr auto AuthorKey = "author";
  static constexpr auto WallKey = "wall";

  void Setup(Core::Item& item) override;
  void OnDeleted(const IItemInstance& note) override;
};

/// One note of somebody in the audience, on paper of their colour.
class NotesActivityNotePlugin final : public Sdk::IItemExtensionPlugin, public Sdk::IExportableItemPlugin {
 public:
  static constexpr auto Id = "Ivra.ActivitiesPlugin.Items.Notes.Note.NotesActivityNotePlugin";

  void Initialize(Sdk::ItemExtensionInfo& kind) override;

  QString GetInstanceExportExtension(const IItemInstance&) const override { return "jpg"; }
  int PictureSize() const override { return 600; }
  double GetInstanceAspectRatio(const InstancePage&) const override { return 1; }
  Task<> ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                             std::shared_ptr<IExportHelper> helper) override;
};

}  // namespace Ivra::ActivitiesPlugin
