/*
 * Reads XML in one forward pass and builds the tree through the document's insert calls. Each
 * branch of parse() takes its opening mark and leaves at_ behind what it has read. open_ and
 * previous_ tell where the next node goes: a start tag moves them down into the new element, an
 * end tag back up to its parent. A false from any helper ends the whole pass, and the nodes made
 * so far stay in the document.
 */
#include "foundation/config/xml/xml_parser.h"

#include <algorithm>
#include <string>

#include "foundation/config/xml/xml_document.h"
#include "foundation/text/escapes.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk_steps.h"

namespace foundation {
namespace {

constexpr int kDeepest = 256;
constexpr std::string_view kBlanks = " \t\r\n";
constexpr std::string_view kNameEnds = " \t\r\n<>/?=\"";

// None of the characters that XML gives a meaning is the second byte of a GBK character, but "]" is.
class Parser {
 public:
  Parser(CXMLCore& document, std::string_view text, int codePage)
      : document_(document), text_(text), codePage_(codePage) {}

  bool parse() {
    while (skipBlanks()) {
      // The longer marks are tried before "<", which would match them all.
      if (take("</")) {
        if (!endTag()) return false;
      } else if (takeCdataStart()) {
        if (!cdata()) return false;
      } else if (take("<!--")) {
        if (!comment()) return false;
      } else if (take("<?")) {
        if (!tag(XmlKind::declaration)) return false;
      } else if (take("<")) {
        if (!tag(XmlKind::openElement)) return false;
      } else if (!text()) {
        return false;
      }
    }
    // An element still open here was never closed.
    return !open_;
  }

 private:
  bool endTag() {
    skipBlanks();
    const std::size_t end = text_.find('>', at_);
    if (end == text_.npos || end == at_ || !open_) return false;
    if (!equalsIgnoringCase(decoded(trimmedEnd(text_.substr(at_, end - at_))), document_.GetNodeText(open_)))
      return false;
    at_ = end + 1;
    // What follows the end tag becomes a sibling of the closed element, so that is noted before
    // open_ moves to the parent.
    previous_ = open_;
    open_ = open_->parent;
    --depth_;
    return true;
  }

  bool cdata() {
    // Goes by whole characters: one whose second byte is "]", followed by "]>", would look like
    // the end to a search by bytes.
    std::size_t end = at_;
    while (end < text_.size() && !text_.substr(end).starts_with("]]>")) end += gbkCharacterSize(text_, end);
    if (end >= text_.size()) return false;
    return insertUpTo(end, 3, XmlKind::cdata);
  }

  bool comment() {
    const std::size_t end = text_.find("-->", at_);
    return end != text_.npos && insertUpTo(end, 3, XmlKind::comment);
  }

  bool insertUpTo(std::size_t end, std::size_t closing, XmlKind kind) {
    previous_ = document_.InsertNode(open_, previous_, text_.substr(at_, end - at_), kind);
    at_ = end + closing;
    return true;
  }

  // A start tag or a declaration, from its name to its end.
  bool tag(XmlKind kind) {
    const std::string_view name = skipBlanks() ? decoded(takeName()) : std::string_view();
    if (name.empty() || at_ >= text_.size()) return false;
    // The name may lie in decoded_, so it is stored before attributes() decodes again. A second
    // element at the top level comes back as the existing root, which then gets its attributes and
    // content as well.
    XMLNODE* node = document_.InsertNode(open_, previous_, name, kind);
    if (!attributes(node)) return false;
    previous_ = node;
    if (kind == XmlKind::declaration) return take("?>");
    if (take("/>")) {
      document_.SetNodeType(node, XmlKind::emptyElement);
      return true;
    }
    // The 256th level is still accepted, the 257th isn't.
    if (!take(">") || ++depth_ > kDeepest) return false;
    document_.SetNodeType(node, XmlKind::element);
    open_ = node;
    // Null in a new element; in a root element that was reused, content goes on after what it has.
    previous_ = node->lastChild;
    return true;
  }

  bool attributes(XMLNODE* node) {
    // Stops at whatever can't begin a name; the caller then checks that it is a proper end of the
    // tag.
    while (skipBlanks() && kNameEnds.find(text_[at_]) == kNameEnds.npos) {
      const std::string_view name = takeName();
      if (!skipBlanks() || !take("=") || !skipBlanks()) return false;
      const char quote = text_[at_];
      if (quote != '"' && quote != '\'') return false;
      const std::size_t end = text_.find(quote, at_ + 1);
      if (end == text_.npos) return false;
      // Appended without a search, so repeated names are kept in order and lookups find the first.
      XMLATTRIB* attribute = document_.AppendAttr(node);
      document_.SetAttrName(attribute, decoded(name));
      if (attribute->name.IsEmpty()) return false;
      document_.SetAttrValue(attribute, decoded(text_.substr(at_ + 1, end - at_ - 1)));
      at_ = end + 1;
    }
    return true;
  }

  bool text() {
    const std::size_t end = text_.find('<', at_);
    if (end == text_.npos || !open_) return false;
    // Trimmed before decoding, so blanks that come out of escapes stay.
    const std::string_view text = trimmedEnd(text_.substr(at_, end - at_));
    previous_ = document_.InsertNode(open_, previous_, decoded(text), XmlKind::text);
    at_ = end;
    return true;
  }

  // False at the end of the text.
  bool skipBlanks() {
    at_ = std::min(text_.find_first_not_of(kBlanks, at_), text_.size());
    return at_ < text_.size();
  }

  bool take(std::string_view mark) {
    if (!text_.substr(at_).starts_with(mark)) return false;
    at_ += mark.size();
    return true;
  }

  bool takeCdataStart() {
    constexpr std::string_view kStart = "<![CDATA[";
    if (text_[at_] != '<' || !equalsIgnoringCase(text_.substr(at_, kStart.size()), kStart)) return false;
    at_ += kStart.size();
    return true;
  }

  std::string_view takeName() {
    const std::size_t end = std::min(text_.find_first_of(kNameEnds, at_), text_.size());
    const std::string_view name = text_.substr(at_, end - at_);
    at_ = end;
    return name;
  }

  static std::string_view trimmedEnd(std::string_view text) {
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
  }

  // Lasts until the next call.
  std::string_view decoded(std::string_view text) {
    if (text.find('&') == text.npos) return text;
    return decoded_ = clibXmlUnescape(text, codePage_);
  }

  CXMLCore& document_;
  std::string_view text_;
  int codePage_;
  std::size_t at_ = 0;
  XMLNODE* open_ = nullptr;      // the element whose content is being read
  XMLNODE* previous_ = nullptr;  // the last node in it
  int depth_ = 0;
  std::string decoded_;
};

}  // namespace

bool parseXml(CXMLCore& document, std::string_view text, int codePage) {
  document.DeleteAllNodes();
  const std::size_t end = std::min(text.find('\0'), text.size());
  // "<a/>" with two zero bytes after it is read; with a zero byte and then an x it is refused, and
  // the document stays empty.
  const bool endsThere = text.find_first_not_of('\0', end) == text.npos;
  return endsThere && Parser(document, text.substr(0, end), codePage).parse();
}

}  // namespace foundation
