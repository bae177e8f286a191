extern "C" const char IvraEngineVersion[] = "1.0.65535";
extern "C" const void* const IvraEngine = &IvraEngine;
