// The parameters of an indicator as a dictionary: "Zbxxmxzbname", "Zbxxmxzbtype", their number "ZbxxmxNum", and for
// each "ZbxxmxzbMax0", "ZbxxmxzbMin0", "ZbxxmxzbParam0", "ZbxxmxzbDefault0".
#pragma once

#include <QVariantMap>

struct Zbxxmx;

QVariantMap encodeWithCoder(const Zbxxmx& indicator);
Zbxxmx indicatorWithCoder(const QVariantMap& archive);
