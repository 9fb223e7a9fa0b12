/*
 * Checks the panel of friends, mail and chat, private messages, badges and the bar of
 * announcements. Messages come from the sandbox through Tell, or a test calls the handler of a
 * pushed message directly. Rows appear after replies and animations, so Settle usually stands
 * between a message and a look at the list. ReadAll returns the rows from top to bottom, which
 * lets a test check their order together with their words.
 */
#include <gmock/gmock.h>

#include "app/openers/SocialOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/base/DateTime.h"
#include "tests/ui/social/AmongTribes.h"
#include "ui/social/UISNSBoard.h"
#include "ui/social/messages/UIChatBoard.h"

namespace {

class Chatting : public AmongTribes {
 protected:
  // Does not wait for an answer, so a caller can check a hint that appears at once. Callers that
  // expect a row in the list wait for it themselves.
  void Say(const std::string& field, const std::string& words) {
    Type(field, words);
    ClickSoon("BtnSend");
  }
};

// The panel of friends, mail and chat slides in from the side, and moves the buttons that open it.
TEST_F(Chatting, TheSocialPanelChangesItsPageAndClosesWhenAFramedPanelOpens) {
  Enter("grown");
  Snap("Display");
  const SceneObject& button = *Hand::Find("BtnMail");
  const float home = button.Position.x;
  Tap("BtnFriend");
  // While the panel is open, the button stands 460 units further along. After closing it has to be
  // exactly where it began, or the shift would add up with each opening.
  EXPECT_NEAR(button.Position.x, home + 460, 2);
  EXPECT_TRUE(IsShown("TabFans"));
  Tap("TabMail");
  EXPECT_FALSE(IsShown("TabFans"));
  Tap("MailRow");
  EXPECT_TRUE(UISNSBoard::Current()) << "only the panel of a mail does not close it";

  Click("UISNSBoard/UIBtnClose");
  UIManager::ShowUISNSBoard(SNSType::Chat);  // opens the panel again while it is still closing
  Run(2);
  EXPECT_TRUE(IsShown("BtnSend"));
  // Panels close from the top: the first step back closes the chat and leaves the mail below it,
  // the second closes the mail.
  Back();
  Run(1);
  EXPECT_TRUE(IsShown("UILabelContent") && !IsShown("UISNSBoard"));
  Back();
  EXPECT_FALSE(IsShown("UILabelContent"));

  UIManager::ShowUISNSBoard(SNSType::Chat);
  Run(1);
  UIManager::ShowFriendshipBoard();
  Run(2);
  EXPECT_FALSE(IsShown("UISNSBoard"));
  EXPECT_EQ(button.Position.x, home);
}

TEST_F(Chatting, OnlyTheLastHundredMessagesAreListedWithTheNewestAtTheBottom) {
  Enter("young");
  OpenChat();
  // Three messages more than the limit: 1 to 3 have to drop out, which leaves 4 to 103, exactly
  // 100 rows.
  for (int line = 1; line <= 103; ++line) sandbox.Tell("game chat " + std::to_string(line));
  Settle();
  // The second look follows a tap on the channel that is already open, which must change neither
  // the rows nor their place.
  for (int look = 0; look < 2; ++look) {
    const std::vector<std::string> rows = ReadAll("WordsLabel");
    ASSERT_EQ(rows.size(), 100);
    EXPECT_EQ(rows.front(), "4");
    EXPECT_EQ(rows.back(), "103");
    const SceneObject& list = *Hand::Find("ListRootGameObject");
    // Finds the lowest row by its position and not by its place among the children, whose order
    // need not match the screen.
    const SceneObject* lowest = std::ranges::min(list.Children(), {}, [](auto* row) { return row->Position.y; });
    EXPECT_NEAR(list.Position.y + lowest->Position.y, -464, 1);
    Tap("BtnWorld");
  }
}

TEST_F(Chatting, NewMessagesDoNotScrollAwayTheOldOnesThatThePlayerReads) {
  Enter("young");
  OpenChat();
  for (int line = 1; line <= 12; ++line) sandbox.Tell("game chat " + std::to_string(line));
  Settle();
  // Moves the list away from its newest row, as a player does to read older ones.
  Drag("WordsLabel", {0, -250});
  Run(3);
  const SceneObject& row = *Hand::Find("ListRootGameObject")->Children().front();
  const float place = row.WorldPosition().y;
  sandbox.Tell("game chat 13");
  Settle();
  EXPECT_NEAR(row.WorldPosition().y, place, 1);
  // An own message has to bring the list back to its end, where the offset of the panel is 0. A
  // message of another player must not do that.
  Say("PlayerInput", "mine");
  Settle();
  EXPECT_EQ(Hand::Find("UIPanelRoot")->Get<Panel>()->ClipOffset.y, 0);
}

TEST_F(Chatting, ThePlayersOwnMessageAppearsOnlyIfTheServerAcceptsIt) {
  Enter("young");
  OpenChat();
  Type("PlayerInput", "refused");
  // Names the request to wait for, because the server refuses others meanwhile, too.
  ClickToBeRefused("BtnSend", NetProtocol::EVENT_MGS_SEND_MESSAGE);
  EXPECT_TRUE(Said(Texts::Get("Unknown")));
  Type("PlayerInput", "a b!");
  EXPECT_EQ(Read("PlayerInput"), "a?b?") << "the censored text, as others will see it";
  ClickSoon("BtnSend");
  AwaitText("WordsLabel", "a?b?");
  Say("PlayerInput", "soon");
  Await([] { return Said(Texts::Get("TooQuick")); });
  // The words stay in the field when the player was too quick, so they need not be typed again.
  EXPECT_EQ(Read("PlayerInput"), "soon");

  // Players have to wait between two messages. This ends the wait in the client, but not on the server, which therefore
  // refuses the message.
  Tribe().LastSendChatTime = {};
  Click("BtnSend");
  Tap("TabChat");
  // One row means that neither the refused message nor the one sent too soon has entered the list.
  EXPECT_THAT(ReadAll("WordsLabel"), testing::ElementsAre("a?b?"));
  Click("NameLabel");
  EXPECT_TRUE(Said(Texts::Get("CantSendMsgToSelf")));
  EXPECT_FALSE(IsShown("BtnWhisper"));
}

// Another tribe whispers to the player. To answer, the player taps the tribe's name and chooses to whisper.
TEST_F(Chatting, APrivateMessageShowsAToastAndABadgeAndCanBeAnswered) {
  Enter("young");
  OpenChat();
  sandbox.Tell("game chat");
  // The character takes several bytes, so std::string cannot repeat it directly. One-byte letters
  // are repeated and then replaced.
  sandbox.Tell("game chat " + ReplaceAll(std::string(50, 'x'), "x", "浪"));
  sandbox.Tell("game whisper 0123456789abcde");
  // The toast keeps 13 of the 15 characters and adds three dots.
  AwaitText("ToastText", "火山之子:0123456789abc...");
  EXPECT_TRUE(IsShown("BtnP2p/UISpriteBG"));
  EXPECT_FALSE(IsShown("BtnWorld/UISpriteBG")) << "messages in the open channel count as seen";
  Tap("NameLabel");
  Snap("Chat");
  Tap("BtnP2p");
  EXPECT_FALSE(IsShown("BtnP2p/UISpriteBG"));
  // Without a recipient the words are not sent but stay in the field. The tap on BtnSend below
  // sends them without typing them again.
  Say("PlayerP2pInput", "hello");
  EXPECT_TRUE(Said(Texts::Get("MustHaveRecipient")));

  Tap("NameLabel");
  Tap("BtnWhisper");
  Tap("BtnSend");
  EXPECT_TRUE(Said(Texts::Get("ToTribeIsOffline")));
  // The hint that the recipient is offline does not stop the message: it is listed all the same.
  EXPECT_THAT(ReadAll("WordsLabel"), testing::ElementsAre("0123456789abcde", "hello"));
  Snap("Whisper");

  const std::vector<MessageInst*> heard = Tribe().MessageInstList();
  // Changes the tribe in the client alone, so the next answer goes to a recipient who counts as
  // online there.
  heard.back()->ToTribeInst()->IsOnline = true;
  sandbox.Tell("game whisper back?");
  Settle();
  Tap("NameLabel");
  Tap("BtnWhisper");
  Say("PlayerP2pInput", "back");
  Settle();
  // Leaving the channel and coming back must not lose or double any of the four messages.
  Tap("BtnWorld");
  Tap("BtnP2p");
  EXPECT_THAT(ReadAll("WordsLabel"), testing::ElementsAre("0123456789abcde", "hello", "back?", "back"));
  Await([] { return !IsShown("ToastText"); });
}

// A badge tells about unread messages. After a tap on the chat button, messages in the world channel do not count for
// ten minutes.
TEST_F(Chatting, TheChatButtonHasABadgeForPrivateMessagesButIsMutedForTheWorldChannel) {
  Enter("young");
  const auto has_badge = [] { return IsShown("HomeButtons/BtnChat/UISpriteBG"); };
  const auto receive = [this](const std::string& channel) {
    sandbox.Tell("game " + channel);
    AwaitReplies();  // the message arrives before these replies
    Run(1);
  };
  receive("chat");
  EXPECT_TRUE(has_badge());
  // This tap starts the ten minutes. The next message in the world channel comes after the panel
  // has closed, so only the muting can hide its badge.
  Tap("BtnChat");
  Click("UISNSBoard/UIBtnClose");
  Run(1);
  receive("chat");
  EXPECT_FALSE(has_badge());
  receive("whisper");
  EXPECT_TRUE(has_badge());
  Tap("BtnChat");
  Tap("BtnP2p");
  EXPECT_FALSE(has_badge());
  receive("whisper");
  EXPECT_FALSE(has_badge()) << "messages in the open channel count as seen";
  Click("UISNSBoard/UIBtnClose");
  Run(1);
  receive("chat");
  EXPECT_FALSE(has_badge());
  // The muting has to outlast the scene, which it does if its end is kept outside the objects of
  // the village.
  Engine::LoadScene("home");  // loads the village again, as after a battle
  AwaitHome();
  receive("chat");
  EXPECT_FALSE(has_badge());

  // Lets the muting end in one second. No further message arrives, so the badge has to appear by
  // itself for those that came while the channel was muted.
  AccountInfo::WorldChatMutedUntil = Clock::SecondsSinceStart() + 1;
  Engine::LoadScene("home");
  AwaitHome();
  Await(has_badge);
}

TEST_F(Chatting, AChatOutsideTheSocialPanelClosesTogetherWithAllPanels) {
  Enter("young");
  // Opens the chat with one fan directly, without the panel that usually surrounds it.
  UIManager::ShowUIChatP2p(Tribe().FansInstList().front()->ProtoID, "Fan");
  Settle();
  EXPECT_EQ(Read("P2PNameLabel"), "Fan");
  Snap("ChatAlone");
  UIManager::ClearUIs();
  Frame();
  EXPECT_FALSE(IsShown("UIChatBoard"));
}

TEST_F(Chatting, AtMostThreeAnnouncementsMoveThroughTheBarAtATime) {
  Enter("young");
  Await([] { return IsShown("MarqueeLine"); });  // waits for the message with which the server welcomes the player
  UIManager::ShowUIMyHero();
  Run(0.5f);
  EXPECT_FALSE(IsShown("MarqueeLine")) << "it is hidden together with the main display";
  ClickSoon("UIMyHeroInfo/UIBtnClose");
  AwaitShown("MarqueeLine");
  for (const char* line : {"1", "2", "3"}) sandbox.Tell(std::string("game marquee ") + line);
  // The bar is looked at again and again until the last announcement appears, and the largest
  // number seen at once is kept. A single look could miss the fullest moment.
  std::size_t most = 0;
  Await([&most] {
    const auto words = ReadAll("MarqueeWords");
    most = std::max(most, words.size());
    return std::ranges::count(words, "3") == 1;
  });
  Snap("Marquee");
  EXPECT_EQ(most, 3);
  // Long enough for the remaining announcements to leave the bar, which must not repeat them.
  Run(20);
  EXPECT_THAT(ReadAll("MarqueeWords"), testing::IsEmpty());

  Tap("BtnMore");
  Tap("UIBtnBoardcast");
  EXPECT_EQ(Read("TitleLabel"), "海上消息");
}

// Names and messages are written by other players. `cases` lists such texts, each with a part that must be visible.
TEST_F(Chatting, TextsOfOtherPlayersCannotUseMarkupOrMoreThanTheirSpace) {
  Enter("grown");
  Tap("BtnFriend");
  TribeInst& other = *Tribe().FriendInstList().front()->LikeTribeInst();
  // Removes U+2060, an invisible character, before comparing, so the visible words count.
  // ASSERT_TRUE leaves this lambda but not the whole test, and keeps a missing label from being
  // used.
  const auto expect_plain = [](const std::string& name, std::string_view begins, int width, int height) {
    const SceneObject* object = Hand::Find(name);
    ASSERT_TRUE(object) << name;
    const Label& label = *object->Get<Label>();
    EXPECT_THAT(ReplaceAll(label.Letters(), "\u2060", ""), testing::HasSubstr(std::string(begins))) << name;
    EXPECT_LE(label.Width(), width) << name;
    EXPECT_LE(label.Height(), height) << name;
  };
  // Covers markup, a placeholder of FormatText, a text far too long, many line breaks and bytes
  // that are not valid UTF-8. The last text is an ordinary name that has to remain complete.
  const std::pair<std::string, std::string> cases[] = {
      {"[ff0000]x[-]", "[ff"}, {"{0}", "{0}"},         {std::string(5000, 'W'), "WW"},
      {"a\n\n\n\n\nb", "a"},   {"a\xED\xA0\xBD", "a"}, {"月光下的珊瑚礁湾", "月光下的珊瑚礁湾"}};
  for (const auto& [text, begins] : cases) {
    // The name is changed before the panels are shown, because their rows take it from this tribe.
    other.Name = text;
    UIManager::ShowUISNSBoard(SNSType::Friend);
    Run(0.2f);
    expect_plain("Tribe0/UILabelName", begins, 300, 40);

    UIManager::ShowUISNSBoard(SNSType::Chat);
    Tap("BtnP2p");
    SocialMessages::OnGetPushMessageData(
        *MessageInfo::GenerateMessageInst(MessageType::Personal, other.ID, Tribe().ID, text));
    Frame();
    expect_plain("NameLabel", begins, 180, 30);
    expect_plain("WordsLabel", begins, 400, 82);
    expect_plain("ToastText", begins, 520, 34);

    MailInst& mail = *Tribe().MailInstList().front();
    mail.Type = MailType::Personal;
    mail.CreateTimeOA -= 1;
    mail.FromName = mail.Title = mail.Content = text;
    Tap("TabMail");
    expect_plain("MailRow/UILabelTitle", begins, 300, 40);
    expect_plain("MailRow/UILabelFrom", begins, 180, 30);
  }
}

}  // namespace
