/** A director's part in moving the company to another agent. All but `getAgent` need an Owner's link. */
import type { TRANSFER_FLOWS, TRANSFER_STATUSES } from "../../companyTransfer.ts";
import { route, type Success } from "../route.ts";
import type { OnLink } from "./shared.ts";

export type DirectorApprovalState = "pending" | "approved" | "rejected" | "admin" | "not_required";

export interface AgentCard {
  /** Never a person's name; may be empty. */
  officeName: string;
  since: string | null;
}

export interface DirectorTransfer {
  id: string;
  ref: string;
  flow: (typeof TRANSFER_FLOWS)[number];
  status: (typeof TRANSFER_STATUSES)[number];
  companyName: string;
  fromOffice: string;
  toOffice: string;
  createdAt: string;
  expiresAt: string | null;
  completedAt: string | null;
  approvals: Record<"fromAgent" | "toAgent" | "director", DirectorApprovalState>;
  nextAction: "approve" | "wait" | "none";
  canCancel: boolean;
}

/** A previous agent's read-only access to the company's records. */
export interface DirectorArchive {
  id: string;
  office: string;
  until: string;
  /** Always false: the company's present agent isn't listed. Phones of earlier releases read it. */
  paused: boolean;
}

type OneTransfer = Success<{ transfer: DirectorTransfer }>;

export const mobileTransfersApi = {
  getAgent: route("GET", "/v1/employer/agent").typed<{
    query: OnLink;
    response: Success<AgentCard>;
  }>(),
  listTransfers: route("GET", "/v1/employer/transfers").typed<{
    query: OnLink;
    response: Success<{
      items: DirectorTransfer[];
      archives: DirectorArchive[];
      /** Until when the company's unused transfer code works; null without one. */
      codeExpiresAt: string | null;
    }>;
  }>(),
  getTransfer: route("GET", "/v1/employer/transfers/:id").typed<{
    query: OnLink;
    response: OneTransfer;
  }>(),
  /** Step-up "transfer_start". `agentCode` is another name for `toAgentCode`. */
  startTransfer: route("POST", "/v1/employer/transfers").typed<{
    body: OnLink & { toAgentCode?: string; agentCode?: string; note?: string };
    response: OneTransfer;
  }>(),
  /** Step-up "transfer_start". */
  createTransferCode: route("POST", "/v1/employer/transfers/code").typed<{
    body: OnLink;
    response: Success<{ code: string; expiresAt: string }>;
  }>(),
  lookupAgent: route("POST", "/v1/employer/transfers/lookup").typed<{
    body: OnLink & { code: string };
    response: Success<{ agentCode: string; officeName: string }>;
  }>(),
  /** Step-up "transfer_code_revoke". */
  revokeTransferCode: route("POST", "/v1/employer/transfers/code/revoke").typed<{
    body: OnLink;
    response: Success<{ revoked: number }>;
  }>(),
  /** Step-up "transfer_approve". */
  approveTransfer: route("POST", "/v1/employer/transfers/:id/approve").typed<{
    body: OnLink;
    response: OneTransfer;
  }>(),
  /** Step-up "transfer_reject". */
  rejectTransfer: route("POST", "/v1/employer/transfers/:id/reject").typed<{
    body: OnLink & { reason: string };
    response: OneTransfer;
  }>(),
  /** Step-up "transfer_cancel". */
  cancelTransfer: route("POST", "/v1/employer/transfers/:id/cancel").typed<{
    body: OnLink;
    response: OneTransfer;
  }>(),
  /** Step-up "transfer_archive_revoke". */
  endArchiveAccess: route("DELETE", "/v1/employer/transfers/archive-access/:id").typed<{
    body: OnLink;
    response: Success<{ revoked: true }>;
  }>(),
};
