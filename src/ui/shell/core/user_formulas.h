// The user's own formulas as dictionaries, and their import. What goes wrong is told by "MSG_POPUP_INFO".
//
// A dictionary has the members of `tag_INDEXINFO` under their names; "aPara" is a list of [name, minimum, maximum,
// step, default]. No dictionary carries a password.
#pragma once

#include <QVariantMap>
#include <optional>

struct SuperAnaly;
struct tag_INDEXINFO;

// Four lines: formula, statement, details, place. Empty without an error.
QString FormatGsCompileError(const SuperAnaly& error);

namespace UserFormulas {

// True when the formula was added and saved. Texts that are too long are cut; its parameters may be dictionaries too.
bool ImportGs(const QVariantMap& formula);
// From an export file of the desktop edition, whose password it asks for and waits. A damaged file adds nothing; of
// a sound one the formulas that are refused are told, and all others come. True when any came, or the file has none.
bool ImportGsByQV7File(const QString& path);

QVariantMap GetGsDicts(const tag_INDEXINFO* record);  // empty without a record
QVariantList GetUserGsArr();                          // "acCode", "acName" and "nIndexNo" of each
std::optional<QVariantMap> GetUserGsInfo(int number);
std::optional<QVariantMap> GetUserGsInfo2(const QString& name);
bool IsUserGsExist(const QString& name);

// Panes that showed it get MACD. False when there is none, or a file can't be written.
bool DeleteGs(const QString& name);
// After the file was replaced. False when it gave no formula.
bool ReloadGs();

void showTextOnly(const QString& text);

}  // namespace UserFormulas
