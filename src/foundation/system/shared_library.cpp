/*
 * Loads a library with all its functions resolved at once, so that missing ones show here, and
 * closes it with the last copy of the object.
 */
#include "foundation/system/shared_library.h"

#include <dlfcn.h>

namespace foundation {

SharedLibrary::SharedLibrary(const std::string& path) {
  if (void* handle = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)) {
    handle_ = {handle, dlclose};
  } else {
    error_ = dlerror();
  }
}

void* SharedLibrary::symbol(const char* name) const { return handle_ ? dlsym(handle_.get(), name) : nullptr; }

}  // namespace foundation
