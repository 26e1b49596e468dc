// A tree into XML text.
//
//   declaration            <?name attributes?>
//   empty element          <name attributes/>          also an element without children or with an empty text
//   element with a text    <name attributes>text</name>
//   element with children  start tag, children one tab deeper, end tag, each on lines of their own
//   comment, CDATA         <!--text-->   <![CDATA[text]]>
//
// Lines end in CR LF. The bytes stay in the document's code page.
#pragma once

#include "foundation/text/byte_text.h"

class CXMLCore;

namespace foundation {

TClibStr writeXml(const CXMLCore& document);

}  // namespace foundation
