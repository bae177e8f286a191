#include "Ivra.Core/Resources/DamagedFile.h"

#include "Ivra.Core/Resources/CommasException.h"
#include "Ivra.Framework/Core/Json/JsonSyntaxException.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core {

QString DamagedFile::Message() const {
  try {
    std::rethrow_exception(Failure);
  } catch (const Framework::JsonSyntaxException& wrong) {
    return Res::Format("DamagedFile.At", Path, wrong.Line, wrong.Column);
  } catch (const CommasException&) {
    return Res::Format("DamagedFile.Commas", Path);
  } catch (const std::exception&) {
    return Res::Format("DamagedFile", Path);
  }
}

}  // namespace Ivra::Core
