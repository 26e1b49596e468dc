// XML text into a tree.
//
// The reader is lenient where files of this system need it: names may hold any characters, attribute values stand
// in either kind of quotes, end tags may differ from their start tags in case. It is strict where a file would be
// misread: every element is closed, nothing but markup stands outside the root element, elements lie at most 256
// deep. Texts lose the blanks around them. There are no document types.
#pragma once

#include <string_view>

class CXMLCore;

namespace foundation {

// Replaces the document by what `text` holds, GBK or UTF-8 by its code page; zero bytes may follow it. False for
// anything that isn't well-formed; the document then holds what came before the fault.
bool parseXml(CXMLCore& document, std::string_view text, int codePage);

}  // namespace foundation
