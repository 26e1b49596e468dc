/*
 * Keeps configuration values in an XML tree: element() turns the section of a place into a
 * reference to an element, and the functions for values and items work below it. References are
 * built anew in each call and dropped at its end, because parse() replaces the whole tree.
 * Assigning, adding and removing change the tree in memory and report it through markModified().
 */
#include "foundation/config/xml/xml_config.h"

CCfgXML::CCfgXML(const std::string& path, vyr::mobile::CfgOptions options)
    : CLocalCfgBase(vyr::mobile::CfgKind::xml, path, options), document_(std::make_unique<CXMLPro>("XMLPro")) {
  // Virtual calls reach the overrides of this class only once the base is constructed, so loading
  // waits for this body.
  reload();
}

// The section's element; with an index that one among its siblings of the same name.
CXMLItemRef CCfgXML::element(const Place& place, bool create) {
  if (place.index == kNoIndex) return {document_.get(), CXMLPathItem(place.section, create)};
  // "Users/Host" with index 2: the separator is at 5, so the parent path is "Users/" and the third
  // "Host" below it is taken.
  const std::size_t end = place.section.rfind('/') + 1;  // 0 without a separator
  const CXMLItemRef parent(document_.get(), CXMLPathItem(place.section.substr(0, end), create));
  return {parent, CXMLPathItem(place.section.substr(end), place.index, create)};
}

std::optional<TClibStr> CCfgXML::find(const Place& place) {
  const CXMLAttrRef value(element(place), place.key);
  if (!value.exists()) return std::nullopt;
  const TClibStr text = value.GetString();
  return text == "null" || text == "<null>" ? TClibStr() : text;
}

bool CCfgXML::assign(const Place& place, std::string_view value, ValueKind) {
  const CXMLItemRef item = element(place, true);
  if (!item || place.key.empty()) return false;
  CXMLAttrRef(item, place.key).SetString(value);
  return markModified();
}

int CCfgXML::countItems(const Place& place) { return element(place).GetChildCount(place.key); }

int CCfgXML::addItem(const Place& place) {
  const CXMLItemRef parent = element(place, true);
  markModified();
  if (place.key.empty()) return 0;
  // With two children of this name the index is 2, which makes a third one behind them.
  const int index = parent.GetChildCount(place.key);
  const CXMLItemRef child(parent, CXMLPathItem(place.key, index, true));
  return child ? index : 0;
}

bool CCfgXML::removeItem(const Place& place) {
  // ClearNode() empties the item but leaves it in place, so the later ones keep their index.
  const CXMLItemRef child(element({place.section, place.key}), CXMLPathItem(place.key, std::max(place.index, 0)));
  return markModified(document_->ClearNode(child.node()));
}

std::string CCfgXML::content(foundation::CodePage encoding) { return document_->SaveToBuffer(encoding).value(); }

// What callers hand over in GBK may still declare the encoding of the file that it was. Texts that could be UTF-8
// are taken as they declare.
bool CCfgXML::parse(std::string_view text, foundation::CodePage encoding) {
  // Built aside, so that a text that fails to load leaves the old document in use.
  auto document = std::make_unique<CXMLPro>("XMLPro");
  const auto known = encoding == foundation::kGbkPage ? std::optional<int>(encoding) : std::nullopt;
  if (!text.empty() && !document->LoadFromBuffer(text, known)) return false;
  document_ = std::move(document);
  return true;
}

bool CCfgXML::clear() {
  if (!save()) return false;
  document_->ClearRootElement();
  return true;
}
