/**
 * What the admin API asks of the main API about company transfers, with `ADMIN_INTERNAL_SECRET` as the bearer
 * token and the acting admin in `X-Admin-Id` and `X-Admin-Role`. Refusals are `TransferErrorBody`.
 */
import type { TransferFlow, TransferStatus } from "../companyTransfer.ts";
import type {
  AdminTransfer,
  AdminTransferDetail,
  AdminTransferStats,
} from "../companyTransferViews.ts";
import { route, type Success } from "./route.ts";

export const MAX_EXTENSION_DAYS = 14;
export const MAX_BAN_DAYS = 365;
export const EVIDENCE_MAX = 300;

export interface AdminTransferQuery {
  status?: TransferStatus;
  flow?: TransferFlow;
  adminQueue?: boolean;
  stuck?: boolean;
  /** The start of a transfer's reference. */
  q?: string;
  page?: number;
}

/** Every write needs a reason. Agents never see it. */
export interface Step<Fields = object> {
  body: Fields & { reason: string };
  response: Success<AdminTransferDetail>;
}

export const transferCaseworkApi = {
  list: route("GET", "/internal/company-transfers").typed<{
    query: AdminTransferQuery;
    response: Success<{ items: AdminTransfer[]; total: number; page: number; pageSize: number }>;
  }>(),
  stats: route("GET", "/internal/company-transfers/stats").typed<{
    response: Success<AdminTransferStats>;
  }>(),
  /** Super admins only. 0 days lifts the ban. */
  banAgent: route("POST", "/internal/company-transfers/agents/:agentId/ban").typed<{
    body: { reason: string; days: number };
    response: Success<{ agentId: string; banUntil: string | null; by: string }>;
  }>(),
  get: route("GET", "/internal/company-transfers/:id").typed<{
    response: Success<AdminTransferDetail>;
  }>(),
  cancel: route("POST", "/internal/company-transfers/:id/cancel").typed<Step>(),
  extend: route("POST", "/internal/company-transfers/:id/extend").typed<Step<{ days: number }>>(),
  assignMatch: route("POST", "/internal/company-transfers/:id/assign-match").typed<
    Step<{ companyId: string }>
  >(),
  decide: route("POST", "/internal/company-transfers/:id/admin-decide").typed<
    Step<{ decision: "approve" | "reject" }>
  >(),
  resolveDispute: route("POST", "/internal/company-transfers/:id/resolve-dispute").typed<
    Step<{ outcome: "continue" | "close" }>
  >(),
  retry: route("POST", "/internal/company-transfers/:id/retry").typed<Step>(),
  /** Super admins only. */
  forceComplete: route("POST", "/internal/company-transfers/:id/force-complete").typed<
    Step<{ evidenceNote: string }>
  >(),
  /** Super admins only. */
  revert: route("POST", "/internal/company-transfers/:id/revert").typed<Step>(),
};
