#include "foundation/config/xml/xml.h"

#include <algorithm>

#include "crypto/cipher/text_keyed_des.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/config/xml/xml_parser.h"
#include "foundation/config/xml/xml_writer.h"
#include "foundation/system/files.h"
#include "foundation/text/encoding.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk_steps.h"

using namespace foundation;

namespace {

constexpr int kUtf7Page = 65000;
constexpr int kBig5Page = 950;

struct EncodingName {
  std::string_view name;
  int codePage;
};

// The first name of each code page is the one that is written.
constexpr EncodingName kEncodings[] = {{"GB2312", kGbkPage}, {"GBK", kGbkPage},      {"GB18030", kGbkPage},
                                       {"BIG5", kBig5Page},  {"UTF-16", kUtf16Page}, {"unicode", kUtf16BigEndianPage},
                                       {"UTF-7", kUtf7Page}, {"UTF-8", kUtf8Page}};

constexpr bool isUtf16(int codePage) { return codePage == kUtf16Page || codePage == kUtf16BigEndianPage; }

// The code page that the declaration at the start of the text names; 0 when it names none that is known.
int declaredCodePage(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\r\n";
  constexpr std::string_view kStart = "<?xml";
  text = trimLeft(text, kBlanks);
  if (!equalsIgnoringCase(text.substr(0, kStart.size()), kStart)) return 0;
  text = text.substr(kStart.size(), text.find("?>") - kStart.size());
  while (!(text = trimLeft(text, kBlanks)).empty()) {
    const std::size_t equals = text.find('=');
    if (equals == text.npos) return 0;
    const std::string_view name = trimRightGbk(text.substr(0, equals), kBlanks);
    text = trimLeft(text.substr(equals + 1), kBlanks);
    const std::size_t end = text.empty() ? text.npos : text.find(text.front(), 1);
    if (end == text.npos || (text.front() != '"' && text.front() != '\'')) return 0;
    if (equalsIgnoringCase(name, "encoding"))
      for (const EncodingName& encoding : kEncodings)
        if (equalsIgnoringCase(encoding.name, text.substr(1, end - 1))) return encoding.codePage;
    text.remove_prefix(end + 1);
  }
  return 0;
}

struct Mark {
  std::string_view bytes;
  int codePage;
};
constexpr Mark kMarks[] = {{"\xEF\xBB\xBF", kUtf8Page}, {"\xFF\xFE", kUtf16Page}, {"\xFE\xFF", kUtf16BigEndianPage}};

// The text in the tree's code page; nothing when mark and declaration contradict each other.
std::optional<std::string> decoded(std::string_view text, int codePage, std::optional<int> known) {
  for (const Mark& mark : kMarks) {
    if (!text.starts_with(mark.bytes)) continue;
    auto result = clibConvertText(text.substr(mark.bytes.size()), mark.codePage, codePage);
    const int declared = result ? declaredCodePage(*result) : 0;
    const bool agrees = isUtf16(mark.codePage) ? isUtf16(declared) : declared == kUtf8Page || declared == 0;
    return agrees ? result : std::nullopt;
  }
  if (known) return clibConvertText(text, *known, codePage);
  const int declared = declaredCodePage(text);
  if (isUtf16(declared)) return std::nullopt;
  if (declared == kBig5Page) return std::string(text);  // nothing converts it
  return clibConvertText(text, declared == 0 ? encodingOf(text) : declared, codePage);
}

// The plain text of an enciphered file; nothing when its lengths don't add up.
std::optional<std::string> deciphered(std::string content, std::string_view keyText) {
  constexpr std::size_t kBlock = 24;
  ByteReader in(content);
  const std::size_t length = in.u32();
  if (!in.ok() || (length + kBlock - 1) / kBlock * kBlock != in.left()) return std::nullopt;
  content.erase(0, in.position());
  if (!CDes3(keyText, 3).Decrypt(content)) return std::nullopt;
  content.resize(length);
  return content;
}

}  // namespace

bool CXML::LoadFile(const std::string& path, std::string_view keyText) {
  std::optional<std::string> content = readFile(path);
  if (content && !keyText.empty()) content = deciphered(std::move(*content), keyText);
  return content && LoadFromBuffer(*content);
}

bool CXML::LoadFromBuffer(std::string_view text, std::optional<int> knownCodePage) {
  const std::optional<std::string> content = decoded(text, codePage_, knownCodePage);
  if (content && parseXml(*this, *content, codePage_)) return true;
  Clear();
  return false;
}

std::optional<std::string> CXML::SaveToBuffer(int fileCodePage) {
  const auto encoding = std::ranges::find(kEncodings, fileCodePage, &EncodingName::codePage);
  XMLNODE* declaration = CreatePath("xml", XmlKind::declaration, kAsFirst);
  if (!GetAttribute(declaration, "version")) SetAttribute(declaration, "version", "1.0");
  SetAttribute(declaration, "encoding", encoding == std::end(kEncodings) ? "" : encoding->name);

  std::optional<std::string> content = clibConvertText(writeXml(*this), codePage_, fileCodePage);
  if (content && isUtf16(fileCodePage))
    content->insert(0, std::ranges::find(kMarks, fileCodePage, &Mark::codePage)->bytes);
  return content;
}
