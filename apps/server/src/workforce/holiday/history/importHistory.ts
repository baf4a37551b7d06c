/**
 * Imports the weeks paid by earlier payroll software, so that the first run has a 52-week holiday rate. If
 * any row is invalid, nothing is saved.
 */
import { createHash } from "node:crypto";
import type { HistoryImport } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../../platform/clock.ts";
import { retryDuplicate } from "../../../platform/database/connection.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { HolidayHistories } from "../../../records/workforce/holidayHistories.ts";
import { checkHistory, type HistoryWeek } from "./checkHistory.ts";
import { HistoryError } from "./historyErrors.ts";
import { readHistory } from "./readHistory.ts";

/** Written in batches, so that an import doesn't monopolise the database or the event loop. */
const WEEKS_AT_ONCE = 500;

async function saveWeeks(
  companyId: CompanyRecord["_id"],
  weeks: readonly HistoryWeek[],
  origin: { importedBy: AnyId; fileSha256: string },
): Promise<void> {
  for (let from = 0; from < weeks.length; from += WEEKS_AT_ONCE) {
    const writes = weeks
      .slice(from, from + WEEKS_AT_ONCE)
      .map(({ employeeId, weekStart, ...amounts }) => ({
        updateOne: {
          filter: { companyId, employeeId: idText(employeeId), weekStart },
          update: { $set: { ...amounts, source: "import-history", ...origin } },
          upsert: true,
        },
      }));
    await retryDuplicate(() => HolidayHistories.bulkWrite(writes, { ordered: false }));
  }
}

/** Throws a `HistoryError`. Without `apply` the file is only validated. */
export async function importHistory({
  company: { _id: companyId },
  csv,
  apply = false,
  userId,
  today = clock.today(),
}: {
  company: Pick<CompanyRecord, "_id">;
  csv: string;
  apply?: boolean;
  userId: AnyId;
  today?: Day;
}): Promise<HistoryImport> {
  const employees = await Employees.find({ companyId }).select("payrollId nicNumber").lean();
  const { accepted, ...check } = await checkHistory(readHistory(csv), employees, today);
  const result = { ...check, saved: 0 };
  if (!apply) return result;
  if (check.errorCount > 0) throw new HistoryError("HOLIDAY_HISTORY_INVALID", result);
  if (accepted.length === 0) throw new HistoryError("HOLIDAY_HISTORY_EMPTY");
  const sha256 = createHash("sha256").update(csv).digest("hex");
  await saveWeeks(companyId, accepted, { importedBy: userId, fileSha256: sha256 });
  return { ...result, saved: accepted.length, sha256 };
}
