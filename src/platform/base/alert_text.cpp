#include "platform/base/alert_text.h"

#include <QStringList>

AlertText& AlertText::append(Paragraph paragraph) {
  paragraph.text = paragraph.text.replace("\r\n", "\n").replace(u'\r', u'\n').trimmed();
  if (!paragraph.text.isEmpty() || !paragraph.facts.empty()) m_paragraphs.push_back(std::move(paragraph));
  return *this;
}

QString AlertText::plain() const {
  QStringList texts;
  for (const Paragraph& paragraph : m_paragraphs) {
    QStringList lines;
    for (const Fact& fact : paragraph.facts) lines << fact.caption + ":   " + fact.value;
    texts << (lines.isEmpty() ? paragraph.text : lines.join(u'\n'));
  }
  return texts.join("\n\n");
}

AlertText AlertText::translated(QString (&translate)(const QString&)) const {
  AlertText result = *this;
  for (Paragraph& paragraph : result.m_paragraphs) {
    paragraph.text = translate(paragraph.text);
    for (Fact& fact : paragraph.facts) fact = {translate(fact.caption), translate(fact.value), fact.isKey};
  }
  return result;
}
