// An XML document with its encodings: read from files and buffers, plain or enciphered, written back, and walked by
// relative paths.
//
// Which encoding a text has (the tree holds the document's code page):
//
//   first bytes                   must declare          else
//   EF BB BF  UTF-8               UTF-8, or nothing     refused
//   FE FF, FF FE  UTF-16          UTF-16 or UNICODE     refused
//   none                          anything but UTF-16   taken as declared; without a declaration as UTF-8 or GBK,
//                                                       whichever it has the form of
//
// A caller that knows the encoding of a text without a mark says so, and the declaration doesn't count.
//
// An enciphered file: the plain length L, 4 bytes, little-endian; then the text, filled up to a multiple of 24 bytes
// and enciphered by CDes3 in mode 3. Nothing in the file tells that it is: the caller knows the key.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "foundation/config/xml/xml_document.h"
#include "foundation/text/gbk.h"

class CXML : public CXMLCore {
 public:
  // `codePage`: what the tree holds, GBK or one of its names (text/gbk.h).
  CXML(std::string_view rootName, int codePage) : CXMLCore(rootName), codePage_(codePage) {}

  // Replaces the document. A file that can't be read leaves it as it was, a text that can't be understood leaves an
  // empty root element. An empty text gives a document without any node.
  bool LoadFile(const std::string& path, std::string_view keyText = {});
  bool LoadFromBuffer(std::string_view text, std::optional<int> knownCodePage = {});

  // The document as text with a declaration, which the document then has too. Nothing when it can't be converted.
  std::optional<std::string> SaveToBuffer(int fileCodePage = 936);

  // Leaves one empty root element.
  void Clear() { DeleteChildren(nullptr); }
  XMLNODE* GetRootElement() const { return rootElement(); }
  // The root element keeps its attributes.
  void ClearRootElement() { DeleteChildren(GetRootElement()); }

  // Steps are separated by "/", also at the start; without a step the answer is `node`. Null means the top level.
  XMLNODE* CreatePathFrom(XMLNODE* node, std::string_view path, XmlKind kind = XmlKind::element, unsigned flags = 0);
  XMLNODE* FindPathFrom(XMLNODE* node, std::string_view path, bool create = false);
  // The child at `index` among those called `name` (empty: among all). Creating it adds those before it too.
  XMLNODE* FindNthChild(XMLNODE* parent, std::string_view name, int index, bool create = false);
  // Deletes the children and the attributes.
  bool ClearNode(XMLNODE* node);

 private:
  int codePage_;
};

// A document in GBK, as nearly all are.
class CXMLPro : public CXML {
 public:
  explicit CXMLPro(std::string_view rootName) : CXML(rootName, 936) {}
};
