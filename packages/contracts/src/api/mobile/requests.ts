/** The phone's side of service requests. */
import type { QueryCategory, RequestPayload, Unchecked } from "../../requestPayloads.ts";
import type {
  AddedMessage,
  ClientRequestDetail,
  ClientRequestRow,
  RequestKind,
} from "../../serviceRequest.ts";
import type { UploadedFile } from "../mobileInternal.ts";
import { type MaybeRepeated, route, type SentOnce, type Success } from "../route.ts";
import type { FileAddress, Items, OnLink, UploadAddress, UploadRequest } from "./shared.ts";

export interface NewRequest extends OnLink, SentOnce {
  kind: RequestKind;
  subject?: string;
  category?: QueryCategory;
  publicationId?: string;
  batchId?: string;
  employeeId?: string;
  payrollId?: string;
  payload: Unchecked<RequestPayload>;
  attachmentIds?: string[];
}

export interface WrittenRequest extends MaybeRepeated {
  request: ClientRequestDetail;
}

type Changed = Success<WrittenRequest>;

export const mobileRequestsApi = {
  listRequests: route("GET", "/v1/requests").typed<{
    query: OnLink & { status?: "open" | "closed" };
    response: Items<ClientRequestRow>;
  }>(),
  createRequest: route("POST", "/v1/requests").typed<{ body: NewRequest; response: Changed }>(),
  getRequest: route("GET", "/v1/requests/:id").typed<{
    query: OnLink;
    response: Success<ClientRequestDetail>;
  }>(),
  replyRequest: route("POST", "/v1/requests/:id/messages").typed<{
    body: OnLink & SentOnce & { text: string; attachmentIds?: string[] };
    response: Success<AddedMessage & MaybeRepeated>;
  }>(),
  withdrawRequest: route("POST", "/v1/requests/:id/withdraw").typed<{
    body: OnLink;
    response: Changed;
  }>(),
  reopenRequest: route("POST", "/v1/requests/:id/reopen").typed<{
    body: OnLink & SentOnce & { text: string };
    response: Changed;
  }>(),
  presignAttachment: route("POST", "/v1/requests/uploads/presign").typed<{
    body: OnLink & UploadRequest;
    response: Success<UploadAddress>;
  }>(),
  completeAttachment: route("POST", "/v1/requests/uploads/:fileId/complete").typed<{
    body: OnLink;
    response: Success<{ file: UploadedFile }>;
  }>(),
  attachmentUrl: route("GET", "/v1/requests/:id/attachments/:fileId/url").typed<{
    query: OnLink;
    response: Success<FileAddress & { filename: string; mime: string }>;
  }>(),
};
