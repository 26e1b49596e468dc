// Keeps what the user chose for the panes in step with the formulas: for whoever adds, changes, renames or deletes one.
#pragma once

#include <QLatin1String>
#include <QString>

class ZbxxInfo;
struct tag_INDEXINFO;

namespace notice {
// Charts compute again, and the picker lists the formulas anew.
inline constexpr QLatin1String kFormulasChanged("MSG_ZB_CHANGED");
}  // namespace notice

// After formulas were added, changed, deleted or restored from a file. Reads the stored choices and parameters again,
// and posts that notice.
void announceChangedFormulas();

// False for an imported formula that has the name of another one: stored choices and parameters are the other's.
bool ownsItsName(const tag_INDEXINFO& formula);

// What is lost when this formula goes or gets another name, or when this successor replaces it: lines of others that
// read it. Empty when nothing is.
QString lossOfReaders(const tag_INDEXINFO& formula, const tag_INDEXINFO* successor = nullptr);

// Why this formula can't be deleted: it is the choice for one of the first three panes of a chart. Empty when it can.
QString IsDefZbFlag(const ZbxxInfo& choices, const QString& name);
