/** Starts the move of an approved transfer: takes the lock and checks the open work again under it. */
import { R } from "../../core/realtime/rooms.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { COMPANY_CHANGED, openWorkOf } from "../openWork/gatherOpenItems.ts";
import { belongsTo, takeMarker } from "../shared/companies.ts";
import { type Cause, changeStatus, reread, updateWhere } from "../shared/state.ts";
import { unlessChanged } from "../shared/transferError.ts";
import { blockerFields, returnToApproved } from "./blocked.ts";
import { finish } from "./finish.ts";
import { jstep } from "./journal.ts";

/** Returns the transfer after the attempt: completed, approved with its blockers, or as another caller has it. */
export async function complete(
  approved: CompanyTransfer,
  cause: Cause = {},
): Promise<CompanyTransfer> {
  if (approved.status !== "approved") return approved;
  const lock = { ...cause, set: { journal: [jstep("lock")] } };
  const t = await unlessChanged(changeStatus(approved, "completing", "lock", lock));
  if (!t) return reread(approved);

  if (!(await takeMarker(t, "completing"))) {
    const isUnchanged = await belongsTo(t, t.fromAgentId);
    return returnToApproved(t, isUnchanged ? null : [COMPANY_CHANGED], cause);
  }
  const companyId = String(t.companyId);
  await toRooms([R.company(companyId)], "company:transferring", { companyId });

  const { blockers, warnings } = await openWorkOf(t);
  if (blockers.length > 0) return returnToApproved(t, blockers, cause);
  const checked = await updateWhere(
    t,
    { status: "completing" },
    // The new agent's checklist follows the warnings, so they must be those of the moment of the move.
    {
      $set: { ...blockerFields([]), "openItems.warnings": warnings },
      $push: { journal: jstep("recheck") },
    },
  );
  return checked ? finish(checked, cause) : reread(t);
}
