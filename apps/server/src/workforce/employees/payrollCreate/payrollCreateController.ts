/** Serves the data from which the pay-run wizard calculates a company's run. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { idText } from "@quorvex/rules/rti/fieldText";
import { assumedPaidBefore } from "@quorvex/rules/statutory/leaveDays";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { isSameId } from "../../../platform/database/recordId.ts";
import { clock } from "../../../platform/clock.ts";
import { readPart, reserveStored } from "../../../platform/requests/requestMemory.ts";
import { Rows } from "../../../platform/requests/rowByRow.ts";
import { routeHandler } from "../../../platform/requests/routes.ts";
import { Refused } from "../../../platform/requests/refused.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { type Desktop, needs } from "../../../core/access/clientRevision.ts";
import { keptPaydays } from "../../payrollHistory/openKeptRuns.ts";
import { type CompanyScope, ensureCompanyScope } from "../employeeScope.ts";
import { historyBytes, historyParts } from "./historyParts.ts";
import { firstRunsOf } from "./noEarlierPay.ts";
import { payableEmployees, payablePeople } from "./payableEmployees.ts";
import { openRejectedPayments } from "./openRejectedPayments.ts";
import { payrollCreateRows } from "./payrollCreateRows.ts";

/** One company never learns the ids of another's payrolls. */
function forClient({ niLinked, ...row }: PayrollCreateRow): PayrollCreateRow {
  if (!niLinked) return row;
  // `createdAt` is dropped along with the id, and the figures stay. The variables exist only to
  // leave these two out of the rest.
  const rows = niLinked.rows.map(({ payrollId: _id, createdAt: _at, ...figures }) => figures);
  return { ...row, niLinked: { ...niLinked, rows } };
}

/**
 * Adds to each leave the day up to which it is assumed to have been paid elsewhere. A leave
 * without such a day yields no entry and stays as it was. Opening figures up to 28 August, for a
 * leave from 8 June, give 28 August.
 */
function withPaidBefore(row: PayrollCreateRow): PayrollCreateRow {
  const leaves = LEAVE_TYPES.flatMap(({ key, record }) => {
    const leave = row[record];
    const paidBefore = leave && assumedPaidBefore(key, leave, row);
    return paidBefore ? [[record, { ...leave, paidBefore }] as const] : [];
  });
  return { ...row, ...Object.fromEntries(leaves) };
}

/** The company's rows are built chunk by chunk, so that only one chunk's records and history are in memory. */
async function writeRows(
  { company, caller }: CompanyScope,
  desktop: Desktop,
  write: (row: PayrollCreateRow) => Promise<void>,
): Promise<void> {
  // Made once for all chunks, so that a request that runs past midnight doesn't mix two days, and
  // so that `firstRunOf` can be shared between them.
  const query = {
    company,
    rates: currentRates(),
    today: clock.today(),
    withCompanyNames: isSameId(company.agentId, caller.user._id),
    firstRunOf: firstRunsOf(company._id),
  };
  const rejected = await openRejectedPayments(company._id, query.today);
  const kept = await keptPaydays(company._id);
  // The light list of people sets the chunks. It has the same sort order as the full records, so
  // the chunks written one after another give the order of the whole list.
  for (const people of historyParts(await payablePeople(company._id), (one) => one)) {
    const ids = people.map(({ _id }) => _id);
    const rows = await readPart(async () => {
      // The memory is reserved before the records are read, by an estimate from the people alone,
      // and given back once the rows are built.
      const release = await reserveStored(historyBytes(people));
      // The filter applies again, so an employee who has stopped being payable since the list was
      // read is left out.
      const employees = await payableEmployees(company._id, ids);
      const built = await payrollCreateRows({ ...query, employees });
      release();
      return built;
    });
    // Waits for each row to be written before preparing the next.
    for (const found of rows) {
      const row = needs(desktop, "paysLeaveAgain") ? withPaidBefore(found) : found;
      const id = idText(row._id);
      const rejectedPayments = rejected.get(id);
      const paydays = kept.get(id);
      // Both parts are left out, not set to undefined, when the employee has none.
      await write({
        ...forClient(row),
        ...(rejectedPayments && { rejectedPayments }),
        ...(paydays && { keptPaydays: paydays }),
      });
    }
  }
}

export const getPayrollCreateEmployees = routeHandler<typeof employeesApi.forPayRun>(
  "employeeController getPayrollCreateEmployees",
  async (req, res) => {
    const { companyId } = req.params;
    const noAccess = "Bu şirkete erişim yetkiniz yok";
    const scope = await ensureCompanyScope(req, { companyId, noAccess });
    if (scope instanceof Refused) return scope;
    // Takes a function and not a list, as the rows are produced while they are written. Access is
    // checked before that, so a refusal is returned without any row.
    const data = new Rows<PayrollCreateRow>((write) => writeRows(scope, req, write));
    return res.json({ success: true, data });
  },
);
