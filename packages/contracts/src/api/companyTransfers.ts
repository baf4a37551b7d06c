/** Moving a company from one agent to another. Refusals are `TransferErrorBody`. */
import type { TodoKey } from "../companyTransfer.ts";
import type { TransferPreflight, TransferView } from "../companyTransferViews.ts";
import { type PageQuery, route, type Success } from "./route.ts";

export type TransferBox = "incoming" | "outgoing" | "history";

/** The files and documents to copy to the new agent. Ids that aren't the company's are dropped. */
export interface CopySelection {
  copyAll?: boolean;
  copyFileIds?: string[];
  copyDocumentIds?: string[];
}

export interface SubmitTransferInput extends CopySelection {
  /** Must be true unless the company's director has to approve, or the request is a draft. */
  clientInstruction?: boolean;
  yearEndHandedOver?: boolean;
}

export interface CreateTransferInput extends SubmitTransferInput {
  companyId: string;
  agentCode: string;
  note?: string;
}

export interface AcceptTransferInput {
  /** Must be true. */
  hmrcAuthorisedDeclared: boolean;
  /** The team member who gets the company. */
  teamId?: string | null;
}

export interface ClaimInput extends AcceptTransferInput {
  method: "code" | "refs";
  code?: string;
  employerPayeRef?: string;
  accountsOfficeRef?: string;
}

export interface AgentByCode {
  agentCode: string;
  officeName: string;
}

type OneTransfer = Success<{ transfer: TransferView }>;

/** The ids of the files and documents to copy. */
const CHOSEN_FILES = { maxValues: 25_000, longLists: ["copyFileIds", "copyDocumentIds"] };

export const companyTransfersApi = {
  /** A team member gets its own drafts, whatever the box. */
  list: route("GET", "/company-transfers").typed<{
    query: PageQuery & { box?: TransferBox };
    response: Success<{ items: TransferView[]; total: number }>;
  }>(),
  /** `actionCount`: the open transfers that wait for the caller to accept, approve or submit. */
  summary: route("GET", "/company-transfers/summary").typed<{
    response: Success<{ actionCount: number }>;
  }>(),
  preflight: route("GET", "/company-transfers/preflight").typed<{
    query: { companyId: string };
    response: Success<TransferPreflight>;
  }>(),
  lookupAgent: route("GET", "/company-transfers/agent-lookup").typed<{
    query: { code: string };
    response: Success<{ agent: AgentByCode }>;
  }>(),
  myAgentCode: route("GET", "/company-transfers/agent-code").typed<{
    response: Success<{ agentCode: string }>;
  }>(),
  /** 201. A team member's request is a draft, which the owner submits. */
  create: route("POST", "/company-transfers", CHOSEN_FILES).typed<{
    body: CreateTransferInput;
    response: OneTransfer;
  }>(),
  /** 202, whether or not the claim matched a company. */
  claim: route("POST", "/company-transfers/claim").typed<{
    body: ClaimInput;
    response: Success<{ id: string; ref: string; status: "requested" }>;
  }>(),
  /** 201. The one-time code is shown only here. It closes the company's earlier code. */
  createCode: route("POST", "/company-transfers/codes/:companyId").typed<{
    response: Success<{ code: string; expiresAt: string }>;
  }>(),
  revokeCode: route("DELETE", "/company-transfers/codes/:companyId").typed<{
    response: Success<{ revoked: number }>;
  }>(),
  /** An unsent pay run that moved with its company can be sent only after this. */
  carriedReview: route("POST", "/company-transfers/carried/:batchId/review").typed<{
    response: Success<{ ok: true }>;
  }>(),
  get: route("GET", "/company-transfers/:id").typed<{ response: OneTransfer }>(),
  submit: route("POST", "/company-transfers/:id/submit", CHOSEN_FILES).typed<{
    body: SubmitTransferInput;
    response: OneTransfer;
  }>(),
  accept: route("POST", "/company-transfers/:id/accept").typed<{
    body: AcceptTransferInput;
    response: OneTransfer;
  }>(),
  approve: route("POST", "/company-transfers/:id/approve", CHOSEN_FILES).typed<{
    body: CopySelection & { note?: string };
    response: OneTransfer;
  }>(),
  /** Tries again to complete an approved transfer that open work has blocked. */
  complete: route("POST", "/company-transfers/:id/complete").typed<{ response: OneTransfer }>(),
  reject: route("POST", "/company-transfers/:id/reject").typed<{
    body: { reason: string };
    response: OneTransfer;
  }>(),
  cancel: route("POST", "/company-transfers/:id/cancel").typed<{
    body: { reason?: string };
    response: OneTransfer;
  }>(),
  setTodo: route("POST", "/company-transfers/:id/todo").typed<{
    body: { key: TodoKey; done?: boolean };
    response: Success<{ todoDone: TodoKey[] }>;
  }>(),
  /** `revertPending`: the other side has yet to ask. */
  revert: route("POST", "/company-transfers/:id/revert").typed<{
    body: { reason: string };
    response: Success<{ transfer: TransferView; revertPending: boolean }>;
  }>(),
  dispute: route("POST", "/company-transfers/:id/dispute").typed<{
    body: { reason: string };
    response: OneTransfer;
  }>(),
};
