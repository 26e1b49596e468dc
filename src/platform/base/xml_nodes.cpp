/*
 * Reads XML through libxml2 and hands out its elements as small values. XmlDocument::parse builds
 * the tree, and read only adds the file and its errors. Each node that a document hands out shares
 * ownership of the whole tree beside its raw pointer, so it stays valid after the XmlDocument is
 * gone. What is not found is a node without pointer, which answers with empty values, so calls can
 * be chained without a check in between. Nodes of one document work on the same tree: a changed
 * attribute shows in the others and in toXml.
 */
#include "platform/base/xml_nodes.h"

#include <libxml/parser.h>
#include <libxml/tree.h>
#include <libxml/xpath.h>

#include <QFile>

#include "platform/base/values.h"

// 67,108,864 bytes, which also keeps the size within the int that the parser takes.
static constexpr qint64 kLargestXmlFile = 64 << 20;

// The pointer is borrowed from `utf8`. A temporary lives until the end of the full expression, so
// use the result within the same call and do not store it.
static const xmlChar* xmlText(const QByteArray& utf8) { return reinterpret_cast<const xmlChar*>(utf8.constData()); }

// Takes over a text that libxml2 has allocated. Null, as for a missing attribute, becomes an empty
// text.
static QString takeText(xmlChar* text) {
  const QString result = QString::fromUtf8(reinterpret_cast<const char*>(text));
  xmlFree(text);
  return result;
}

// An entity could hold more text than the file, or another file's.
static bool declaresEntities(const xmlDoc* document) { return document->intSubset && document->intSubset->entities; }

QString XmlNode::name() const {
  return m_node ? QString::fromUtf8(reinterpret_cast<const char*>(m_node->name)) : QString();
}

QString XmlNode::text() const { return m_node ? takeText(xmlNodeGetContent(m_node)) : QString(); }

std::vector<XmlNode> XmlNode::children() const {
  std::vector<XmlNode> result;
  // Steps over the texts and comments between elements, in the order of the document.
  for (xmlNode* node = m_node ? xmlFirstElementChild(m_node) : nullptr; node; node = xmlNextElementSibling(node))
    result.push_back(XmlNode(m_document, node));
  return result;
}

std::vector<XmlNode> XmlNode::children(const QString& name) const {
  std::vector<XmlNode> result = children();
  // Keeps the order, so that child() gets the first one of this name.
  std::erase_if(result, [&](const XmlNode& node) { return node.name() != name; });
  return result;
}

XmlNode XmlNode::child(const QString& name) const {
  const auto found = children(name);
  return found.empty() ? XmlNode() : found.front();
}

std::vector<XmlNode> XmlNode::select(const char* path) const {
  std::vector<XmlNode> result;
  if (!m_node) return result;
  const std::unique_ptr<xmlXPathContext, void (*)(xmlXPathContext*)> context(xmlXPathNewContext(m_document.get()),
                                                                             xmlXPathFreeContext);
  // Relative paths such as "./Item" start here; those that begin with "/" still start at the
  // document.
  context->node = m_node;
  const std::unique_ptr<xmlXPathObject, void (*)(xmlXPathObject*)> found(
      xmlXPathEval(reinterpret_cast<const xmlChar*>(path), context.get()), xmlXPathFreeObject);
  // Null means that the path could not be evaluated. Builds without assertions go on with an empty
  // result.
  Q_ASSERT_X(found, "XmlNode::select", path);
  // An expression such as count(Item) yields a number and has no set of nodes.
  if (!found || !found->nodesetval) return result;
  // A path may also select attributes or texts, which XmlNode cannot stand for; they are passed
  // over.
  for (int i = 0; i < found->nodesetval->nodeNr; ++i)
    if (found->nodesetval->nodeTab[i]->type == XML_ELEMENT_NODE)
      result.push_back(XmlNode(m_document, found->nodesetval->nodeTab[i]));
  return result;
}

QString XmlNode::GetAttributeStringValue(const QString& name) const {
  return m_node ? takeText(xmlGetNoNsProp(m_node, xmlText(name.toUtf8()))) : QString();
}

int XmlNode::GetAttrbuteIntValue(const QString& name) const { return intOf(GetAttributeStringValue(name)); }

bool XmlNode::GetAttrbuteBoolValue(const QString& name) const {
  const QString value = GetAttributeStringValue(name);
  // Stricter than flagOf: "2", "Y" and "true" are false here.
  return value == u"1" || value.compare(u"YES", Qt::CaseInsensitive) == 0;
}

bool XmlNode::IsAttriExit(const QString& name) const {
  return m_node && xmlHasNsProp(m_node, xmlText(name.toUtf8()), nullptr);
}

void XmlNode::SetAttributeStringValue(const QString& name, const QString& value) {
  // xmlSetProp would create a missing attribute, hence the question first.
  if (IsAttriExit(name)) xmlSetProp(m_node, xmlText(name.toUtf8()), xmlText(value.toUtf8()));
}

XmlDocument XmlDocument::read(const QString& path) {
  XmlDocument result;
  QFile file(path);
  if (!file.exists() || !file.open(QIODevice::ReadOnly)) {
    result.m_error =
        path + (file.exists() ? QStringLiteral(": ") + file.errorString() : QStringLiteral(": no such file"));
    return result;
  }
  // One byte more than allowed is enough for parse to see that the file is too large, without
  // reading the rest.
  result = parse(file.read(std::min(file.size(), kLargestXmlFile) + 1));  // it allocates what it is asked for
  if (!result.m_error.isEmpty()) result.m_error.prepend(path + QStringLiteral(": "));
  return result;
}

XmlDocument XmlDocument::parse(const QByteArray& content) {
  XmlDocument result;
  // Must come before the cast to int below.
  if (content.size() > kLargestXmlFile) {
    result.m_error = QStringLiteral("larger than 64 MB");
    return result;
  }
  const std::unique_ptr<xmlParserCtxt, void (*)(xmlParserCtxt*)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  // Without XML_PARSE_HUGE the parser itself bounds depth and the length of names and texts.
  result.m_document.reset(
      xmlCtxtReadMemory(parser.get(), content.constData(), int(content.size()), nullptr, nullptr,
                        XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NOCDATA),
      xmlFreeDoc);
  if (!result.m_document) {
    // The error belongs to the parser, so its text is copied while that still exists. Messages of
    // libxml2 end in a line break, which is trimmed.
    const xmlError* error = xmlCtxtGetLastError(parser.get());
    result.m_error =
        error ? QStringLiteral("line %1: %2").arg(error->line).arg(QString::fromUtf8(error->message).trimmed())
              : QStringLiteral("no XML");
  } else if (declaresEntities(result.m_document.get())) {
    // Reading a text would expand the references in it, so the tree is dropped before a node can
    // be taken from it.
    result.m_document.reset();
    result.m_error = QStringLiteral("declares entities");
  }
  return result;
}

XmlNode XmlDocument::root() const {
  return m_document ? XmlNode(m_document, xmlDocGetRootElement(m_document.get())) : XmlNode();
}

QByteArray XmlDocument::toXml() const {
  if (!m_document) return {};
  xmlChar* text = nullptr;
  int size = 0;
  // Allocates the buffer, which is copied and then freed here. If that fails, the text stays null
  // and the size 0, and the result is empty.
  xmlDocDumpMemoryEnc(m_document.get(), &text, &size, "UTF-8");
  const QByteArray result(reinterpret_cast<const char*>(text), size);
  xmlFree(text);
  return result;
}
