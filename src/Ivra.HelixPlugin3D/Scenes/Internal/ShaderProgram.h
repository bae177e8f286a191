#pragma once
#include <QMatrix4x4>

#include "Ivra.HelixPlugin3D/Scenes/HelixLogger.h"
#include "Ivra.HelixPlugin3D/Scenes/Internal/OpenGL.h"
#include "Ivra.HelixPlugin3D/Scenes/Techniques.h"

namespace Ivra::HelixPlugin3D {

/// A pass of the table, compiled for the current context.
class ShaderProgram {
 public:
  /// Fails with the pass's name where one of its shaders does not exist, or does not compile.
  ShaderProgram(const ShaderPass& pass, const HelixLogger& logger);
  ShaderProgram(const ShaderProgram&) = delete;
  ~ShaderProgram() { glDeleteProgram(_program); }

  /// Draws with it from now on, in the states that the pass names.
  void Use() const;

  // Of the program in use. A value that its shaders don't ask for is ignored.
  void Set(const char* name, int value) const { glUniform1i(find(name), value); }
  void Set(const char* name, float value) const { glUniform1f(find(name), value); }
  void Set(const char* name, QVector2D value) const { glUniform2f(find(name), value.x(), value.y()); }
  void Set(const char* name, QVector3D value) const { glUniform3f(find(name), value.x(), value.y(), value.z()); }
  void Set(const char* name, QVector4D value) const {
    glUniform4f(find(name), value.x(), value.y(), value.z(), value.w());
  }
  void Set(const char* name, const QMatrix4x4& value) const {
    glUniformMatrix4fv(find(name), 1, GL_FALSE, value.constData());
  }

 private:
  GLint find(const char* name) const { return glGetUniformLocation(_program, name); }

  const ShaderPass& _pass;
  GLuint _program;
};

}  // namespace Ivra::HelixPlugin3D
