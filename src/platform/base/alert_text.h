// What an alert says, taken apart by whoever knows what matters in it. The alert shows captions and values in columns.
//
//   AlertText text = "请确认以下信息:";
//   text.list({{"操作类别", "买入", true}, {"委托价格", "19.00 元"}}).warn("买入价格高于涨停价!");
#pragma once

#include <QString>
#include <vector>

struct Fact {
  QString caption{}, value{};
  bool isKey = false;  // it stands out, as the side of an order does
};
using Facts = std::vector<Fact>;

class AlertText {
 public:
  struct Paragraph {
    QString text{};
    Facts facts{};  // in place of a text
    bool warns = false, reminds = false;
  };

  AlertText() = default;
  AlertText(const QString& text) { add(text); }
  template <std::size_t size>
  AlertText(const char (&text)[size]) : AlertText(QString(text)) {}

  // An empty one changes nothing. CR, LF and both together end a line.
  AlertText& add(const QString& text) { return append({.text = text}); }
  AlertText& warn(const QString& text) { return append({.text = text, .warns = true}); }
  // What the user should know before he agrees, but nothing is wrong.
  AlertText& remind(const QString& text) { return append({.text = text, .reminds = true}); }
  AlertText& list(const Facts& facts) { return append({.facts = facts}); }

  const std::vector<Paragraph>& paragraphs() const { return m_paragraphs; }
  bool isEmpty() const { return m_paragraphs.empty(); }
  // A fact is a line, "委托价格:   19.00 元", and paragraphs stand apart by an empty one.
  QString plain() const;
  // With each of its texts replaced.
  AlertText translated(QString (&translate)(const QString&)) const;

 private:
  AlertText& append(Paragraph paragraph);

  std::vector<Paragraph> m_paragraphs;
};
