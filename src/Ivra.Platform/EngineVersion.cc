#include "BuildFacts.h"

extern "C" const char IvraEngineVersion[] = IVRA_VERSION;
