/*
 * Builds, searches and changes an XML tree whose nodes are linked both ways and whose attributes
 * are linked forwards, with the records of both taken from pools. A null parent stands for the top
 * level, which holder() maps to top_, so the same list code serves every level. New nodes are
 * linked in by addNode(), and single subtrees leave through deleteSubtree(). DeleteNode() and the
 * DeleteChildren functions then call ensureRoot(), while DeleteAllNodes() leaves the top level
 * empty for new content.
 */
#include "foundation/config/xml/xml_document.h"

#include "foundation/text/fields.h"

namespace {

bool isElement(const XMLNODE& node) { return node.isNamed() && node.kind != XmlKind::declaration; }

}  // namespace

CXMLCore::CXMLCore(std::string_view rootName) : rootName_(rootName) { ensureRoot(); }

void CXMLCore::ensureRoot() {
  if (!top_.firstChild) addNode(nullptr, nullptr, rootName_, XmlKind::element);
}

const TClibStr* CXMLCore::GetElementText(const XMLNODE* node) const {
  const XMLNODE* child = node ? node->firstChild : nullptr;
  return child && child->kind == XmlKind::text ? &child->text : nullptr;
}

XMLNODE* CXMLCore::FindChild(const XMLNODE* parent, std::string_view name) const {
  // A text counts as named, so its content is compared like a name, and an empty name can return
  // it.
  for (XMLNODE* child = holder(parent).firstChild; child; child = child->next)
    if (child->isNamed() && (name.empty() || equalsIgnoringCase(child->text, name))) return child;
  return nullptr;
}

XMLNODE* CXMLCore::rootElement() const {
  XMLNODE* node = top_.firstChild;
  while (node && !isElement(*node)) node = node->next;
  return node;
}

// --- paths ---

namespace {

bool startsAtRoot(std::string_view path) {
  path.remove_prefix(std::min(path.find_first_not_of("\t "), path.size()));
  return path.starts_with("//");
}

}  // namespace

XMLNODE* CXMLCore::FindPath(std::string_view path) const {
  // A null start is the top level: "//A/B" looks for A below the root element, "ROOT/A" looks for
  // ROOT itself first.
  XMLNODE* node = startsAtRoot(path) ? rootElement() : nullptr;
  forEachXmlStep(path, [&](std::string_view name) { return (node = FindChild(node, name)) != nullptr; });
  return node;
}

XMLNODE* CXMLCore::CreatePath(std::string_view path, XmlKind kind, unsigned flags) {
  XMLNODE* node = startsAtRoot(path) ? rootElement() : nullptr;
  bool made = false;
  forEachXmlStep(path, [&](std::string_view name) {
    // Nothing can lie below a node just made, so the search ends with the first missing name.
    if (XMLNODE* child = made ? nullptr : FindChild(node, name)) {
      node = child;
      return true;
    }
    // "A/B/C" with the kind emptyElement and only A present: B is made empty, then becomes an
    // element here because C goes below it. The check that follows would otherwise refuse B.
    if (made) node->kind = XmlKind::element;
    if (node && node->kind != XmlKind::element) {
      node = nullptr;
      return false;
    }
    XMLNODE* previous = flags & kAsFirst ? nullptr : holder(node).lastChild;
    if (kind == XmlKind::declaration && !(flags & kAsFirst)) {  // declarations stand together at the start
      previous = nullptr;
      for (XMLNODE* next = holder(node).firstChild; next && next->kind == kind; next = next->next) previous = next;
    }
    node = addNode(node, previous, name, kind);
    made = true;
    return true;
  });
  return node;
}

// --- making and changing nodes ---

XMLNODE* CXMLCore::addNode(XMLNODE* parent, XMLNODE* previous, std::string_view text, XmlKind kind) {
  XMLNODE* node = nodes_.take();
  node->text = TClibStr(text);
  node->kind = kind;
  node->parent = parent;
  node->previous = previous;
  XMLNODE& list = holder(parent);
  // The pointer that has to lead to the new node: the next of the one before it, or the head of
  // the list. Between A and C it is A's next, so C is read from it before it is overwritten.
  // `previous` has to be a child of the same parent.
  XMLNODE*& before = previous ? previous->next : list.firstChild;
  node->next = before;
  before = node;
  (node->next ? node->next->previous : list.lastChild) = node;
  return node;
}

