#include "foundation/language/message_texts.h"

#include "foundation/config/ini/ini_cache.h"
#include "foundation/text/numbers.h"

TClibStr CMLangMngr::LoadString(int number) {
  const auto file = foundation::readIni("syscfg/messages.res");
  return TClibStr::FromUTF8(file->value("texts", std::to_string(number & 0xFFFF)).value_or(""));
}

TClibStr CMLangMngr::LoadString(int number, int value) {
  TClibStr text = LoadString(number);
  text.Replace("%d", clibIntToString(value).c_str());
  return text;
}
