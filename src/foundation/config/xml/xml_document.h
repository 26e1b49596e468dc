// The tree of one XML document: elements, texts, comments and their attributes.
//
// Names, texts and values are bytes in the document's code page, GBK for nearly every document. Names compare
// without regard to ASCII case, and of several children or attributes with one name the first is found.
// A document has one root element: making a second one renames the first.
//
// Handles are addresses of records. They stay valid until the node or attribute is deleted or the document is
// cleared or loaded anew. One thread at a time may use a document.
#pragma once

#include <algorithm>
#include <deque>
#include <memory>
#include <string_view>
#include <vector>

#include "foundation/text/byte_text.h"

enum class XmlKind {
  declaration = 0,   // <?name ...?>
  emptyElement = 1,  // <name/>
  element = 2,
  text = 3,
  openElement = 4,  // while its start tag is being read
  comment = 5,
  cdata = 6,
};

struct XMLATTRIB {
  XMLATTRIB* next = nullptr;
  TClibStr name;
  TClibStr value;
};

struct XMLNODE {
  XMLNODE* parent = nullptr;  // null at the top level
  XMLNODE* previous = nullptr;
  XMLNODE* next = nullptr;
  XMLNODE* firstChild = nullptr;
  XMLNODE* lastChild = nullptr;
  XMLATTRIB* firstAttribute = nullptr;
  XMLATTRIB* lastAttribute = nullptr;
  TClibStr text;  // an element's name, else the text itself
  XmlKind kind = XmlKind::element;

  // Comments and CDATA sections have no name and are never found by one.
  bool isNamed() const { return kind != XmlKind::comment && kind != XmlKind::cdata; }
};

// Records that keep their address; a released one is used again.
template <typename Record>
class XmlRecords {
 public:
  Record* take() {
    if (released_.empty()) return &records_.emplace_back();
    Record* record = released_.back();
    released_.pop_back();
    return record;
  }
  void release(Record* record) {
    std::destroy_at(record);
    released_.push_back(std::construct_at(record));
  }
  void clear() {
    records_.clear();
    released_.clear();
  }

 private:
  std::deque<Record> records_;
  std::vector<Record*> released_;
};

class CXMLCore {
 public:
  // How a missing node is made; the flags can be joined with |.
  enum Flags : unsigned {
    kAsFirst = 4,     // in front of its siblings instead of after them
    kAlwaysNew = 8,   // without looking for an existing one
    kEmptyFound = 16  // an existing one loses its children and attributes
  };

  // A new document has an empty root element of this name.
  explicit CXMLCore(std::string_view rootName = "ROOT");
  virtual ~CXMLCore() = default;
  CXMLCore(const CXMLCore&) = delete;
  CXMLCore& operator=(const CXMLCore&) = delete;

  // --- reading; a null node gives an empty or null answer, as a parent it means the top level ---
  XmlKind GetNodeType(const XMLNODE* node) const { return node->kind; }
  const TClibStr& GetNodeText(const XMLNODE* node) const { return node->text; }
  // The text of the first child; null when that isn't a text.
  const TClibStr* GetElementText(const XMLNODE* node) const;
  XMLNODE* GetParent(const XMLNODE* node) const { return node ? node->parent : nullptr; }
  XMLNODE* GetFirstChild(const XMLNODE* node) const { return node ? node->firstChild : top_.firstChild; }
  XMLNODE* GetNextSibling(const XMLNODE* node) const { return node ? node->next : nullptr; }
  // The first child of this name that is no comment and no CDATA section; an empty name takes any.
  XMLNODE* FindChild(const XMLNODE* parent, std::string_view name = {}) const;
  // Steps are separated by "/". A path that begins with "//" starts at the root element, any other at the top.
  XMLNODE* FindPath(std::string_view path) const;

  XMLATTRIB* GetFirstAttr(const XMLNODE* node) const { return node ? node->firstAttribute : nullptr; }
  XMLATTRIB* GetNextAttr(const XMLATTRIB* attribute) const { return attribute ? attribute->next : nullptr; }
  const TClibStr& GetAttrName(const XMLATTRIB* attribute) const { return attribute->name; }
  const TClibStr& GetAttrValue(const XMLATTRIB* attribute) const { return attribute->value; }
  XMLATTRIB* FindAttr(const XMLNODE* node, std::string_view name) const;
  // Null when the node has no such attribute.
  const TClibStr* GetAttribute(const XMLNODE* node, std::string_view name) const;

