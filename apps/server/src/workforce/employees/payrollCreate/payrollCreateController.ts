/** Serves the data from which the pay-run wizard calculates a company's run. */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { isSameId } from "../../../platform/recordId.ts";
import { clock } from "../../../platform/clock.ts";
import { answerRows } from "../../../platform/answerRows.ts";
import { routeHandler } from "../../../platform/routes.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { type CompanyScope, ensureCompanyScope } from "../employeeScope.ts";
import { historyParts } from "./historyParts.ts";
import { payableEmployees } from "./payableEmployees.ts";
import { payrollCreateRows } from "./payrollCreateRows.ts";

/** One company never learns the ids of another's payrolls. */
function forClient({ niLinked, ...row }: PayrollCreateRow): PayrollCreateRow {
  if (!niLinked) return row;
  const rows = niLinked.rows.map(({ payrollId: _id, createdAt: _at, ...figures }) => figures);
  return { ...row, niLinked: { ...niLinked, rows } };
}

/** Yields the company's rows chunk by chunk, so that only one chunk's history is in memory. */
async function* rowsOf({ company, caller }: CompanyScope): AsyncGenerator<PayrollCreateRow> {
  const query = {
    company,
    rates: currentRates(),
    today: clock.today(),
    withCompanyNames: isSameId(company.agentId, caller.user._id),
  };
  for (const employees of historyParts(await payableEmployees(company._id), (one) => one)) {
    // eslint-disable-next-line no-await-in-loop
    yield* (await payrollCreateRows({ ...query, employees })).map(forClient);
  }
}

export const getPayrollCreateEmployees = routeHandler<typeof employeesApi.forPayRun>(
  "employeeController getPayrollCreateEmployees",
  async (req, res) => {
    const { companyId } = req.params;
    const noAccess = "Bu şirkete erişim yetkiniz yok";
    const scope = await ensureCompanyScope(req, res, { companyId, noAccess });
    if (!scope) return;
    await answerRows(res, rowsOf(scope));
  },
);
