/*
 * Returns two folder paths that the build sets as macros.
 */
#include "support/paths.h"

std::string sourceFolder() { return VYR_SOURCE_DIR; }
std::string buildFolder() { return VYR_BUILD_DIR; }
