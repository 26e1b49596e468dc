// The screens' configuration files in XML: elements, attributes and texts.
//
//   const auto file = XmlDocument::read(path);
//   for (const XmlNode& item : file.root().select("UI/Skin/Item")) use(item.GetAttributeStringValue("ID"));
//
// Nothing is fetched, no entity is expanded, and size and depth are bounded.
#pragma once

#include <QByteArray>
#include <QString>
#include <memory>
#include <vector>

struct _xmlDoc;
struct _xmlNode;

// An element. It keeps its document; a missing element has no name, no attributes and no children.
class XmlNode {
 public:
  XmlNode() = default;

  explicit operator bool() const { return m_node != nullptr; }
  QString name() const;
  QString text() const;  // of the element and all below it

  std::vector<XmlNode> children() const;
  std::vector<XmlNode> children(const QString& name) const;
  XmlNode child(const QString& name) const;
  // By XPath from here: "./Item", "/Nodes/NodesLx", "//NodesCol". The path is the program's own, never a user's text.
  std::vector<XmlNode> select(const char* path) const;

  // A missing attribute reads as the empty text, 0 and false.
  QString GetAttributeStringValue(const QString& name) const;
  int GetAttrbuteIntValue(const QString& name) const;    // the leading decimal integer
  bool GetAttrbuteBoolValue(const QString& name) const;  // "YES" in any case, or "1"
  bool IsAttriExit(const QString& name) const;
  // Changes an attribute that exists; creates none.
  void SetAttributeStringValue(const QString& name, const QString& value);

 private:
  friend class XmlDocument;
  XmlNode(std::shared_ptr<_xmlDoc> document, _xmlNode* node) : m_document(std::move(document)), m_node(node) {}

  std::shared_ptr<_xmlDoc> m_document;
  _xmlNode* m_node = nullptr;
};

class XmlDocument {
 public:
  // Without a root when the file is missing, too large, damaged or declares entities; `error` says why.
  static XmlDocument read(const QString& path);
  static XmlDocument parse(const QByteArray& content);

  XmlNode root() const;
  QString error() const { return m_error; }
  QByteArray toXml() const;  // UTF-8

 private:
  std::shared_ptr<_xmlDoc> m_document;
  QString m_error;
};
