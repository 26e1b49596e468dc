// A library that is loaded while the program runs, and stays loaded as long as this object.
#pragma once

#include <memory>
#include <string>

namespace foundation {

class SharedLibrary {
 public:
  // Whoever calls this has checked the file: loading runs its code. On failure the object is empty and `error` tells
  // why.
  explicit SharedLibrary(const std::string& path);

  explicit operator bool() const { return handle_ != nullptr; }
  const std::string& error() const { return error_; }

  // A function by its exported name; null when the library has none.
  template <typename Function>
  Function* function(const char* name) const {
    return reinterpret_cast<Function*>(symbol(name));
  }

 private:
  void* symbol(const char* name) const;

  std::shared_ptr<void> handle_;
  std::string error_;
};

}  // namespace foundation
