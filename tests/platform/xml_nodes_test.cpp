#include "platform/base/xml_nodes.h"

#include <gtest/gtest.h>

#include "support/paths.h"

TEST(XmlNodes, ReadAttributesAndPaths) {
  const auto file = XmlDocument::parse(R"(<?xml version="1.0" encoding="UTF-8"?>
    <Nodes><Lx ID="a"><Item Code="12手" Yes="yes" One="1" True="true"/><Item/></Lx><Lx ID="b"/></Nodes>)");
  const XmlNode root = file.root();
  ASSERT_TRUE(root) << file.error().toStdString();
  ASSERT_EQ(root.select("/Nodes/Lx").size(), 2u);
  ASSERT_EQ(root.child("Lx").select("./Item").size(), 2u);
  XmlNode item = root.select("//Item").front();
  EXPECT_EQ(item.GetAttrbuteIntValue("Code"), 12);
  EXPECT_EQ(item.GetAttributeStringValue("Code"), "12手");
  EXPECT_TRUE(item.GetAttrbuteBoolValue("Yes") && item.GetAttrbuteBoolValue("One"));
  EXPECT_FALSE(item.GetAttrbuteBoolValue("True") || item.GetAttrbuteBoolValue("Missing"));
  EXPECT_EQ(item.GetAttributeStringValue("Missing"), "");
  item.SetAttributeStringValue("Missing", "x");
  item.SetAttributeStringValue("Code", "a<&\"");
  EXPECT_FALSE(item.IsAttriExit("Missing"));
  EXPECT_EQ(XmlDocument::parse(file.toXml()).root().select("//Item").front().GetAttributeStringValue("Code"), "a<&\"");
}

TEST(XmlNodes, RefuseWhatIsDamagedOrDangerous) {
  const QByteArray deep = QByteArray("<a>").repeated(100000) + QByteArray("</a>").repeated(100000);
  for (const QByteArray& content :
       {QByteArray(), QByteArray("<a><b></a>"), deep,
        QByteArray("<!DOCTYPE a [<!ENTITY x SYSTEM \"file:///etc/hostname\">]><a>&x;</a>")}) {
    const auto file = XmlDocument::parse(content);
    EXPECT_FALSE(file.root()) << content.left(60).toStdString();
    EXPECT_FALSE(file.error().isEmpty());
  }
  const auto missing = XmlDocument::read("/nowhere/a.xml");
  EXPECT_TRUE(missing.root().select("//a").empty() && missing.root().children().empty());
  EXPECT_TRUE(missing.error().startsWith("/nowhere/a.xml"));
}

TEST(XmlNodes, ReadTheShippedFrame) {
  const auto file = XmlDocument::read(QString::fromStdString(sourceFolder()) + "/resources/home/syscfg/UIConfig.xml");
  EXPECT_FALSE(file.root().select("/Root/UI/Nav/Frame/Item").empty()) << file.error().toStdString();
}
