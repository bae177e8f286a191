#include "Ivra.HelixPlugin3D/Scenes/Internal/ShaderProgram.h"

#include <QFile>
#include <QRegularExpression>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::HelixPlugin3D {
namespace {

QString toText(std::string_view text) { return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size())); }

QByteArray readShader(const QString& name) {
  QFile file(QString(":/Ivra/HelixPlugin3D/Shaders/%1.glsl").arg(name));
  if (!file.open(QFile::ReadOnly)) throw NotSupportedException("There is no shader " + name + ".");
  static const QRegularExpression include(R"(#include "(\w+)\.glsl")");
  QString source = QString::fromUtf8(file.readAll());
  for (auto match = include.match(source); match.hasMatch(); match = include.match(source))
    source.replace(match.capturedStart(), match.capturedLength(), QString::fromUtf8(readShader(match.captured(1))));
  return source.toUtf8();
}

/// The shader's or program's log, by the pair of functions that reads it.
QString logOf(GLuint object, decltype(&glGetShaderiv) getSize, decltype(&glGetShaderInfoLog) getLog) {
  GLint size = 0;
  getSize(object, GL_INFO_LOG_LENGTH, &size);
  QByteArray log(size, 0);
  if (size > 0) getLog(object, size, nullptr, log.data());
  return QString::fromUtf8(log.constData()).trimmed();
}

GLuint compile(const QString& name, const HelixLogger& logger) {
  const QByteArray source = "#version 330 core\n" + readShader(name);
  const GLuint shader = glCreateShader(name.startsWith("VS") ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER);
  const char* text = source.constData();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  if (const QString log = logOf(shader, glGetShaderiv, glGetShaderInfoLog); !log.isEmpty())
    logger.Log(HelixLogLevel::Warning, name + ": " + log);
  return shader;
}

GLenum toFactor(BlendFactor factor) {
  switch (factor) {
    case BlendFactor::Zero:
      return GL_ZERO;
    case BlendFactor::One:
      return GL_ONE;
    case BlendFactor::SourceAlpha:
      return GL_SRC_ALPHA;
    case BlendFactor::InverseSourceAlpha:
      return GL_ONE_MINUS_SRC_ALPHA;
    case BlendFactor::DestinationAlpha:
      return GL_DST_ALPHA;
  }
  Q_UNREACHABLE();
}

GLenum toFunction(Comparison comparison) {
  switch (comparison) {
    case Comparison::Never:
      return GL_NEVER;
    case Comparison::Less:
      return GL_LESS;
    case Comparison::Equal:
      return GL_EQUAL;
    case Comparison::LessEqual:
      return GL_LEQUAL;
    case Comparison::Greater:
      return GL_GREATER;
    case Comparison::NotEqual:
      return GL_NOTEQUAL;
    case Comparison::Always:
      return GL_ALWAYS;
  }
  Q_UNREACHABLE();
}

void setEnabled(GLenum capability, bool isOn) { isOn ? glEnable(capability) : glDisable(capability); }

void apply(const BlendState& state) {
  for (const GLuint target : {0, 1}) {
    const BlendState::Target& blend = target == 1 && state.IsIndependent ? state.Second : state.First;
    blend.IsOn ? glEnablei(GL_BLEND, target) : glDisablei(GL_BLEND, target);
    glBlendFuncSeparatei(target, toFactor(blend.SourceColor), toFactor(blend.DestinationColor),
                         toFactor(blend.SourceAlpha), toFactor(blend.DestinationAlpha));
    glColorMaski(target, blend.WritesColor, blend.WritesColor, blend.WritesColor, blend.WritesAlpha);
  }
}

void apply(const DepthStencilState& state) {
  setEnabled(GL_DEPTH_TEST, state.IsTested);
  glDepthMask(state.IsWritten);
  glDepthFunc(toFunction(state.Depth));
}

}  // namespace

ShaderProgram::ShaderProgram(const ShaderPass& pass, const HelixLogger& logger)
    : _pass(pass), _program(glCreateProgram()) {
  try {
    for (const std::string_view name : pass.Shaders) {
      const GLuint shader = compile(toText(name), logger);
      glAttachShader(_program, shader);
      glDeleteShader(shader);  // It goes with the program.
    }
    glLinkProgram(_program);
    GLint isLinked = 0;
    glGetProgramiv(_program, GL_LINK_STATUS, &isLinked);
    if (!isLinked) throw NotSupportedException(logOf(_program, glGetProgramiv, glGetProgramInfoLog));
  } catch (const Exception& failure) {
    glDeleteProgram(_program);
    throw NotSupportedException(QString("The pass \"%1\" cannot be drawn: %2").arg(toText(pass.Name), failure.what()));
  }
}

// None of the passes that have shaders uses the stencil.
void ShaderProgram::Use() const {
  glUseProgram(_program);
  if (_pass.Blend) apply(*_pass.Blend);
  if (_pass.DepthStencil) apply(*_pass.DepthStencil);
  setEnabled(GL_DEPTH_CLAMP, _pass.Raster && !_pass.Raster->ClipsDepth);
}

}  // namespace Ivra::HelixPlugin3D
