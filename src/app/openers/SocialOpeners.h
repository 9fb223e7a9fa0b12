#pragma once

#include <string>

class ShareInst;
class UIChatBoard;
class UIDoShareConfirm;
class UIRankBoard;
class UIShareList;
class UIShareTribeInfo;
class UISNSBoard;
struct ShareType;
struct SNSType;

// Opens the panels for chat, mail, friends, ranks, calls for help and shared news.
namespace UIManager {

UISNSBoard* ShowUISNSBoard(SNSType type);
UIChatBoard* ShowUIChatBoard(bool has_private_message);
UIChatBoard* ShowUIChatP2p(int tribe_id, const std::string& name);
void ShowUIMailBoxBoard();
void CloseUIMailBoxBoard();
void ShowFriendshipBoard();
UIRankBoard* ShowUIRankBoard(bool mask_on);
UIShareList* ShowUIShareList(ShareType type);
UIShareTribeInfo* ShowShareTribeInfo(ShareInst& share);
UIDoShareConfirm* CreateDoShareConfirm(ShareType type);
void ShowHelpMeBoard();

}  // namespace UIManager
