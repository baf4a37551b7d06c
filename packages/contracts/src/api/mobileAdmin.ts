/**
 * What the admin API asks of the main API about phone accounts. Loopback only, with `ADMIN_INTERNAL_SECRET`
 * as the bearer token and the acting admin in the headers `X-Admin-Id` and `X-Admin-Role`.
 */
import type { OwnerDecision, PendingOwnerView, PhoneAccountView } from "../phoneAccess.ts";
import { route, type Success } from "./route.ts";

/** `revoked` is the number of devices that were signed out. */
type StatusChange = Success<{ id: string; status: "locked" | "active"; revoked: number }>;

export const mobileAdminApi = {
  pendingOwners: route("GET", "/internal/mobile-admin/pending-owners").typed<{
    query: { q?: string; page?: number };
    response: Success<{ items: PendingOwnerView[]; total: number; page: number; pageSize: number }>;
  }>(),
  pendingOwner: route("GET", "/internal/mobile-admin/pending-owners/:linkId").typed<{
    response: Success<PendingOwnerView>;
  }>(),
  approveOwner: route("POST", "/internal/mobile-admin/pending-owners/:linkId/approve").typed<{
    response: Success<OwnerDecision>;
  }>(),
  rejectOwner: route("POST", "/internal/mobile-admin/pending-owners/:linkId/reject").typed<{
    response: Success<OwnerDecision>;
  }>(),
  findAccount: route("GET", "/internal/mobile-admin/accounts").typed<{
    query: { email: string };
    response: Success<PhoneAccountView>;
  }>(),
  signOutAll: route("POST", "/internal/mobile-admin/accounts/:accountId/sign-out-all").typed<{
    response: Success<{ revoked: number }>;
  }>(),
  suspend: route("POST", "/internal/mobile-admin/accounts/:accountId/suspend").typed<{
    response: StatusChange;
  }>(),
  unlock: route("POST", "/internal/mobile-admin/accounts/:accountId/unlock").typed<{
    response: StatusChange;
  }>(),
};
