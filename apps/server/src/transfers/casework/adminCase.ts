/** What the administrators' operations share. */
import type { Types } from "mongoose";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { PLATFORM_NAME } from "../completion/applyRevert.ts";
import { close } from "../requests/closing.ts";
import type { TransferFields } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";

/** The administrator and their reason. The reason goes to the history, which agents never see. */
export interface Decision {
  actor: { type: "admin"; id: Types.ObjectId };
  note: string;
}

export function closeAsAdmin(
  t: CompanyTransfer,
  ending: "cancel" | "reject",
  decision: Decision,
  set: TransferFields = {},
): Promise<CompanyTransfer> {
  return close(t, ending, { ...decision, set, closedReason: PLATFORM_NAME });
}

export function daysOf(value: unknown, min: number, max: number): number {
  if (typeof value !== "number" || !Number.isInteger(value) || value < min || value > max)
    throw refusal.input("days");
  return value;
}
