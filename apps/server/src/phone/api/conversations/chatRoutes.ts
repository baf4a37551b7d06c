/** The phone's side of the chat. This file only finds the caller's link; the rules are in `services/chat`. */
import { mobileChatApi as api } from "@quorvex/contracts/api/mobile/chat";
import type { RequestHandler } from "express";
import { sendIdOf } from "../../../office/shared/sentOnce.ts";
import { findSent } from "../../../office/chat/chatStore.ts";
import { ChatMessages } from "../../../records/office/chatMessages.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import {
  deleteMessage,
  editMessage,
  messagesForLink,
  postMessage,
} from "../../services/chat/clientMessages.ts";
import {
  convView,
  listForAccount,
  markRead,
  openConversation,
} from "../../services/chat/conversations.ts";
import {
  accountLinkForConv,
  chatPermitted,
  findClientConversation,
} from "../../services/chat/participants.ts";
import { requireLink } from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf, linkOf } from "../access/session.ts";
import { fieldsIn, idIn } from "../frame/input.ts";
import { limiters } from "../frame/rateLimits.ts";
import { found, refusal } from "../frame/refusals.ts";
import { mobileRouter } from "../frame/router.ts";

interface Addressed {
  params: { id: string };
}

async function linkTo(conversationId: string, accountId: string): Promise<MobileLink> {
  return found(
    await accountLinkForConv(accountId, found(await findClientConversation(conversationId))),
  );
}

async function conversationOf(req: Addressed) {
  return { link: await linkTo(req.params.id, accountIdOf(req)), conversationId: req.params.id };
}

async function messageOf(req: Addressed) {
  const { conversationId } = found(
    await ChatMessages.findById(idIn(req.params.id)).select("conversationId").lean(),
  );
  return { link: await linkTo(String(conversationId), accountIdOf(req)), messageId: req.params.id };
}

/** A repeat of a stored message isn't limited: the phone writes a refused message again as a new one. */
const limitNewMessages: RequestHandler = async (req, res, next) => {
  const isRepeat = await findSent(accountIdOf(req), sendIdOf(fieldsIn(req.body).clientId));
  if (isRepeat) next();
  else await limiters.chat(req, res, next);
};

export const chatRoutes = mobileRouter("/v1", { logPrefix: "[mobile chat]", guards: [mobileAuth] });
const { answer } = chatRoutes;

answer(api.listConversations, [], async (req) => {
  const { items } = await listForAccount({ accountId: accountIdOf(req) });
  const asked = req.query.linkId;
  return { items: items.filter(({ linkId }) => !asked || linkId === asked) };
});
answer(api.openConversation, [requireLink(undefined, ["body"])], async (req) => ({
  conversation: convView(await openConversation({ link: linkOf(req) })),
}));
answer(api.getMessages, [], async (req) =>
  messagesForLink({
    ...(await conversationOf(req)),
    before: req.query.before,
    limit: req.query.limit,
  }),
);
answer(api.sendMessage, [limitNewMessages], async (req) => {
  const { text, clientId } = req.body;
  const { message, conversationId } = await postMessage({
    ...(await conversationOf(req)),
    text,
    clientId,
  });
  return { message, conversationId };
});
answer(api.markRead, [], async (req) => {
  const { link, conversationId } = await conversationOf(req);
  if (!chatPermitted(link)) throw refusal("permissionDenied");
  const result = await markRead({ conversationId, accountId: link.accountId, seq: req.body.seq });
  if (!result.ok) throw refusal("badRequest");
  return { seq: result.seq };
});
answer(api.editMessage, [], async (req) =>
  editMessage({ ...(await messageOf(req)), text: req.body.text }),
);
answer(api.deleteMessage, [], async (req) => {
  await deleteMessage(await messageOf(req));
});
