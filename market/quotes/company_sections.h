// The texts about a company, made of its figures. Tables are drawn with characters and lined up by bytes of GBK.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "market/world/world.h"

namespace market {

inline constexpr std::array<std::string_view, 6> sectionTitles = {"最新提示", "公司概况", "财务分析",
                                                                  "股东研究", "股本结构", "分红扩股"};

std::string sectionText(World& world, const Security& company, std::size_t section);

}  // namespace market
