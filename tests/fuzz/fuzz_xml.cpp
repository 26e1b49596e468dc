// XML documents: whatever the bytes, a tree that was read is written and read again, and what was
// written twice stays as it is.
#include <cstdint>
#include <cstdlib>

#include "foundation/config/xml/xml_path.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  CXMLPro document("ROOT");
  if (!document.LoadFromBuffer({reinterpret_cast<const char*>(data), size})) return 0;

  // The first writing joins texts that stand side by side.
  const auto once = document.SaveToBuffer();
  CXMLPro again("ROOT");
  if (!once || !again.LoadFromBuffer(*once)) std::abort();
  const auto twice = again.SaveToBuffer();
  if (!again.LoadFromBuffer(*twice) || again.SaveToBuffer() != twice) std::abort();

  CXMLAttrRef(CXMLItemRef(&document, CXMLPathItem("a/b", true)), "k").SetInt(1);
  if (XMLNODE* root = document.GetRootElement())
    while (XMLNODE* child = document.FindChild(root)) document.UnwrapNode(child);
  document.Clear();
  return 0;
}