  // --- making and changing nodes ---
  // Null below a text or a declaration. An empty element that gets a child becomes an element with content.
  XMLNODE* FindOrCreateChild(XMLNODE* parent, std::string_view name, XmlKind kind = XmlKind::element,
                             unsigned flags = 0);
  // A new node after `previous`, or in front of all siblings when that is null.
  XMLNODE* InsertNode(XMLNODE* parent, XMLNODE* previous, std::string_view text, XmlKind kind);
  // The last node of the path, made where it is missing. Null when the path leads below an existing node that
  // isn't an element with content; nothing was made then.
  XMLNODE* CreatePath(std::string_view path, XmlKind kind = XmlKind::element, unsigned flags = 0);
  // False when the first child is something else than a text.
  bool SetElementText(XMLNODE* node, std::string_view text);
  bool SetNodeText(XMLNODE* node, std::string_view text);
  void SetNodeType(XMLNODE* node, XmlKind kind) { node->kind = kind; }

  // --- deleting; a document that becomes empty gets a new root element ---
  bool DeleteNode(XMLNODE* node);
  void DeleteChildren(XMLNODE* parent);
  void DeleteChildren(XMLNODE* parent, std::string_view name);
  // The children of this name (empty: of any) that have the attribute, with this value unless it is null.
  void DeleteChildrenByAttr(XMLNODE* parent, std::string_view name, std::string_view attribute,
                            const TClibStr* value = nullptr);
  // Puts the children in the node's place.
  bool UnwrapNode(XMLNODE* node);
  // Leaves no node at all, not even a root element.
  void DeleteAllNodes();

  // --- attributes ---
  // The attribute of this name with an empty value, made when it is missing.
  XMLATTRIB* AddAttr(XMLNODE* node, std::string_view name);
  // A further attribute, whatever the others are called, after `previous` or at the end.
  XMLATTRIB* AppendAttr(XMLNODE* node, XMLATTRIB* previous = nullptr);
  bool InitAttr(XMLATTRIB* attribute, std::string_view name, std::string_view value);
  bool SetAttribute(XMLNODE* node, std::string_view name, std::string_view value);
  bool SetAttrName(XMLATTRIB* attribute, std::string_view name);
  bool SetAttrValue(XMLATTRIB* attribute, std::string_view value);
  bool RemoveAttr(XMLNODE* node, std::string_view name);
  void RemoveAllAttrs(XMLNODE* node);

 protected:
  // The first node at the top level that is an element.
  XMLNODE* rootElement() const;
  const TClibStr& rootName() const { return rootName_; }

 private:
  // Whose child list a node stands in.
  XMLNODE& holder(XMLNODE* parent) { return parent ? *parent : top_; }
  const XMLNODE& holder(const XMLNODE* parent) const { return parent ? *parent : top_; }
  XMLNODE* renameRoot(std::string_view name);
  XMLNODE* addNode(XMLNODE* parent, XMLNODE* previous, std::string_view text, XmlKind kind);
  void unlink(XMLNODE* node);
  void deleteSubtree(XMLNODE* node);
  void ensureRoot();
  template <typename Test>
  void deleteChildrenIf(XMLNODE* parent, Test test);

  XMLNODE top_;  // only holds the list of the top level
  TClibStr rootName_;
  XmlRecords<XMLNODE> nodes_;
  XmlRecords<XMLATTRIB> attributes_;
};

// Calls `step` with each name of a path: separated by "/", without the blanks around it, empty ones left out.
// Stops when it returns false.
template <typename Step>
void forEachXmlStep(std::string_view path, Step step) {
  constexpr std::string_view kBetween = "/\t ";
  for (std::size_t at = path.find_first_not_of(kBetween); at != path.npos; at = path.find_first_not_of(kBetween, at)) {
    const std::size_t end = std::min(path.find('/', at), path.size());
    const std::string_view name = path.substr(at, end - at);
    if (!step(name.substr(0, name.find_last_not_of("\t ") + 1))) return;
    at = end;
  }
}
