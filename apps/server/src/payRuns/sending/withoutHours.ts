/** Hours from the phone that came after a run was made, and that its clerk sent it without. Its payments keep which. */
import type { HoursLeftOut } from "@quorvex/contracts/api/payroll";
import type { SettledHours } from "@quorvex/contracts/payroll";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { groupBy } from "../../platform/groupBy.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import type { StoredRun } from "../runFrame.ts";

/** One for each payment: a run has no more than 1,000 unless an operator allows it. */
const MOST_ENTRIES = 2_000;

interface Entry extends SettledHours {
  employeeId: string;
  enteredAt: Date;
}

/** Older desktops send nothing. */
function entriesOf(sent: unknown): Entry[] {
  if (!Array.isArray(sent)) return [];
  return sent.slice(0, MOST_ENTRIES).flatMap((one: unknown) => {
    const { employeeId, periodStart, enteredAt } = Object(one) as Partial<HoursLeftOut>;
    const time = new Date(typeof enteredAt === "string" ? enteredAt : Number.NaN);
    if (!isRecordId(employeeId) || !isDay(periodStart) || Number.isNaN(time.getTime())) return [];
    return [{ employeeId, periodStart, enteredAt: time }];
  });
}

export async function noteWithoutHours(run: StoredRun, sent: unknown): Promise<void> {
  const ofEmployee = groupBy(entriesOf(sent), ({ employeeId }) => employeeId);
  if (ofEmployee.size === 0) return;
  await Payrolls.bulkWrite(
    [...ofEmployee].map(([employee, entries]) => {
      const $each = entries.map(({ periodStart, enteredAt }) => ({ periodStart, enteredAt }));
      return {
        updateOne: {
          filter: { ...payrollsOfRun(run), employee },
          update: { $addToSet: { "payment.withoutHours": { $each } } },
        },
      };
    }),
  );
}
