// The red explanations below a few query lists.
#pragma once

#include <QString>

// Empty for most lists.
QString helpBelowList(int queryIndex, const QString& broker);
