// A text of the broker that the user must accept before logging in: a check box, and the text's name, which opens it.
// The day of the acceptance is kept in the settings.
#pragma once

#include <QWidget>

#include "settings/user_settings.h"

class QCheckBox;

class ConsentRow : public QWidget {
 public:
  // `path` is that of an HTML file. It is shown as a document: it runs no script and loads nothing from the network.
  ConsentRow(const QString& name, const QString& path, CustomSetting& settings, int CustomSetting::*acceptedOn);

  const QString& name() const { return m_name; }
  QCheckBox* box() const { return m_box; }

 private:
  void showText();

  const QString m_name, m_path;
  QCheckBox* const m_box;
};
