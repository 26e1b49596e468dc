// The short codes of brokers whose editions differ. Screens compare the present edition, `CustomSetting::m_qsjc`:
//
//   if (isOneOf(settings.m_qsjc, {edition::VOBE, edition::VUKA})) ...
#pragma once

#include <QLatin1String>
#include <QString>
#include <algorithm>
#include <initializer_list>

namespace edition {

inline constexpr QLatin1String VYR("VYR");  // the one without a broker of its own
inline constexpr QLatin1String VAKE("VAKE"), VEPU("VEPU"), VERU("VERU"), VETU("VETU"), VIBU("VIBU"), VOBE("VOBE"),
    VOGI("VOGI"), VOLK("VOLK"), VOPI("VOPI"), VOSU("VOSU"), VOTA("VOTA"), VUDE("VUDE"), VUGE("VUGE"), VUJI("VUJI"),
    VUKA("VUKA"), VUMO("VUMO"), VUNE("VUNE"), VUTE("VUTE");
inline constexpr QLatin1String Q6J("Q6J"), VELI("VELI"), VIPO("VIPO"), VOGE("VOGE"), VOMI("VOMI"), VUNTAR("VUNTAR");

}  // namespace edition

inline bool isOneOf(const QString& code, std::initializer_list<QLatin1String> codes) {
  return std::ranges::any_of(codes, [&](QLatin1String one) { return code == one; });
}
