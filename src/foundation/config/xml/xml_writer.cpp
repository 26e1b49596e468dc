#include "foundation/config/xml/xml_writer.h"

#include "foundation/config/xml/xml_document.h"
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
      case XmlKind::text: return text(node.text);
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
      text(child->text);
    } else {
      tag("<", node, ">\r\n");
      nodes(child, depth + 1);
      out_.append(depth, '\t');
    }
    out_ += "</";
    name(node.text);
    out_ += '>';
  }

  void tag(std::string_view opening, const XMLNODE& node, std::string_view closing) {
    out_ += opening;
    name(node.text);
    for (const XMLATTRIB* attribute = node.firstAttribute; attribute; attribute = attribute->next) {
      out_ += ' ';
      name(attribute->name);
      out_ += "=\"";
      escaped(attribute->value);
      out_ += '"';
    }
    out_ += closing;
  }

  void escaped(std::string_view text) { out_ += clibXmlEscape(text); }

  void number(char character) { out_ += "&#" + std::to_string(int(character)) + ';'; }

  // What would end a name, or make it another kind of markup, is written as a number.
  void name(std::string_view name) {
    for (std::size_t end; (end = name.find_first_of(" =/?!")) != name.npos; name.remove_prefix(end + 1)) {
      escaped(name.substr(0, end));
      number(name[end]);
    }
    escaped(name);
  }

  // Readers take the blanks around a text away, so these are numbers too.
  void text(std::string_view text) {
    for (; text.starts_with(' '); text.remove_prefix(1)) number(' ');
    const std::size_t end = text.find_last_not_of(' ') + 1;
    escaped(text.substr(0, end));
    for (std::size_t i = end; i < text.size(); ++i) number(' ');
  }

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