// A document has one root element: the name of a further one goes to the first. Null when there is none yet.
XMLNODE* CXMLCore::renameRoot(std::string_view name) {
  // Kept even without a root element, since ensureRoot() names the next one by it.
  rootName_ = TClibStr(name);
  XMLNODE* root = rootElement();
  if (root && !equalsIgnoringCase(root->text, rootName_)) root->text = rootName_;
  return root;
}

XMLNODE* CXMLCore::FindOrCreateChild(XMLNODE* parent, std::string_view name, XmlKind kind, unsigned flags) {
  if (parent && (parent->kind == XmlKind::declaration || parent->kind == XmlKind::text)) return nullptr;
  // At the top level an existing root element is reused even with kAlwaysNew. An empty name would
  // match any named child in FindChild(), so below a parent it makes a new node.
  XMLNODE* found = nullptr;
  if (!parent && kind != XmlKind::declaration)
    found = renameRoot(name);
  else if (!(flags & kAlwaysNew) && !name.empty())
    found = FindChild(parent, name);
  if (found) {
    if (flags & kEmptyFound) {
      DeleteChildren(found);
      RemoveAllAttrs(found);
    }
    return found;
  }
  if (parent && parent->kind == XmlKind::emptyElement) parent->kind = XmlKind::element;
  return addNode(parent, flags & kAsFirst ? nullptr : holder(parent).lastChild, name, kind);
}

XMLNODE* CXMLCore::InsertNode(XMLNODE* parent, XMLNODE* previous, std::string_view text, XmlKind kind) {
  // Declarations, comments and CDATA sections may stand beside the root element. Other kinds take
  // over an existing root, so the caller may get back a node that already has content.
  if (!parent && kind != XmlKind::declaration && kind != XmlKind::comment && kind != XmlKind::cdata)
    if (XMLNODE* root = renameRoot(text)) return root;
  return addNode(parent, previous, text, kind);
}

bool CXMLCore::SetElementText(XMLNODE* node, std::string_view text) {
  if (!node) return false;
  if (node->kind == XmlKind::emptyElement) node->kind = XmlKind::element;
  if (!node->firstChild) {
    addNode(node, nullptr, text, XmlKind::text);
    return true;
  }
  return node->firstChild->kind == XmlKind::text && SetNodeText(node->firstChild, text);
}

bool CXMLCore::SetNodeText(XMLNODE* node, std::string_view text) {
  if (!node) return false;
  node->text = TClibStr(text);
  return true;
}

// --- deleting ---

void CXMLCore::unlink(XMLNODE* node) {
  XMLNODE& list = holder(node->parent);
  (node->previous ? node->previous->next : list.firstChild) = node->next;
  (node->next ? node->next->previous : list.lastChild) = node->previous;
}

// Only the topmost node has to be unlinked, as the others go with their parents. A stack of its
// own instead of recursion keeps deep trees off the call stack. Children and attributes are dealt
// with before release(), which resets the pointers to them.
void CXMLCore::deleteSubtree(XMLNODE* node) {
  unlink(node);
  std::vector<XMLNODE*> pending{node};
  while (!pending.empty()) {
    node = pending.back();
    pending.pop_back();
    for (XMLNODE* child = node->firstChild; child; child = child->next) pending.push_back(child);
    RemoveAllAttrs(node);
    nodes_.release(node);
  }
}

template <typename Test>
void CXMLCore::deleteChildrenIf(XMLNODE* parent, Test test) {
  for (XMLNODE* child = holder(parent).firstChild; child;) {
    // Read first, because deleting resets the links of the child.
    XMLNODE* next = child->next;
    if (test(*child)) deleteSubtree(child);
    child = next;
  }
  ensureRoot();
}

bool CXMLCore::DeleteNode(XMLNODE* node) {
  if (!node) return false;
  deleteSubtree(node);
  ensureRoot();
  return true;
}

void CXMLCore::DeleteChildren(XMLNODE* parent) {
  // This leaves no node, so the call below finds nothing to delete and just makes the new root
  // element.
  if (!parent) DeleteAllNodes();
  deleteChildrenIf(parent, [](const XMLNODE&) { return true; });
}

void CXMLCore::DeleteChildren(XMLNODE* parent, std::string_view name) {
  deleteChildrenIf(parent, [name](const XMLNODE& child) { return equalsIgnoringCase(child.text, name); });
}

