#pragma once
#include "Ivra.BasePlugin/Quizz/Model/Quizz.h"
#include "Ivra.Framework/Core/Exceptions.h"

// Both work on any thread, and touch nothing outside of their arguments.
namespace Ivra::BasePlugin::QuizzSerializer {

/// Where the file stops being a quiz, and why. The message is for users.
class QuizzException : public Exception {
 public:
  using Exception::Exception;
};

/// Reads a quiz in whatever character set its bytes declare. Throws a `QuizzException` for what is none.
Quizz Deserialize(const QByteArray& xml);

/// Writes what `Deserialize` reads. Throws where an answer is poorer than the element that it should stand in.
QByteArray Serialize(const Quizz& quizz);

}  // namespace Ivra::BasePlugin::QuizzSerializer
