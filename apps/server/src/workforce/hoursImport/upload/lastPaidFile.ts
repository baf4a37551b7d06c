/** What the clerk chose for the last file that was paid, so that the next one needs no choice. */
import type { ImportFrequency } from "@quorvex/contracts/hoursImport";
import type { Types } from "mongoose";
import { pick } from "../../../platform/database/pick.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../../records/workforce/timesheetImports.ts";

const PAID_FILE = { source: "file", status: "applied" } as const;

/** True if the rates of a file with these headings were paid. */
export async function paidFileRates(
  companyId: Types.ObjectId,
  headerSignature: string,
): Promise<boolean> {
  const last = await pick(TimesheetImports, ["useFileRates"])
    .findOne({ companyId, ...PAID_FILE, headerSignature })
    .sort({ createdAt: -1 });
  return last?.useFileRates === true;
}

export type PaidFile = Pick<TimesheetImportRecord, "period" | "file">;

export function lastPaidFile(
  companyId: Types.ObjectId,
  freq: ImportFrequency,
): Promise<PaidFile | null> {
  return pick(TimesheetImports, ["period", "file"])
    .findOne({ companyId, ...PAID_FILE, "period.freq": freq })
    .sort({ createdAt: -1 });
}