void CXMLCore::DeleteChildrenByAttr(XMLNODE* parent, std::string_view name, std::string_view attribute,
                                    const TClibStr* value) {
  deleteChildrenIf(parent, [&](const XMLNODE& child) {
    if (!name.empty() && !equalsIgnoringCase(child.text, name)) return false;
    const TClibStr* found = GetAttribute(&child, attribute);
    return found && (!value || equalsIgnoringCase(*found, *value));
  });
}

// Voids all handles at once. No root element is made, so the first one inserted afterwards can
// become the root.
void CXMLCore::DeleteAllNodes() {
  nodes_.clear();
  attributes_.clear();
  top_.firstChild = top_.lastChild = nullptr;
}

bool CXMLCore::UnwrapNode(XMLNODE* node) {
  if (!node || !node->parent) return false;
  if (node->firstChild) {
    for (XMLNODE* child = node->firstChild; child; child = child->next) child->parent = node->parent;
    // The children are put behind the node: X, N(a, b), Y becomes X, N, a, b, Y, and deleting N
    // then joins X to a.
    node->lastChild->next = node->next;
    (node->next ? node->next->previous : node->parent->lastChild) = node->lastChild;
    node->next = node->firstChild;
    node->firstChild->previous = node;
    // Without this deleteSubtree() would delete the moved children too.
    node->firstChild = node->lastChild = nullptr;
  }
  deleteSubtree(node);
  return true;
}

// --- attributes ---

XMLATTRIB* CXMLCore::FindAttr(const XMLNODE* node, std::string_view name) const {
  XMLATTRIB* attribute = GetFirstAttr(node);
  while (attribute && !equalsIgnoringCase(attribute->name, name)) attribute = attribute->next;
  return attribute;
}

const TClibStr* CXMLCore::GetAttribute(const XMLNODE* node, std::string_view name) const {
  const XMLATTRIB* attribute = FindAttr(node, name);
  return attribute ? &attribute->value : nullptr;
}

XMLATTRIB* CXMLCore::AddAttr(XMLNODE* node, std::string_view name) {
  return SetAttribute(node, name, {}) ? FindAttr(node, name) : nullptr;
}

XMLATTRIB* CXMLCore::AppendAttr(XMLNODE* node, XMLATTRIB* previous) {
  if (!node) return nullptr;
  // Null after this means that the list is empty, and the attribute becomes its first.
  if (!previous) previous = node->lastAttribute;
  XMLATTRIB* attribute = attributes_.take();
  XMLATTRIB*& before = previous ? previous->next : node->firstAttribute;
  attribute->next = before;
  before = attribute;
  if (!attribute->next) node->lastAttribute = attribute;
  return attribute;
}

bool CXMLCore::InitAttr(XMLATTRIB* attribute, std::string_view name, std::string_view value) {
  return SetAttrName(attribute, name) && SetAttrValue(attribute, value);
}

bool CXMLCore::SetAttribute(XMLNODE* node, std::string_view name, std::string_view value) {
  if (!node) return false;
  if (XMLATTRIB* attribute = FindAttr(node, name)) return SetAttrValue(attribute, value);
  return InitAttr(AppendAttr(node), name, value);
}

bool CXMLCore::SetAttrName(XMLATTRIB* attribute, std::string_view name) {
  if (!attribute) return false;
  attribute->name = TClibStr(name);
  return true;
}

bool CXMLCore::SetAttrValue(XMLATTRIB* attribute, std::string_view value) {
  if (!attribute) return false;
  attribute->value = TClibStr(value);
  return true;
}

bool CXMLCore::RemoveAttr(XMLNODE* node, std::string_view name) {
  if (!node) return false;
  // The last attribute that stays. There are no links back, so the next one is joined to this, and
  // lastAttribute ends up here: removing a from a, b, a leaves b as first and last. All attributes
  // of the name go, and the answer is true even when there was none.
  XMLATTRIB* kept = nullptr;
  for (XMLATTRIB* attribute = node->firstAttribute; attribute;) {
    XMLATTRIB* next = attribute->next;
    if (equalsIgnoringCase(attribute->name, name)) {
      (kept ? kept->next : node->firstAttribute) = next;
      attributes_.release(attribute);
    } else {
      kept = attribute;
    }
    attribute = next;
  }
  node->lastAttribute = kept;
  return true;
}

void CXMLCore::RemoveAllAttrs(XMLNODE* node) {
  for (XMLATTRIB* attribute = node->firstAttribute; attribute;) {
    XMLATTRIB* next = attribute->next;
    attributes_.release(attribute);
    attribute = next;
  }
  node->firstAttribute = node->lastAttribute = nullptr;
}
