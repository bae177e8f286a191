#pragma once
#include <QOpenGLContext>

// OpenGL is called directly, not by `QOpenGLFunctions`: Qt lists their users without a lock, and two threads that end
// at the same moment would damage that list. Qt's header declares only types: without its marks, the functions follow.
#undef GL_VERSION_1_2
#undef GL_VERSION_1_3
#undef GL_VERSION_1_4
#undef GL_VERSION_1_5
#undef GL_VERSION_2_0
#undef GL_VERSION_2_1
#undef GL_VERSION_3_0
#undef GL_VERSION_3_1
#undef GL_VERSION_3_2
#undef GL_VERSION_3_3
#undef GL_VERSION_4_0
#undef GL_VERSION_4_3
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>
