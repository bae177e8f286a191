#pragma once
#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointClientRestV2Base.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.OutlookO365Plugin/Mail/Message.h"
#include "Ivra.Sdk/Accounts/IMicrosoftAccountsService.h"

namespace Ivra::OutlookO365Plugin {

/// The mailbox and the calendar of the user who is signed in.
class MailService {
 public:
  using Dependencies = Needs<IMicrosoftAccountsService, Platform::INetworkStatus>;
  MailService(std::shared_ptr<IMicrosoftAccountsService> accounts, std::shared_ptr<Platform::INetworkStatus> network);

  /// Lets the user sign in where nobody has. False if nobody does; a failure where signing in is not possible.
  Task<bool> EnsureConnectedAsync();

  /// The name under which the user signed in; empty where nobody has.
  QString Sender() const;

  /// Those that begin or end within 15 minutes, or go on, and to which others are invited. Never fails: without a
  /// calendar there are none.
  Task<std::vector<Event>> TryRetrieveCurrentEventAsync(std::stop_token token = {});

  /// Gives the mail as it is stored among the drafts: with its ids, and without its attachments. Unless all of them
  /// have arrived, no draft stays.
  Task<Message> SendDraftAsync(Message message, std::stop_token token = {});
  /// Does nothing for a mail that was never stored.
  Task<> DeleteMessageAsync(Message message);

 private:
  Task<Message> storeAsync(Message message, std::stop_token token);
  Task<> attachAsync(QString messageId, FileAttachment file, std::stop_token token);

  std::shared_ptr<IMicrosoftAccountsService> _accounts;
  std::shared_ptr<Cloud::Core::MS::SharePointClientRestV2Base> _graph;
};

}  // namespace Ivra::OutlookO365Plugin
