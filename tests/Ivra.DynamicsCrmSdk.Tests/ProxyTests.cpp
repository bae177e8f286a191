#include <gmock/gmock.h>

#include "Ivra.DynamicsCrmSdk/OrganizationDataWebServiceProxy.h"
#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Web/HttpClientService.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/LogRecorder.h"
#include "Support/ManualClock.h"
#include "Support/Matchers.h"
#include "Support/Waiting.h"

namespace Ivra::DynamicsCrmSdk {
namespace {

using namespace Testing;

struct Proxy : testing::Test {
  Proxy() { Ioc::Instance().Register<Framework::HttpClientService>(); }

  LogRecorder Log;
  Tenant Org;
  CrmServer Crm{Org, "Contoso"};
  OrganizationDataWebServiceProxy Way{.OrganizationUri = Crm.ApiAddress(), .AccessToken = Crm.GiveToken()};
};

TEST_F(Proxy, WhatIsCreatedIsFoundChangedAndReadAgain) {
  Entity ada("contact");
  ada.SetAttributeValue("firstname", "Ada <&> \"Lovelace\"");
  ada.SetAttributeValue("creditlimit", Money{*Decimal::Parse(u"1250.50")});
  ada.Id = WaitFor(Way.CreateAsync(ada));
  EXPECT_FALSE(ada.Id.isNull());

  QueryExpression query("contact", {.AllColumns = true});
  query.Criteria.Filters.push_back(
      {LogicalOperator::Or, {{"firstname", ConditionOperator::BeginsWith, "ada <"}, {"lastname", {}, "X"}}});
  const auto found = WaitFor(Way.RetrieveMultipleAsync(query));
  ASSERT_EQ(found->Entities.size(), 1);
  EXPECT_EQ(found->Entities[0].Id, ada.Id);
  EXPECT_EQ(found->Entities[0].GetAttributeValue<Money>("creditlimit").Value.ToString(), "1250.50");

  Entity change("contact", ada.Id);
  change.SetAttributeValue("lastname", "Byron");
  WaitFor(Way.UpdateAsync(change));
  const Entity changed = WaitFor(Way.RetrieveAsync("contact", ada.Id, {.AllColumns = true}));
  EXPECT_EQ(changed.GetAttributeValue<QString>("firstname"), "Ada <&> \"Lovelace\"");
  EXPECT_EQ(changed.GetAttributeValue<QString>("lastname"), "Byron");
  EXPECT_FALSE(Log.Contains("Byron") || Log.Contains(Way.AccessToken)) << "the log is no place for people";
}

TEST_F(Proxy, ARefusalTellsTheServicesReason) {
  Entity wrong("contact");
  wrong.SetAttributeValue("firstname", 5);
  try {
    WaitFor(Way.CreateAsync(wrong));
    FAIL();
  } catch (const OrganizationServiceFault& fault) {
    EXPECT_EQ(fault.Status, 500);
    EXPECT_EQ(fault.Fault.ErrorCode, -2147220989);
    EXPECT_THAT(fault.Fault.Message, Says("firstname"));
    EXPECT_EQ(fault.Fault.InnerFault, nullptr);
  }
  Crm.ExpireTokens();
  try {
    WaitFor(Way.CreateAsync(Entity("contact")));
    FAIL();
  } catch (const ServiceCallException& refusal) {
    EXPECT_EQ(refusal.Status, 401);
  }
}

TEST_F(Proxy, WhateverIsNoAnswerFails) {
  HttpServer elsewhere;
  const QUrl trap = elsewhere.Route("/*", HttpResponse{.Body = "<x/>"});
  const QByteArray deep = QByteArray("<a>").repeated(100'000);
  const struct {
    const char* Why;
    HttpResponse Answer;
    int Status;
  } cases[] = {
      {"a sign-in page", {.Body = "<!doctype html><html><body><p>Sign in<br></body>"}, 200},
      {"half an answer", {.Body = "<s:Envelope xmlns:s='x'>", .SendOnly = 10}, 0},
      {"entities", {.Body = "<!DOCTYPE x [<!ENTITY a 'aaaa'>]><x>&a;</x>"}, 200},
      {"nesting without end", {.Body = deep}, 200},
      {"too many requests", {.Status = 429}, 429},
      {"a way elsewhere", {.Status = 307, .Headers = {{"Location", trap.toEncoded()}}}, 307},
  };
  for (const auto& c : cases) {
    Crm.Spoil("RetrieveMultiple contact", c.Answer);
    try {
      WaitFor(Way.RetrieveMultipleAsync(QueryExpression("contact")));
      ADD_FAILURE() << c.Why;
    } catch (const ServiceCallException& failure) {
      EXPECT_EQ(failure.Status, c.Status) << c.Why;
    }
  }
  EXPECT_TRUE(elsewhere.Requests().empty()) << "the token went elsewhere";
  Crm.Spoil("RetrieveMultiple contact", {.Body = "<html>Welcome</html>"});
  EXPECT_FALSE(WaitFor(Way.RetrieveMultipleAsync(QueryExpression("contact"))));
}

TEST_F(Proxy, OnACutLineAQuestionIsRepeatedButARecordIsNeverSentTwice) {
  Crm.Spoil("RetrieveMultiple contact", {.Status = 0});
  EXPECT_TRUE(WaitFor(Way.RetrieveMultipleAsync(QueryExpression("contact"))));
  Crm.Calls.clear();

  Crm.Spoil("Create contact", {.Status = 0}, /*isDone=*/true);
  EXPECT_THROW(WaitFor(Way.CreateAsync(Entity("contact"))), ServiceCallException);
  Settle();
  EXPECT_EQ(Crm.Calls, QStringList("Create contact"));
}

TEST_F(Proxy, ASilentServiceIsGivenUp) {
  ManualClock time;
  Crm.Spoil("Create contact", {.Body = "late", .SendOnly = 0, .Afterwards = HttpResponse::Then::Stall});
  const Task<QUuid> creation = Way.CreateAsync(Entity("contact"));
  WaitUntil([&] { return !Crm.Calls.isEmpty(); });
  time.Advance(99s);
  EXPECT_FALSE(creation.IsDone());
  time.Advance(1s);
  EXPECT_THROW(WaitFor(creation), ServiceCallException);
}

}  // namespace
}  // namespace Ivra::DynamicsCrmSdk
