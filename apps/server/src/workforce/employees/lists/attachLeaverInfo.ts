import type { LeaverInfo } from "@quorvex/contracts/leaverInfo";
import { leaverInfoOf } from "@quorvex/rules/employment/leaverFps";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { leaverRowsFor } from "../../payrollHistory/leaverRows.ts";
import { keptPaydays } from "../../payrollHistory/openKeptRuns.ts";
import { clock } from "../../../platform/clock.ts";
import { logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { ClientEmployee } from "../employeeToClient.ts";

const log = logFor("leaver info");

/** Adds to each leaver whether the leaving was reported to HMRC. An error here never fails the list. */
export async function attachLeaverInfo<T extends Pick<ClientEmployee, "_id" | "leavingDetails">>(
  companyId: AnyId,
  records: readonly T[],
): Promise<(T & Partial<LeaverInfo>)[]> {
  const leavers = records.filter((record) => leavingDayOf(record) !== null);
  try {
    const ids = leavers.map(({ _id }) => _id);
    const rows = await leaverRowsFor(companyId, ids);
    const waiting = ids.length > 0 ? await keptPaydays(companyId) : null;
    const today = clock.today();
    return records.map((employee) => ({
      ...employee,
      ...leaverInfoOf({
        employee,
        rows: rows.get(String(employee._id)) ?? [],
        isWaiting: waiting?.has(String(employee._id)) === true,
        today,
      }),
    }));
  } catch (error) {
    log.error("not attached:", error);
    return [...records];
  }
}
