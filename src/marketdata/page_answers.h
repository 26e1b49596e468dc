// Ordinary answers cut out of the one answer that holds a whole page.
#pragma once

#include <string>
#include <string_view>

namespace marketdata {

// The answer that the server would have given to `request`, one of 4650, 4651, 4653, 4654, 4655, 4668, 4669 and 4670
// for the security of the page. Empty when the page can't answer it.
std::string answerFromPage(std::string_view page, std::string_view request);

}  // namespace marketdata
