/** Hours that an employer has entered on the phone for the period that a payday pays. */
import type { MobileHours } from "@quorvex/contracts/api/timesheetImports";
import type { ImportPeriod } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { isDay } from "@quorvex/rules/holiday/workingDays";
import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/vocabulary";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import type { ImportContext } from "../importContext.ts";
import { previewOf } from "../mapping/runMapping.ts";
import { countEntries, WAITING_FROM_PHONE } from "../phoneEntries.ts";
import { TimesheetError } from "../refusals.ts";

function isPaidOn(payDate: Day, { start, freq }: Partial<ImportPeriod> = {}): boolean {
  return isOneOf(IMPORT_FREQS, freq) && isDay(start) && periodRange(payDate, freq).start === start;
}

export async function discoverMobile(
  { company }: ImportContext,
  { payDate }: { payDate: unknown },
): Promise<{ payDate: Day; items: MobileHours[] }> {
  if (!isDay(payDate)) throw new TimesheetError("TIMESHEET_PAYDATE_INVALID");
  const waiting = await TimesheetImports.find({
    companyId: company._id,
    ...WAITING_FROM_PHONE,
  })
    .select("period")
    .sort({ createdAt: -1 })
    .lean();
  const items = await Promise.all(
    waiting
      .filter(({ period }) => isPaidOn(payDate, period))
      .map(async ({ _id, period }): Promise<MobileHours[]> => {
        // Counted afresh, since an entry can come in at any moment.
        const { employees, applicable } = await countEntries(_id);
        if (!period || applicable === 0) return [];
        const { start, end, freq } = period;
        const none = { unmatched: 0, errors: 0, warnings: 0 };
        const summary = { rows: employees, matched: employees, ...none, employees, applicable };
        return [{ importId: _id, period: { start, end, freq }, summary: previewOf(summary) }];
      }),
  );
  return { payDate, items: items.flat() };
}
