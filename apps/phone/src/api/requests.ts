import { mobileRequestsApi as api, type NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { UploadRequest } from "@quorvex/contracts/api/mobile/shared";
import { sendOnce } from "../session/sendOnce";
import { call } from "./client";

export const listRequests = (linkId: string, status?: "open" | "closed") =>
  call(api.listRequests, { query: { linkId, status } });
export const getRequest = (linkId: string, id: string) =>
  call(api.getRequest, { params: { id }, query: { linkId } });
export const createRequest = (request: NewRequest) =>
  sendOnce(request, (clientId) =>
    call(api.createRequest, { body: { ...request, clientId }, isRepeatable: true }),
  );
export function replyRequest(linkId: string, id: string, text: string, attachmentIds?: string[]) {
  const reply = { linkId, text, ...(attachmentIds?.length && { attachmentIds }) };
  return sendOnce([id, reply], (clientId) =>
    call(api.replyRequest, { params: { id }, body: { ...reply, clientId }, isRepeatable: true }),
  );
}
export const withdrawRequest = (linkId: string, id: string) =>
  call(api.withdrawRequest, { params: { id }, body: { linkId }, isRepeatable: true });
export const reopenRequest = (linkId: string, id: string, text: string) =>
  sendOnce([id, "reopen", text], (clientId) =>
    call(api.reopenRequest, {
      params: { id },
      body: { linkId, text, clientId },
      isRepeatable: true,
    }),
  );
export const presignAttachment = (linkId: string, file: UploadRequest) =>
  call(api.presignAttachment, { body: { linkId, ...file } });
export const completeAttachment = (linkId: string, fileId: string) =>
  call(api.completeAttachment, { params: { fileId }, body: { linkId } });
export const attachmentUrl = (linkId: string, id: string, fileId: string) =>
  call(api.attachmentUrl, { params: { id, fileId }, query: { linkId } });
