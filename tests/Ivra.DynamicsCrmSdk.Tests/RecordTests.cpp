#include <gmock/gmock.h>

#include "Ivra.DynamicsCrmSdk/Query/QueryExpression.h"
#include "Ivra.DynamicsCrmSdk/Utilities/XmlElement.h"
#include "Support/Printing.h"
#include "Support/TempFolder.h"

namespace Ivra::DynamicsCrmSdk {
namespace {

const QUuid Someone("{00112233-4455-6677-8899-aabbccddeeff}");

Decimal Amount(const char* text) { return Decimal::Parse(QString(text)).value(); }

template <class T>
QByteArray ContentOf(const T& value) {
  XmlText xml;
  value.ToValueXml(xml);
  return xml.Take();
}

TEST(Decimals, AreReadInAnyFormAndStayExact) {
  const struct {
    const char* Text;
    const char* Expected;
  } cases[] = {
      {"1250.50", "1250.50"},
      {" -1,250.5 ", "-1250.5"},
      {"(12)", "-12"},
      {"5-", "-5"},
      {"1.5E3", "1500"},
      {"25e-3", "0.025"},
      {"922337203685477.5807", "922337203685477.5807"},
      {"79228162514264337593543950335", "79228162514264337593543950335"},
      {"79228162514264337593543950336", nullptr},
      {"0.00000000000000000000000000016", "0.0000000000000000000000000002"},
      {"-0", "0"},
      {"1e999999999999", nullptr},
      {"1e900", nullptr},
      {"1.2.3", nullptr},
      {"12 a", nullptr},
      {"-", nullptr},
      {"", nullptr},
  };
  for (const auto& c : cases) {
    const auto number = Decimal::Parse(QString(c.Text));
    EXPECT_EQ(number ? number->ToString() : QString(), QString(c.Expected)) << c.Text;
  }
  EXPECT_EQ(Decimal::FromDouble(0.1 + 0.2)->ToString(), "0.3");
  EXPECT_EQ(Decimal(std::numeric_limits<qint64>::min()).ToString(), "-9223372036854775808");
  EXPECT_EQ(Amount("1.5"), Amount("1.50"));
}

TEST(Values, AreWrittenWithTheirTypes) {
  const QDateTime utc({2026, 5, 4}, {9, 8, 7, 65}, Qt::UTC);
  const struct {
    AttributeValue Value;
    QByteArray Expected;
  } cases[] = {
      {"<a> & \"b\"\x01's", "<v i:type='c:string'>&lt;a&gt; &amp; &quot;b&quot;&apos;s</v>"},
      {"\U0001F600\uFFFF", "<v i:type='c:string'>\U0001F600</v>"},
      {true, "<v i:type='c:boolean'>true</v>"},
      {-5, "<v i:type='c:int'>-5</v>"},
      {Amount("12.50"), "<v i:type='c:decimal'>12.50</v>"},
      {Money{Amount("12.50")}, "<v i:type='a:Money'><a:Value>12.50</a:Value></v>"},
      {OptionSetValue{3}, "<v i:type='a:OptionSetValue'><a:Value>3</a:Value></v>"},
      {utc, "<v i:type='c:dateTime'>2026-05-04T09:08:07.0650000Z</v>"},
      {utc.toOffsetFromUtc(-5400), "<v i:type='c:dateTime'>2026-05-04T07:38:07.0650000-01:30</v>"},
      {Someone, "<v i:type='e:guid'>00112233-4455-6677-8899-aabbccddeeff</v>"},
      {EntityRole::Referenced, "<v i:type='a:EntityRole'>Referenced</v>"},
      {AccessRights::ReadAccess | AccessRights::ShareAccess, "<v i:type='g:AccessRights'>ReadAccess ShareAccess</v>"},
      {AccessRights::None, "<v i:type='g:AccessRights'></v>"},
      {EntityFilters{}, "<v i:type='h:EntityFilters'>Entity</v>"},
      {RibbonLocationFilters::All, "<v i:type='g:RibbonLocationFilters'>Form HomepageGrid SubGrid</v>"},
      {QString(), "<v i:nil='true' />"},
      {AttributeValue(), ""},
      {qint64{5}, ""},
      {1.5, ""},
  };
  for (const auto& c : cases) {
    XmlText xml;
    c.Value.ToXml(xml, "v", /*withType=*/true);
    EXPECT_EQ(xml.Take(), c.Expected);
  }
  XmlText list;
  AttributeValue(ValueList{"f:ArrayOfint", "f:int", {1, 2}}).ToXml(list, "b:value", true);
  EXPECT_EQ(list.Take(), "<b:value i:type='f:ArrayOfint' ><f:int>1</f:int><f:int>2</f:int></b:value>");
}

TEST(Values, AFileIsEncodedInPiecesThatJoin) {
  const Testing::TempFolder folder;
  for (const qsizetype size : {0, 16, 1'000'001}) {
    const QByteArray bytes(size, 'x');
    XmlText xml;
    AttributeValue(Base64File{folder.Write("plan.pdf", bytes)}).ToXml(xml, "v", /*withType=*/true);
    EXPECT_TRUE(xml.Take() == "<v i:type='c:string'>" + bytes.toBase64() + "</v>") << size;
  }
  XmlText xml;
  EXPECT_THROW(xml.Base64("v", folder / "gone"), Exception);
}

TEST(Records, AreWrittenInTheServicesOrder) {
  Entity contact("contact");
  EXPECT_EQ(ContentOf(contact),
            "<a:Attributes/><a:EntityState i:nil='true' /><a:FormattedValues />"
            "<a:Id>00000000-0000-0000-0000-000000000000</a:Id><a:KeyAttributes/>"
            "<a:LogicalName>contact</a:LogicalName><a:RelatedEntities/><a:RowVersion i:nil='true' />");
  contact.SetAttributeValue("firstname", "Ada");
  contact.SetAttributeValue("", "nowhere");
  contact.SetAttributeValue("age", qint64{5});
  EXPECT_THAT(ContentOf(contact).toStdString(),
              testing::StartsWith("<a:Attributes><a:KeyValuePairOfstringanyType><b:key>firstname</b:key>"
                                  "<b:value i:type='c:string'>Ada</b:value></a:KeyValuePairOfstringanyType>"
                                  "<a:KeyValuePairOfstringanyType><b:key>age</b:key></a:KeyValuePairOfstringanyType>"
                                  "</a:Attributes>"));
  EXPECT_EQ(ContentOf(EntityReference{.Id = Someone, .LogicalName = "contact"}),
            "<a:Id>00112233-4455-6677-8899-aabbccddeeff</a:Id><a:KeyAttributes/>"
            "<a:LogicalName>contact</a:LogicalName><a:Name i:nil='true' /><a:RowVersion i:nil='true' />");
}

TEST(Queries, AreWrittenInTheServicesOrder) {
  EXPECT_EQ(ContentOf(QueryExpression("contact", {.AllColumns = true})),
            "<a:ColumnSet><a:AllColumns>true</a:AllColumns><a:Columns /></a:ColumnSet>"
            "<a:Criteria><a:Conditions /><a:FilterOperator>And</a:FilterOperator><a:Filters />"
            "<a:IsQuickFindFilter>false</a:IsQuickFindFilter></a:Criteria><a:Distinct>false</a:Distinct>"
            "<a:EntityName>contact</a:EntityName><a:LinkEntities /><a:Orders /><a:PageInfo><a:Count>0</a:Count>"
            "<a:PageNumber>0</a:PageNumber><a:PagingCookie i:nil='true' />"
            "<a:ReturnTotalRecordCount>false</a:ReturnTotalRecordCount></a:PageInfo><a:NoLock>false</a:NoLock>"
            "<a:TopCount i:nil='true' />");

  using enum ConditionOperator;
  const AttributeValue list = ValueList{.Items = {1, 2}};
  const struct {
    ConditionExpression Condition;
    QByteArray Values;
  } cases[] = {
      {{"a", Null, AttributeValue()}, "<a:Values/>"},
      {{"a", Equal, qint64{1}}, "<a:Values></a:Values>"},
      {{"a", In, list},
       "<a:Values><f:anyType i:type='c:int'>1</f:anyType><f:anyType i:type='c:int'>2</f:anyType></a:Values>"},
      {{"a", NotIn, std::vector{list, AttributeValue("abc")}},
       "<a:Values><f:anyType i:type='c:int'>1</f:anyType><f:anyType i:type='c:int'>2</f:anyType>"
       "<f:anyType i:type='c:string'>abc</f:anyType></a:Values>"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(ContentOf(c.Condition), "<a:AttributeName>a</a:AttributeName><a:Operator>" +
                                          TextOf(c.Condition.Operator) + "</a:Operator>" + c.Values +
                                          "<a:EntityName i:nil='true' />");
  EXPECT_EQ(static_cast<int>(EqualUserOrUserTeams), 74);

  LinkEntity link;
  link.LinkToEntityName = "account";
  EXPECT_THAT(ContentOf(link).toStdString(),
              testing::HasSubstr("<a:JoinOperator>Inner</a:JoinOperator><a:LinkCriteria>"));
  EXPECT_EQ(ContentOf(OrderExpression{"name", OrderType::Descending}),
            "<a:AttributeName>name</a:AttributeName><a:OrderType>Descending</a:OrderType>");
}

XmlElement Read(const QByteArray& content) {
  return XmlElement::Parse(
      "<x xmlns='http://schemas.microsoft.com/xrm/2011/Contracts' xmlns:i='http://www.w3.org/2001/XMLSchema-instance'"
      " xmlns:n='http://schemas.datacontract.org/2004/07/System.Collections.Generic'>" +
      content + "</x>");
}

TEST(Answers, GiveValuesUnderAnyPrefix) {
  const auto value = [](const QByteArray& xml) { return AttributeValue::ObjectFromXml(&Read(xml).Children.at(0)); };
  EXPECT_EQ(*value("<v i:type='q12:int'>42</v>").As<qint32>(), 42);
  EXPECT_EQ(*value("<v i:type='int'>x</v>").As<qint32>(), 0);
  EXPECT_EQ(*value("<v i:type='c:long'>9007199254740993</v>").As<qint64>(), 9007199254740993);
  EXPECT_EQ(*value("<v i:type='c:double'>1.25E1</v>").As<double>(), 12.5);
  EXPECT_EQ(*value("<v i:type='c:boolean'> True </v>").As<bool>(), true);
  EXPECT_EQ(*value("<v i:type='c:base64Binary'>YW\nJj</v>").As<QByteArray>(), "abc");
  EXPECT_EQ(*value("<v i:type='e:guid'>(00112233445566778899aabbccddeeff)</v>").As<QUuid>(), Someone);
  EXPECT_EQ(value("<v i:type='a:Money'><Value>12.5000</Value></v>").As<Money>()->Value.ToString(), "12.5000");
  EXPECT_EQ(value("<v i:type='c:dateTime'>2026-05-04T09:08:07.1234567Z</v>").As<QDateTime>()->toSecsSinceEpoch(),
            QDateTime({2026, 5, 4}, {9, 8, 7}, Qt::UTC).toSecsSinceEpoch());
  EXPECT_TRUE(value("<v i:nil='true'/>").IsNone());
  EXPECT_TRUE(value("<v i:type='a:Unheard'>5</v>").IsNone());
  const auto aliased = value("<v i:type='a:AliasedValue'><Value i:type='c:string'>x</Value></v>");
  EXPECT_EQ(*aliased.As<AliasedValue>()->Value->As<QString>(), "x");
  EXPECT_THROW(value("<v>5</v>"), Exception);
  EXPECT_THROW(value("<v i:type='c:base64Binary'>*</v>"), Exception);
}

TEST(Answers, GiveRecordsOrFail) {
  const QByteArray pair =
      "<KeyValuePairOfstringanyType><n:key>name</n:key><n:value i:type='c:string'>Ada</n:value>"
      "</KeyValuePairOfstringanyType>";
  const QByteArray whole = "<Attributes>" + pair + "</Attributes><EntityState>Changed</EntityState><LogicalName/>";
  const Entity record = Entity::LoadFromXml(Read(whole));
  EXPECT_EQ(record.GetAttributeValue<QString>("name"), "Ada");
  EXPECT_EQ(record.GetAttributeValue<qint32>("name"), 0);
  EXPECT_EQ(record.EntityState, EntityState::Changed);

  const struct {
    const char* Why;
    QByteArray Content;
  } broken[] = {
      {"a key twice", "<Attributes>" + pair + pair + "</Attributes><EntityState/>"},
      {"no key", "<Attributes><KeyValuePairOfstringanyType/></Attributes><EntityState/>"},
      {"no state", "<Attributes/>"},
      {"an unknown state", "<EntityState>Lost</EntityState>"},
  };
  for (const auto& c : broken) EXPECT_THROW(Entity::LoadFromXml(Read(c.Content)), Exception) << c.Why;

  const QByteArray count = "<TotalRecordCount>-1</TotalRecordCount>";
  EXPECT_EQ(EntityCollection::LoadFromXml(Read("<Entities/>" + count)).TotalRecordCount, -1);
  EXPECT_EQ(EntityCollection::LoadFromXml(
                Read("<Entities><Entity>" + whole + "</Entity><Entity>" + whole + "</Entity></Entities>" + count))
                .TotalRecordCount,
            2);
  EXPECT_THROW(EntityCollection::LoadFromXml(Read(count)), Exception);
}

}  // namespace
}  // namespace Ivra::DynamicsCrmSdk
