/** `/chat/clients`: the desktop's side of the chats with employees and employers. Only the phone opens one. */
import { clientChatApi } from "@quorvex/contracts/api/chat";
import { CLIENT_CHAT_KINDS } from "@quorvex/contracts/chat";
import { buildCompanyScopeFilter } from "../../../core/access/companyAccess.ts";
import { chatHandler, identityHandler } from "../../../office/chat/chatHandler.ts";
import { seqOf } from "../../../office/chat/chatInput.ts";
import type { ChatIdentity } from "../../../office/chat/chatPeople.ts";
import { chatRefusal } from "../../../office/chat/chatRefusals.ts";
import { readPositions } from "../../../office/chat/chatStore.ts";
import { type AnyId, isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import { featureRouter } from "../../../platform/requests/routes.ts";
import { ChatConversations } from "../../../records/office/chatConversations.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { employeeName } from "../../../workforce/employees/employeeName.ts";
import { refusedByCode } from "../../../platform/requests/refused.ts";
import { agentPost } from "../../services/chat/agentPost.ts";
import { convView, markRead } from "../../services/chat/conversations.ts";
import { readPage } from "../../services/chat/messages.ts";
import {
  type ClientConversation,
  findClientConversation,
} from "../../services/chat/participants.ts";
import { PhoneError } from "../../services/phoneError.ts";

type Api = typeof clientChatApi;

const MAX_LISTED = 200;

async function seesCompany(
  { userId, role }: ChatIdentity,
  companyId: AnyId | undefined,
): Promise<boolean> {
  return (
    (await Companies.exists({ _id: companyId, ...buildCompanyScopeFilter(userId, role) })) !== null
  );
}

async function clientConv(
  me: ChatIdentity,
  conversationId: string,
): Promise<ClientConversation | null> {
  const conversation = await findClientConversation(conversationId);
  const isOurs =
    conversation &&
    isSameId(conversation.tenantId, me.tenantId) &&
    (await seesCompany(me, conversation.companyId));
  return isOurs ? conversation : null;
}

function archiveFilter(archived: unknown) {
  if (archived === "1" || archived === "true") return { archivedAt: { $ne: null } };
  return archived === "0" || archived === "false" ? { archivedAt: null } : {};
}

/** Only of the company's present employees: an archived chat can belong to somebody who has moved on. */
async function employeeNames(companyId: AnyId, ids: readonly (AnyId | undefined)[]) {
  const people = await pick(Employees, ["firstName", "lastName"]).find({
    companyId,
    _id: { $in: ids.filter((id) => id !== undefined) },
  });
  return new Map(people.map((person) => [String(person._id), employeeName(person)]));
}

const clientList = chatHandler<Api["conversations"]>(
  async (me, { query: { companyId, archived } }) => {
    if (!isRecordId(companyId)) return chatRefusal("CHAT_BAD_QUERY");
    if (!(await seesCompany(me, companyId))) return chatRefusal("CHAT_NOT_FOUND");
    const found = await ChatConversations.find({
      tenantId: me.tenantId,
      companyId,
      kind: { $in: CLIENT_CHAT_KINDS },
      ...archiveFilter(archived),
    })
      .sort({ lastMessageAt: -1 })
      .limit(MAX_LISTED)
      .lean<ClientConversation[]>();
    const [positionIn, names] = await Promise.all([
      readPositions(found, me.userId, { senderKind: "client" }),
      employeeNames(
        companyId,
        found.map(({ employeeId }) => employeeId),
      ),
    ]);
    const rows = found.map((conversation) => ({
      ...convView(conversation),
      companyId,
      employeeId: conversation.employeeId ?? null,
      employeeName: names.get(String(conversation.employeeId)) ?? null,
      archivedReason: conversation.archivedReason ?? null,
      unread: positionIn(conversation).unread,
    }));
    return { conversations: rows };
  },
);

/** Every desktop asks for this at its start, also an employer's, which has no chat. */
const waitingChats = identityHandler<Api["waiting"]>(async (me) => {
  if (!me.canChat) return { chats: [] };
  const waiting = { tenantId: me.tenantId, awaitsOffice: true, archivedAt: null } as const;
  const companyIds = await Companies.distinct("_id", {
    _id: { $in: await ChatConversations.distinct("companyId", waiting) },
    status: "active",
    ...buildCompanyScopeFilter(me.userId, me.role),
  });
  const latest = await ChatConversations.find({ ...waiting, companyId: { $in: companyIds } })
    .sort({ lastMessageAt: -1 })
    .limit(MAX_LISTED)
    .lean();
  const chats = latest.map(({ _id, companyId }) => ({
    conversationId: String(_id),
    companyId: String(companyId),
  }));
  return { chats: chats.toReversed() };
});

const clientMessages = chatHandler<Api["messages"]>(async (me, { params, query }) => {
  const conversation = await clientConv(me, params.id);
  if (!conversation) return chatRefusal("CHAT_NOT_FOUND");
  const { id, kind, archived, lastSeq } = convView(conversation);
  return {
    conversationId: id,
    companyId: String(conversation.companyId),
    kind,
    archived,
    lastSeq,
    ...(await readPage(conversation, { side: "agent", id: me.userId }, query)),
  };
});

const clientSend = chatHandler<Api["send"]>(
  async (me, { params, body: { text, clientId } }, res) => {
    const conversation = await clientConv(me, params.id);
    if (!conversation) return chatRefusal("CHAT_NOT_FOUND");
    if (text !== undefined && typeof text !== "string") return chatRefusal("CHAT_TEXT_INVALID");
    try {
      const { message, deduped } = await agentPost({
        conversation,
        senderId: me.userId,
        text,
        clientId,
      });
      if (!deduped) res.status(201);
      return { message };
    } catch (error) {
      if (error instanceof PhoneError)
        return refusedByCode(error.status, error.code, { message: error.message });
      throw error;
    }
  },
);

const clientReadMsgs = chatHandler<Api["markRead"]>(async (me, { params, body }) => {
  const conversation = await clientConv(me, params.id);
  if (!conversation) return chatRefusal("CHAT_NOT_FOUND");
  const seq = seqOf(body.seq);
  if (seq === undefined) return chatRefusal("CHAT_BAD_SEQ");
  const marked = await markRead({ conversationId: params.id, userId: me.userId, seq });
  return marked.ok
    ? { conversationId: conversation._id, readSeq: marked.seq }
    : chatRefusal("CHAT_NOT_FOUND");
});

export const clientChatRoutes = featureRouter("/chat/clients");
clientChatRoutes.serve(clientChatApi.waiting, waitingChats);
clientChatRoutes.serve(clientChatApi.conversations, clientList);
clientChatRoutes.serve(clientChatApi.messages, clientMessages);
clientChatRoutes.serve(clientChatApi.send, clientSend);
clientChatRoutes.serve(clientChatApi.markRead, clientReadMsgs);
