#include "Ivra.DocumentConversionPlugin/PluginRegistar.h"

#include "Ivra.DocumentConversionPlugin/Export/GuestbookExporter.h"
#include "Ivra.DocumentConversionPlugin/Export/NotesExporter.h"
#include "Ivra.DocumentConversionPlugin/Export/ProductsheetExporter.h"
#include "Ivra.DocumentConversionPlugin/Export/QuizzExporter.h"
#include "Ivra.DocumentConversionPlugin/Export/SlideshowExporter.h"
#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"

namespace Ivra::DocumentConversionPlugin {

void ConversionPlugin::Initialize(Info& info) {
  info.RegisterImporter<Sdk::ISlideshowFileImporter, SlideshowImporter>();
  info.RegisterExporter<ISlideshowFileExporter, SlideshowExporter>();
  info.RegisterExporter<IPdfExporter, SlideshowExporter>();
  info.RegisterExporter<IQuizzExporter, QuizzExporter>();
  info.RegisterExporter<INotesExporter, NotesExporter>();
  info.RegisterExporter<IGuestbookExporter, GuestbookExporter>();
  info.RegisterExporter<IProductSheetExporter, ProductsheetExporter>();
}

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) { plugins.Register<ConversionPlugin>(); }

}  // namespace Ivra::DocumentConversionPlugin
