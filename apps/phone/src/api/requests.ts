import { mobileRequestsApi as api, type NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { UploadRequest } from "@quorvex/contracts/api/mobile/shared";
import { call } from "./client";

export const listRequests = (linkId: string, status?: "open" | "closed") =>
  call(api.listRequests, { query: { linkId, status } });
export const getRequest = (linkId: string, id: string) =>
  call(api.getRequest, { params: { id }, query: { linkId } });
export const createRequest = (body: NewRequest) => call(api.createRequest, { body });
export const replyRequest = (linkId: string, id: string, text: string, attachmentIds?: string[]) =>
  call(api.replyRequest, {
    params: { id },
    body: { linkId, text, ...(attachmentIds?.length && { attachmentIds }) },
  });
export const withdrawRequest = (linkId: string, id: string) =>
  call(api.withdrawRequest, { params: { id }, body: { linkId } });
export const reopenRequest = (linkId: string, id: string, text: string) =>
  call(api.reopenRequest, { params: { id }, body: { linkId, text } });
export const presignAttachment = (linkId: string, file: UploadRequest) =>
  call(api.presignAttachment, { body: { linkId, ...file } });
export const completeAttachment = (linkId: string, fileId: string) =>
  call(api.completeAttachment, { params: { fileId }, body: { linkId } });
export const attachmentUrl = (linkId: string, id: string, fileId: string) =>
  call(api.attachmentUrl, { params: { id, fileId }, query: { linkId } });
