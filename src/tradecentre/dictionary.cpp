#include "tradecentre/dictionary.h"

std::shared_ptr<CTcDict> CTcDict::import(std::string_view block) {
  auto imported = std::make_shared<CTcDict>();
  if (!block.empty() && !imported->dictionary.ImportDictBuf(block, true)) return nullptr;
  imported->digest = MD5OfBuffer(block);
  imported->length = std::uint32_t(block.size());
  return imported;
}
