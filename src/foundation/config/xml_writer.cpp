#include "foundation/config/xml_writer.h"

#include "foundation/config/xml_document.h"
#include "foundation/text/escapes.h"

namespace foundation {
namespace {

class Writer {
 public:
  explicit Writer(const CXMLCore& document) : document_(document) {}

  TClibStr write() {
    nodes(document_.GetFirstChild(nullptr), 0);
    return TClibStr(std::move(out_));
  }

 private:
  void nodes(const XMLNODE* first, int depth) {
    for (const XMLNODE* node = first; node; node = document_.GetNextSibling(node)) {
      if (node->kind == XmlKind::openElement) continue;
      out_.append(depth, '\t');
      content(*node, depth);
      out_ += "\r\n";
    }
  }

  void content(const XMLNODE& node, int depth) {
    switch (node.kind) {
      case XmlKind::declaration: return tag("<?", node, "?>");
      case XmlKind::emptyElement:
      case XmlKind::element: return element(node, depth);
      case XmlKind::text: return escaped(node.text);
      case XmlKind::comment: return literal("<!--", node.text, "-->");
      case XmlKind::cdata: return literal("<![CDATA[", node.text, "]]>");
      case XmlKind::openElement: return;
    }
  }

  void element(const XMLNODE& node, int depth) {
    const XMLNODE* child = node.firstChild;
    if (!child) return tag("<", node, "/>");
    if (child->kind == XmlKind::text && !child->next) {
      if (child->text.IsEmpty()) return tag("<", node, "/>");
      tag("<", node, ">");
      escaped(child->text);
    } else {
      tag("<", node, ">\r\n");
      nodes(child, depth + 1);
      out_.append(depth, '\t');
    }
    out_ += "</";
    escaped(node.text);
    out_ += '>';
  }

  void tag(std::string_view opening, const XMLNODE& node, std::string_view closing) {
    out_ += opening;
    escaped(node.text);
    for (const XMLATTRIB* attribute = node.firstAttribute; attribute; attribute = attribute->next) {
      out_ += ' ';
      escaped(attribute->name);
      out_ += "=\"";
      escaped(attribute->value);
      out_ += '"';
    }
    out_ += closing;
  }

  void escaped(std::string_view text) { out_ += clibXmlEscape(text); }

  void literal(std::string_view opening, std::string_view text, std::string_view closing) {
    out_ += opening;
    out_ += text;
    out_ += closing;
  }

  const CXMLCore& document_;
  std::string out_;
};

}  // namespace

TClibStr writeXml(const CXMLCore& document) { return Writer(document).write(); }

}  // namespace foundation
