// Classes that configuration files name: pages, containers, services.
//
//   ClassRegistry<Page, const FrameItem&> pages;
//   pages.add<QuotePage>("HQCOMBO");
//   std::unique_ptr<Page> page = pages.make("HQCOMBO", item);
#pragma once

#include <QHash>
#include <QString>
#include <functional>
#include <memory>
#include <utility>

template <class Base, class... Arguments>
class ClassRegistry {
 public:
  using Maker = std::function<std::unique_ptr<Base>(Arguments...)>;

  // The first registration of a name wins; false when it is taken, or empty.
  bool add(const QString& name, Maker maker) {
    if (name.isEmpty() || !maker || contains(name)) return false;
    m_makers.insert(name, std::move(maker));
    return true;
  }
  template <class Class>
  bool add(const QString& name) {
    return add(name, [](Arguments... arguments) -> std::unique_ptr<Base> {
      return std::make_unique<Class>(std::forward<Arguments>(arguments)...);
    });
  }

  bool contains(const QString& name) const { return m_makers.contains(name); }

  // Nothing when no class has this name.
  std::unique_ptr<Base> make(const QString& name, Arguments... arguments) const {
    const Maker maker = m_makers.value(name);
    return maker ? maker(std::forward<Arguments>(arguments)...) : nullptr;
  }

 private:
  QHash<QString, Maker> m_makers;
};
