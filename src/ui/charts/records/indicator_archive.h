// The parameters of an indicator as a dictionary: "Zbxxmxzbname", "Zbxxmxzbtype", their number "ZbxxmxNum", and for
// each, from 1, "ZbxxmxzbMax1", "ZbxxmxzbMin1", "ZbxxmxzbParam1", "ZbxxmxzbDefault1". For plug-ins and editions;
// nothing here uses it.
#pragma once

#include <QVariantMap>

struct Zbxxmx;

QVariantMap encodeWithCoder(const Zbxxmx& indicator);
Zbxxmx indicatorWithCoder(const QVariantMap& archive);
