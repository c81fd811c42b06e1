/*
 * Turns each GiftSent event into a mail for the receiver, worth 100 coins. The sender's id, name,
 * level and icon are filled in before SendMail, which stores the mail and pushes it to the
 * receiver.
 */
#include "core/values/Var.h"
#include "server/features/Mail.h"

/// Sends gifts between friends by mail.
void Gifts(TestServer& server) {
  server.on<GiftSent>([&server](GiftSent& gift) {
    constexpr const char* kGift = "0%0%100";  // type%id%number: 100 coins
    auto mail = MakeMail(/*subject=*/"", /*content=*/"", kGift);
    mail.mutable_item()->set_type(Var::MAILS_TYPE_GIFT);
    mail.mutable_item()->set_sub_type(Var::MAILS_TEMPLET_FRIENDS_GIFT);
    mail.mutable_item()->set_sender_id(gift.from.Id());
    mail.mutable_item()->set_sender_name(gift.from.player.name());
    mail.set_sender_lv(gift.from.player.lv());
    mail.set_sender_icon(gift.from.player.icon_id());
    SendMail(server, gift.to, mail);
  });
}
