// Small values that survive the program, by application key, section and name.
//
// One INI file in the program's configuration folder for each application key and scope: the key
// "Company\Product\2" for this machine is "Company-Product-2.lm.ini", for its user "….cu.ini". Binary values
// are hexadecimal digits. The files may hold keys: only the user can read them.
#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>

class CRegistry {
 public:
  enum class Scope { machine, user };

  explicit CRegistry(Scope scope) : scope_(scope) { SetAppKey({}); }

  // Company and the rest, parted by the first "/" or "\".
  void SetAppKey(std::string_view key);
  std::string fileName() const;

  // False when the value couldn't be stored.
  bool WriteString(const std::string& section, const std::string& name, const std::string& value);
  bool WriteBinary(const std::string& section, const std::string& name, std::span<const std::byte> bytes);
  // Nothing when there is no such value, or it isn't binary.
  std::optional<std::string> ReadBinary(const std::string& section, const std::string& name) const;
  // The same for a value that is only good with this length.
  std::optional<std::string> ReadBinaryFixed(const std::string& section, const std::string& name, size_t length) const;

 private:
  Scope scope_;
  std::string company_, product_;
};
