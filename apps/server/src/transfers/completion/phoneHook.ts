/** Moves the company's phone requests and client chats. The hook never throws, so its result decides on a retry. */
import {
  onCompanyTransfer,
  onCompanyTransferReverted,
} from "../../phone/services/onCompanyTransfer.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { belongsTo } from "../shared/companies.ts";
import { countEach } from "../shared/safe.ts";
import { updateWhere } from "../shared/state.ts";
import { moveOf } from "./handOver.ts";
import { record } from "./journal.ts";

/** The hooks, by their journal steps. */
const HOOKS = { phone: onCompanyTransfer, revertPhone: onCompanyTransferReverted };

/** True if the hook succeeded. Otherwise the caller must store `phoneHookDue`. */
export async function runPhoneHook(t: CompanyTransfer, step: keyof typeof HOOKS): Promise<boolean> {
  const { ok } = await HOOKS[step](moveOf(t));
  if (ok) await record(t, step);
  return ok;
}

async function repeat(t: CompanyTransfer): Promise<boolean> {
  const isReverted = t.status === "reverted";
  const isStillThere = await belongsTo(t, isReverted ? t.fromAgentId : t.toAgentId);
  if (isStillThere && !(await runPhoneHook(t, isReverted ? "revertPhone" : "phone"))) return false;
  await updateWhere(t, { status: t.status }, { $set: { phoneHookDue: false } });
  return isStillThere;
}

/** Repeats the hooks that failed, as long as the company is where the move or revert left it. */
export async function repeatPhoneHooks(): Promise<number> {
  const due = await CompanyTransfers.find({ phoneHookDue: true, revertApplyingAt: null }).lean();
  return countEach("phoneHook", due, repeat);
}
