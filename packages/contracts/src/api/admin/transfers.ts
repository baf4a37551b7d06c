/** Company transfers. The admin API forwards every request to the main API. */
import { route } from "../route.ts";
import type { transferCaseworkApi } from "../transferCasework.ts";
import type { TypesOf } from "./shared.ts";

/**
 * Describes the transfer routes under the admin API's own paths, with types taken by name from
 * `transferCaseworkApi`. A change to a type there therefore applies here too, while methods and
 * paths are written out again.
 */
type As<Name extends keyof typeof transferCaseworkApi> = TypesOf<
  (typeof transferCaseworkApi)[Name]
>;

/**
 * `TransferAction` is built from these keys by leaving out four of them. A route added here
 * becomes an action on one transfer unless its key is excluded there too, as `ban` is, whose path
 * takes an `:agentId`.
 */
export const adminTransfersApi = {
  stats: route("GET", "/transfers/stats").typed<As<"stats">>(),
  list: route("GET", "/transfers").typed<As<"list">>(),
  ban: route("POST", "/transfers/agents/:agentId/ban").typed<As<"banAgent">>(),
  get: route("GET", "/transfers/:id").typed<As<"get">>(),
  cancel: route("POST", "/transfers/:id/cancel").typed<As<"cancel">>(),
  extend: route("POST", "/transfers/:id/extend").typed<As<"extend">>(),
  assignMatch: route("POST", "/transfers/:id/assign-match").typed<As<"assignMatch">>(),
  decide: route("POST", "/transfers/:id/admin-decide").typed<As<"decide">>(),
  resolveDispute: route("POST", "/transfers/:id/resolve-dispute").typed<As<"resolveDispute">>(),
  retry: route("POST", "/transfers/:id/retry").typed<As<"retry">>(),
  forceComplete: route("POST", "/transfers/:id/force-complete").typed<As<"forceComplete">>(),
  revert: route("POST", "/transfers/:id/revert").typed<As<"revert">>(),
};

/** The actions on one transfer. */
export type TransferAction = Exclude<
  keyof typeof adminTransfersApi,
  "stats" | "list" | "ban" | "get"
>;
