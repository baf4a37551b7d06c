/*
 * Checks which actions actionsFor offers for a role and a transfer's state. Each row holds a role,
 * just the fields that matter and the expected action names joined by spaces, so the order of the
 * offers is tested as well as their presence.
 */
import type { AdminTransferDetail } from "@quorvex/contracts/companyTransferViews";
import { expect, test } from "vitest";
import { actionsFor } from "./actions.ts";

const approvals = (toAgent: string) => ({
  fromAgent: { state: "pending" },
  toAgent: { state: toAgent },
});
/**
 * The two fields go together: the decide action needs the queue flag as well as this reason.
 */
const SILENT = { adminQueue: true, adminReason: "from_agent_silent" };

test.each([
  ["super_admin", { status: "requested" }, "extend cancel ban"],
  [
    "super_admin",
    { status: "accepted", approvals: approvals("approved") },
    "extend cancel forceComplete ban",
  ],
  [
    "admin",
    { status: "accepted", approvals: approvals("approved"), ...SILENT },
    "decide extend cancel",
  ],
  ["admin", { status: "unmatched", adminReason: "multi_match" }, "assignMatch extend cancel"],
  ["admin", { status: "cancelled", adminReason: "multi_match" }, ""],
  ["admin", { status: "disputed" }, "resolveDispute extend cancel"],
  ["admin", { status: "approved" }, "retry extend cancel"],
  ["admin", { status: "completing" }, ""],
  ["admin", { status: "completing", stuck: true }, "retry"],
  ["super_admin", { status: "completed" }, "revert ban"],
  ["super_admin", { status: "completed", sentSinceMove: true }, "ban"],
  ["super_admin", { status: "completed", revertApplying: true, stuck: true }, "retry ban"],
  ["viewer", { status: "disputed" }, ""],
] as const)("%s on %j is offered: %s", (role, fields, offered) => {
  // A row's own fields are spread last and so replace the pending approvals. The cast admits a
  // partial transfer: a flag that a row leaves out, such as stuck, is undefined and counts as
  // unset.
  const transfer = { approvals: approvals("pending"), ...fields } as AdminTransferDetail;
  expect(
    actionsFor(transfer, role)
      .map(({ name }) => name)
      .join(" "),
  ).toBe(offered);
});
