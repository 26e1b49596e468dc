// INI files: whatever the bytes, what was written reads back, and a second writing changes nothing.
#include <cstdlib>
#include <string_view>

#include "foundation/config/ini/ini_file.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  foundation::IniFile file(bytes);
  const std::string content = file.content();
  // The content is compared with its own second reading and not with the input, which may be
  // written differently.
  if (foundation::IniFile(content).content() != content) std::abort();

  // For 10 bytes the section is bytes 0 and 1, the key 2 and 3, the value 5 to 9; byte 4 goes
  // unused.
  const std::string section(bytes.substr(0, size / 4)), key(bytes.substr(size / 4, size / 4)),
      value(bytes.substr(size / 2));
  for (const std::string& name : file.sections()) file.keys(name);
  if (file.set(section, key, value)) {
    // The comparison is with what the file kept, not with the value passed in, so set may store
    // another form of it.
    const auto kept = file.rawValue(section, key);
    if (!kept || foundation::IniFile(file.content()).rawValue(section, key) != kept) std::abort();
    file.removeKey(section, key);
  }
  file.removeSection(section);
  return 0;
}
