#pragma once
#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"
#include "Ivra.DocumentConversionPlugin/PowerPoint/PowerPointReader.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::DocumentConversionPlugin {

/// Has LibreOffice draw presentations: one at a time, without a window, in a profile of our own.
class OfficeConverter : public std::enable_shared_from_this<OfficeConverter> {
 public:
  static constexpr Milliseconds TimeLimit = 3min;

  /// `pdf` appears with a page for each slide, hidden ones too, or not at all. Linked pictures are not fetched.
  Task<> ToPdfAsync(FilePath presentation, PowerPointDeck deck, FilePath pdf, Sdk::Urgency urgency);

 private:
  TurnQueue _profile;
};

}  // namespace Ivra::DocumentConversionPlugin
