/*
 * Finds or makes nodes by path or position and wraps them in references. An item reference
 * resolves its place once, in its constructor, and an attribute reference looks up its attribute
 * in that node. A place that isn't found leaves a null pointer, which references built on it carry
 * on, so a chain of them needs just one test at its end.
 */
#include "foundation/config/xml/xml_path.h"

#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"

// --- paths of a document ---

XMLNODE* CXML::CreatePathFrom(XMLNODE* node, std::string_view path, XmlKind kind, unsigned flags) {
  // The flags hold for every step: with kEmptyFound the first node found loses its children, so
  // the rest of the path is made anew.
  forEachXmlStep(path,
                 [&](std::string_view name) { return (node = FindOrCreateChild(node, name, kind, flags)) != nullptr; });
  return node;
}

XMLNODE* CXML::FindPathFrom(XMLNODE* node, std::string_view path, bool create) {
  forEachXmlStep(path, [&](std::string_view name) {
    XMLNODE* child = FindChild(node, name);
    node = child || !create ? child : FindOrCreateChild(node, name);
    return node != nullptr;
  });
  return node;
}

XMLNODE* CXML::FindNthChild(XMLNODE* parent, std::string_view name, int index, bool create) {
  XMLNODE* last = nullptr;
  for (XMLNODE* child = GetFirstChild(parent); child; child = GetNextSibling(child)) {
    if (!child->isNamed() || (!name.empty() && !equalsIgnoringCase(child->text, name))) continue;
    if (index-- == 0) return child;
    last = child;
  }
  if (!create || index < 0) return nullptr;
  // One more than `index` has to be made. With two of the name and position 3 it went from 3 to 1,
  // so two are made, and the second is the one asked for.
  do last = InsertNode(parent, last, name, XmlKind::element);
  while (index-- > 0);
  return last;
}

bool CXML::ClearNode(XMLNODE* node) {
  if (!node) return false;
  DeleteChildren(node);
  RemoveAllAttrs(node);
  return true;
}

// --- references ---

CXMLItemRef::CXMLItemRef(CXML* document, const CXMLPathItem& item)
    : CXMLItemRef(document, document ? document->GetRootElement() : nullptr, item) {}

CXMLItemRef::CXMLItemRef(const CXMLItemRef& parent, const CXMLPathItem& item)
    : CXMLItemRef(parent.document_, parent.node_, item) {}

CXMLItemRef::CXMLItemRef(CXML* document, XMLNODE* start, const CXMLPathItem& item) : document_(document) {
  if (!document || !start) return;
  node_ = item.index == -1 ? document->FindPathFrom(start, item.name, item.create)
                           : document->FindNthChild(start, item.name, item.index, item.create);
}

// Matches names as FindNthChild() does, so the count is also the position of the next new child.
int CXMLItemRef::GetChildCount(std::string_view name) const {
  int count = 0;
  for (const XMLNODE* child = node_ ? node_->firstChild : nullptr; child; child = child->next)
    if (child->isNamed() && (name.empty() || equalsIgnoringCase(child->text, name))) ++count;
  return count;
}

CXMLAttrRef::CXMLAttrRef(const CXMLItemRef& item, std::string_view name)
    : document_(item.document()), node_(item.node()), name_(name) {
  if (document_ && !name.empty()) attribute_ = document_->FindAttr(node_, name);
}

TClibStr CXMLAttrRef::GetString() const { return attribute_ ? attribute_->value : TClibStr(); }

int CXMLAttrRef::GetInt() const { return attribute_ ? int(clibAtol(attribute_->value)) : 0; }

double CXMLAttrRef::GetDouble() const { return attribute_ ? clibAtof(attribute_->value) : 0; }

CXMLAttrRef& CXMLAttrRef::SetString(std::string_view text) {
  // The first write makes the attribute; AddAttr() gives null without a node, so nothing is
  // written there.
  if (!attribute_ && document_ && !name_.IsEmpty()) attribute_ = document_->AddAttr(node_, name_);
  if (attribute_) document_->SetAttrValue(attribute_, text);
  return *this;
}

CXMLAttrRef& CXMLAttrRef::SetInt(int value) { return SetString(std::to_string(value)); }

// 2.5 is written as "2.500000", and 0.0000001 as "0.000000".
CXMLAttrRef& CXMLAttrRef::SetDouble(double value) { return SetString(TClibStr(STRPLH(), "%f", value)); }
