// The formula that the user is editing, and the commands by which the editor's pages work on it.
//
//   call     vyr-frame:WebCall;;;;vyrBjzb;;REQUEST;;CALLBACK    REQUEST is percent-encoded JSON, named by "zbFunc"
//   answer   CALLBACK("", "", "", JSON)                         mostly {"result": 1 or 0, "msg": text}
//
//   getZbInfo                        answers with the formula, and whether it "isUnsaved"
//   getFunctions                     answers with [name, arguments, caption, help] of all that the language offers
//   checkAcCode   acCode             whether the formula may have this name
//   resetAcCode   newAcCode, zbInfo  renames it
//   setParam      result, zbInfo     goes on to its source
//   explainZb     zbInfo             only takes what was typed: there are no explanations
//   compileZb     zbInfo             an error also has "start" and "length", in the characters of the page
//   saveZb, changeZb   zbInfo        adds it, or replaces the formula that was opened
//
// "zbInfo" holds members of the formula; those that it lacks stay. The engine's formula changes only by a save that
// compiles.
#pragma once

#include <QVariantMap>

#include "formula/engine/storage/formula_record.h"

struct EditorOutcome {
  enum class Next { stay, editSource, askBeforeSaving, close };

  QString callback{};
  QString answer{};  // for the page; empty: none
  Next next = Next::stay;
  QString told{};  // to the user: what the change would cost, or where the formula is listed now
};

class FormulaBridge {
 public:
  // A number that names no formula of the user's begins a new one.
  FormulaBridge(int number, bool isForPricePane);

  // A link that is no command does nothing.
  EditorOutcome urlCall(const QString& link);

  bool isUnsaved() const { return description() != m_saved; }
  // Whether both began with the same formula, as it was then.
  bool hasOriginOf(const FormulaBridge& other) const { return m_saved == other.m_saved; }
  void discardChanges() { m_saved = description(); }
  // The user agreed to what was asked: the next save doesn't ask again.
  void acceptCost() { m_mayCost = true; }

 private:
  QString refusalOfName(const QString& name) const;
  QString UpdateGsInfo(const QVariantMap& request);  // the reason why nothing was taken; empty on success
  QVariantMap description() const;
  QVariantMap compileError() const;
  QString costOfChange() const;
  QVariantMap save();

  const bool m_isForPricePane;
  tag_INDEXINFO m_record;
  QString m_straccode;  // the formula's name in the engine; empty while it is new
  QVariantMap m_saved;  // its description when it was opened, or last saved
  bool m_mayCost = false;
};
