import { mobileChatApi as api } from "@quorvex/contracts/api/mobile/chat";
import type { QueryOf } from "@quorvex/contracts/api/route";
import { call } from "./client";

export const listConversations = (linkId: string) =>
  call(api.listConversations, { query: { linkId } });
export const openConversation = (linkId: string) =>
  call(api.openConversation, { body: { linkId }, ifLost: "changesNothing" });
export const getMessages = (id: string, { before, limit }: QueryOf<typeof api.getMessages> = {}) =>
  call(api.getMessages, { params: { id }, query: { before, limit } });
/** Sending the same `clientId` again counts once. */
export const sendMessage = (id: string, text: string, clientId: string) =>
  call(api.sendMessage, { params: { id }, body: { text, clientId }, ifLost: "leftToScreen" });
export const markRead = (id: string, seq: number) =>
  call(api.markRead, { params: { id }, body: { seq }, ifLost: "sendAgain" });
export const editMessage = (id: string, text: string) =>
  call(api.editMessage, { params: { id }, body: { text }, ifLost: "sendAgain" });
export const deleteMessage = (id: string) =>
  call(api.deleteMessage, { params: { id }, ifLost: "sendAgain" });
