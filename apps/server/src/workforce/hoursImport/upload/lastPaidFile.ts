/** What the clerk chose for the last file that was paid, so that the next one needs no choice. */
import type { ImportFrequency, ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { Types } from "mongoose";
import { pick } from "../../../platform/database/pick.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";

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

export async function lastPaidPeriod(
  companyId: Types.ObjectId,
  freq: ImportFrequency,
): Promise<ImportPeriod | undefined> {
  const last = await pick(TimesheetImports, ["period"])
    .findOne({ companyId, ...PAID_FILE, "period.freq": freq })
    .sort({ createdAt: -1 });
  return last?.period;
}
