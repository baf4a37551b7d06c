/*
 * Lists, opens, answers and withdraws requests under a `linkId`, and handles their attachments.
 * Calls that would add something twice if repeated carry a `clientId`, by which the server knows a
 * repeat. The others can be sent again, or only read or prepare.
 */
import { mobileRequestsApi as api, type NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { UploadRequest } from "@quorvex/contracts/api/mobile/shared";
import { call } from "./client";

export const listRequests = (linkId: string, status?: "open" | "closed") =>
  call(api.listRequests, { query: { linkId, status } });
export const getRequest = (linkId: string, id: string) =>
  call(api.getRequest, { params: { id }, query: { linkId } });
/**
 * Every try of one form must pass the same `clientId`, as `sendWrite` does with the id it keeps. A
 * new id would count as another request.
 */
export const createRequest = (request: NewRequest, clientId: string) =>
  call(api.createRequest, { body: { ...request, clientId }, ifLost: "sendSameId" });

export interface Reply {
  linkId: string;
  text: string;
  attachmentIds?: string[];
}

export const replyRequest = (id: string, reply: Reply, clientId: string) =>
  call(api.replyRequest, {
    params: { id },
    body: { ...reply, clientId },
    ifLost: "sendSameId",
  });
export const withdrawRequest = (linkId: string, id: string) =>
  call(api.withdrawRequest, { params: { id }, body: { linkId }, ifLost: "sendAgain" });
export const reopenRequest = (id: string, reply: Reply, clientId: string) =>
  call(api.reopenRequest, {
    params: { id },
    body: { ...reply, clientId },
    ifLost: "sendSameId",
  });
/**
 * With "changesNothing", `write` doesn't repeat a lost call by itself, so the caller has to ask
 * for another upload.
 */
export const presignAttachment = (linkId: string, file: UploadRequest) =>
  call(api.presignAttachment, { body: { linkId, ...file }, ifLost: "changesNothing" });
export const completeAttachment = (linkId: string, fileId: string) =>
  call(api.completeAttachment, { params: { fileId }, body: { linkId }, ifLost: "sendAgain" });
export const attachmentUrl = (linkId: string, id: string, fileId: string) =>
  call(api.attachmentUrl, { params: { id, fileId }, query: { linkId } });
