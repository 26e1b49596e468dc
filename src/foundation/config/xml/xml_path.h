// Short-lived references to a place in an XML document, for reading and writing one attribute after the other:
//
//   const CXMLItemRef cluster(document, CXMLPathItem("TAEngine/ClusterGroup"));
//   const CXMLItemRef host(cluster, CXMLPathItem("Host", 2));
//   const TClibStr address = CXMLAttrRef(host, "Addr").GetString();
//
// A reference to a place that doesn't exist reads as empty or 0, and writing to it does nothing. All of them are void
// once the document is loaded anew or the element deleted.
#pragma once

#include <string_view>

#include "foundation/config/xml/xml.h"

struct CXMLPathItem {
  // A path of names, separated by "/".
  explicit CXMLPathItem(std::string_view path, bool createIfMissing = false) : name(path), create(createIfMissing) {}
  // The child at `position` among those of this name.
  CXMLPathItem(std::string_view childName, int position, bool createIfMissing = false)
      : name(childName), index(position), create(createIfMissing) {}

  TClibStr name;
  int index = -1;  // -1: `name` is a path
  bool create = false;
};

class CXMLItemRef {
 public:
  // Starts at the root element.
  CXMLItemRef(CXML* document, const CXMLPathItem& item);
  CXMLItemRef(const CXMLItemRef& parent, const CXMLPathItem& item);

  CXML* document() const { return document_; }
  XMLNODE* node() const { return node_; }
  explicit operator bool() const { return node_ != nullptr; }

  // Children of this name; an empty one counts all but comments and CDATA sections.
  int GetChildCount(std::string_view name = {}) const;

 private:
  CXMLItemRef(CXML* document, XMLNODE* start, const CXMLPathItem& item);

  CXML* document_;
  XMLNODE* node_ = nullptr;
};

class CXMLAttrRef {
 public:
  CXMLAttrRef(const CXMLItemRef& item, std::string_view name);

  bool exists() const { return attribute_ != nullptr; }
  TClibStr GetString() const;
  // Numbers are read as far as they go: " 42 lots" is 42, "none" is 0.
  int GetInt() const;
  double GetDouble() const;

  // Each adds the attribute when it is missing.
  CXMLAttrRef& SetString(std::string_view text);
  CXMLAttrRef& SetInt(int value);
  CXMLAttrRef& SetDouble(double value);  // with six decimals

 private:
  CXML* document_;
  XMLNODE* node_;
  TClibStr name_;
  XMLATTRIB* attribute_ = nullptr;
};
