/** Access to the phone app. The admin API forwards every request to the main API. */
import type { mobileAdminApi } from "../mobileAdmin.ts";
import { route } from "../route.ts";
import type { TypesOf } from "./shared.ts";

/**
 * Gives the admin API its own methods and paths while borrowing the types from `mobileAdminApi`.
 * `As` picks a route there by name and `TypesOf` takes its `types`, so a changed body or answer
 * arrives here without an edit, and a renamed route stops this table compiling.
 */
type As<Name extends keyof typeof mobileAdminApi> = TypesOf<(typeof mobileAdminApi)[Name]>;

/**
 * The names may differ: `listPending` has the types of `pendingOwners`.
 */
export const adminMobileAccessApi = {
  listPending: route("GET", "/mobile-access/pending-owners").typed<As<"pendingOwners">>(),
  getPending: route("GET", "/mobile-access/pending-owners/:linkId").typed<As<"pendingOwner">>(),
  approve: route("POST", "/mobile-access/pending-owners/:linkId/approve").typed<
    As<"approveOwner">
  >(),
  reject: route("POST", "/mobile-access/pending-owners/:linkId/reject").typed<As<"rejectOwner">>(),
  findAccount: route("GET", "/mobile-access/accounts").typed<As<"findAccount">>(),
  signOutAll: route("POST", "/mobile-access/accounts/:accountId/sign-out-all").typed<
    As<"signOutAll">
  >(),
  suspend: route("POST", "/mobile-access/accounts/:accountId/suspend").typed<As<"suspend">>(),
  unlock: route("POST", "/mobile-access/accounts/:accountId/unlock").typed<As<"unlock">>(),
};
