#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Form/FormReader.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

FormElement Read(const QByteArray& xml) {
  FormElement form = ReadForm(xml).value();
  Inherit(form);
  return form;
}

TEST(FormReader, KeepsWhatBelongsTogetherInItsOrder) {
  const FormElement form = Read(R"(<?xml version="1.0" encoding="ISO-8859-1"?>
    <form theme="Dark"><!-- a note -->
      <Input TEXT="a" text="b" color="red"><choice value="1"/><entry/><choice type="OtherValue"/>text</Input>
      <unknown><input text="lost"/></unknown>
      <section><presenter><entry source="Prices.pdf"/><choice/></presenter></section>
      <formlink><label text="{name}"/></formlink>
    </form>)");
  EXPECT_TRUE(form.DarkTheme());
  ASSERT_EQ(form.Content.size(), 3);
  const FormElement& input = form.Content[0];
  EXPECT_EQ(input.Text(), "b");
  EXPECT_EQ(input.Attribute("Color"), "red");
  EXPECT_EQ(input.Content.size(), 2);
  EXPECT_EQ(input.Choices().size(), 1);
  EXPECT_TRUE(input.OtherValueChoice());
  EXPECT_FALSE(input.NoValueChoice());
  EXPECT_EQ(form.Content[1].Content[0].Content.size(), 1);
  EXPECT_EQ(form.Content[2].Type(), "formlink");
  EXPECT_EQ(form.Content[2].Content[0].Text(), "{name}");
}

TEST(FormReader, HandsAttributesDown) {
  const FormElement form = Read(R"(<form text="F" mandatory="1" titlecolor="#FF0000">
      <section visiblewhen="a" disabled="true" valuekey="k">
        <input text="" mandatory="true"><choice/></input>
        <input text="own" disabled="false" mandatory="yes"/>
        <formlink/>
      </section></form>)");
  const FormElement& section = form.Content[0];
  EXPECT_EQ(section.Content[0].Text(), "F");
  EXPECT_EQ(section.Content[0].ValueKey(), "k");
  EXPECT_EQ(section.Content[0].Rule.ComparisonKeys(), QStringList{"a"});
  EXPECT_TRUE(section.Content[0].IsDisabled());
  EXPECT_FALSE(section.Content[0].Flag("mandatory")) << "the section is not mandatory";
  EXPECT_TRUE(section.Content[0].Content[0].Text().isEmpty()) << "choices inherit nothing";
  EXPECT_EQ(section.Content[1].Text(), "own");
  EXPECT_FALSE(section.Content[1].IsDisabled());
  EXPECT_TRUE(section.Content[2].Rule.ComparisonKeys().isEmpty()) << "form links inherit nothing";
}

TEST(FormReader, ReadsValuesTolerantly) {
  const struct {
    const char* Attributes;
    double Ratio;
    FormItemStyle Style;
  } cases[] = {
      {"", 1, FormItemStyle::Center},
      {"aspectRatio='10' style='left'", 5, FormItemStyle::Left},
      {"aspectRatio='0.1' style='2'", 0.2, FormItemStyle::Left},
      {"aspectRatio='1,5' style='Left'", 5, FormItemStyle::Center},
      {"aspectRatio='NaN' style='7'", 1, FormItemStyle::Center},
  };
  for (const auto& c : cases) {
    const FormElement form = Read("<form " + QByteArray(c.Attributes) + "/>");
    EXPECT_EQ(form.AspectRatioValue(), c.Ratio) << c.Attributes;
    EXPECT_EQ(form.Style(), c.Style) << c.Attributes;
  }
}

TEST(FormReader, TellsWhereABrokenFileBreaks) {
  const auto failureOf = [](const QByteArray& xml) -> QString {
    try {
      return ReadForm(xml) ? "a form" : "no form";
    } catch (const FormException& failure) {
      return failure.what();
    }
  };
  const QByteArray bomb = R"(<!DOCTYPE form [<!ENTITY a "aaaaaaaaaa">)";
  QByteArray entities;
  for (char name = 'b'; name < 'k'; ++name)
    entities += QByteArray("<!ENTITY ") + name + " \"" +
                QByteArray("&x;").replace('x', QByteArray(1, name - 1)).repeated(10) + "\">";
  const struct {
    const char* Why;
    QByteArray Xml;
    const char* Told;
  } cases[] = {
      {"another kind's file", "<quizz><form/></quizz>", "no form"},
      {"letter case counts", "<Form/>", "no form"},
      {"cut off", "<form>\n<input>", "(line 2, column 7)"},
      {"empty", "", "line 1"},
      {"two roots", "<form/><form/>", "line 1"},
      {"nested too deeply", "<form>" + QByteArray("<section>").repeated(100000), "nested too deeply"},
      {"entity bomb", bomb + entities + "]><form text='&j;'/>", "line"},
      {"a file from outside", "<!DOCTYPE form [<!ENTITY a SYSTEM 'file:///etc/passwd'>]><form text='&a;'/>", "line"},
  };
  for (const auto& c : cases)
    EXPECT_TRUE(failureOf(c.Xml).contains(c.Told)) << c.Why << ": " << failureOf(c.Xml).toStdString();
}

}  // namespace
}  // namespace Ivra::Testing
