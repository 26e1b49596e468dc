// Records of the screens' configuration.
#pragma once

#include <QObject>
#include <QPointer>
#include <QString>
#include <vector>

// A column of the panel with the figures of a single security.
struct EVyrGgPzxx {
  int index = 0;  // number of the column
  int width = 5;
  int pos = 0;
  QString name{};
};

// An entry of a page's menu or tab bar.
struct EVyrSegDict {
  QString name{};
  int ntypeid = -1;
  QString html{};  // address of a page
  QString blockid{};
  bool boemaction = false;  // does `stroemaction`
  QString stroemaction{};
  bool bcfgflag = false;
  bool bsecflag = false;  // of the second level
  int nsecindex = 0;
  int ncustomvalue = 5;
  QPointer<QObject> poemview{};  // the view that it shows
  std::vector<EVyrSegDict> psegarr{};

  // With its entries and without views.
  EVyrSegDict deepcopy() const {
    EVyrSegDict copy = *this;
    copy.poemview.clear();
    for (EVyrSegDict& entry : copy.psegarr) entry = entry.deepcopy();
    return copy;
  }
};
