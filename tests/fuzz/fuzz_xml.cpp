// XML documents: whatever the bytes, a tree that was read is written and read again, and a second writing changes
// nothing.
#include <cstdint>
#include <cstdlib>

#include "foundation/config/xml_path.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  CXMLPro document("ROOT");
  if (!document.LoadFromBuffer({reinterpret_cast<const char*>(data), size})) return 0;

  const auto text = document.SaveToBuffer();
  CXMLPro again("ROOT");
  if (!text || !again.LoadFromBuffer(*text) || again.SaveToBuffer() != text) std::abort();

  CXMLAttrRef(CXMLItemRef(&document, CXMLPathItem("a/b", true)), "k").SetInt(1);
  if (XMLNODE* root = document.GetRootElement())
    while (XMLNODE* child = document.FindChild(root)) document.UnwrapNode(child);
  document.Clear();
  return 0;
}
