// Codes and pinyin initials of securities, for a search without a server. The file "syscfg/hspy.dat" is optional:
// UTF-8, lines of "market|code|initials" that end with CR LF.
#pragma once

#include <QList>
#include <QMap>
#include <QString>

#include "platform/weak.h"

class CodeDictionary : public Receiver {
 public:
  struct Entry {
    int setcode = 0;
    QString code{};
    QString initials{};

    bool operator==(const Entry&) const = default;
  };

  // Reads the file when it is first asked for.
  static CodeDictionary& sharedInstance();
  CodeDictionary();

  // The entries whose code or initials begin with `text`, in any case, by market and code.
  QList<Entry> find(const QString& text, int most) const;

  // Set by whoever knows of a newer file: then the next notice "ACTION_HQDML" has it read.
  bool m_bdmlflag = false;

 private:
  void OnFxHqDml();
  void load();

  QMap<QString, Entry> m_hspydict;  // by market and code: "1600000"
};
