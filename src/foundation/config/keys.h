// Every key and password that this program shares with its servers and with files made elsewhere. They stand in
// the shipped file syscfg/keys.ini and nowhere in the code. None of them may reach a log or a screen.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace foundation {

class IniFile;

class Keys {
 public:
  // Reads the shipped file.
  Keys();
  explicit Keys(std::shared_ptr<const IniFile> file) : file_(std::move(file)) {}

  // A value of the section [Keys], such as "TransportKey". Without it, or when it is empty, the feature that needs it
  // fails with a message: there is no usual key.
  std::optional<std::string> find(std::string_view name) const;
  // The same from another section, such as "Password" of [FormulaPages].
  std::optional<std::string> find(std::string_view section, std::string_view name) const;

 private:
  std::shared_ptr<const IniFile> file_;
};

}  // namespace foundation
