/** What the pay-run wizard works out a company's pay run from. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { isSameId } from "../../platform/recordId.ts";
import { clock } from "../../platform/clock.ts";
import { handler } from "../../platform/answers.ts";
import { currentRates } from "../../taxYears/taxYearRates.ts";
import { ensureCompanyScope } from "../employeeScope.ts";
import { payableEmployees } from "./payableEmployees.ts";
import { payrollCreateRows } from "./payrollCreateRows.ts";

/** One company never learns the ids of another's payrolls. */
function forClient({ niLinked, ...row }: PayrollCreateRow): PayrollCreateRow {
  // The destructuring has already taken `niLinked` off, so a row without it goes out with that key
  // missing altogether.
  if (!niLinked) return row;
  // Both `payrollId` and `createdAt` are split off here, and the other figures of a linked payroll
  // pass through unchanged. A field added to these rows later will reach the client unless it is
  // named here too.
  const rows = niLinked.rows.map(({ payrollId: _id, createdAt: _at, ...figures }) => figures);
  return { ...row, niLinked: { ...niLinked, rows } };
}

export const getPayrollCreateEmployees = handler(
  "employeeController getPayrollCreateEmployees",
  async (req, res) => {
    const { companyId } = req.params;
    const noAccess = "Bu şirkete erişim yetkiniz yok";
    // Nothing about the employees is read until the caller's access to the company is settled;
    // without a scope the handler ends with null.
    const scope = await ensureCompanyScope(req, res, { companyId, noAccess });
    if (!scope) return null;
    const { company, caller } = scope;
    // Company names are asked for just when the caller is the agent of this company, not for
    // others who may open it.
    const rows = await payrollCreateRows({
      company,
      employees: await payableEmployees(company._id),
      rates: currentRates(),
      today: clock.today(),
      withCompanyNames: isSameId(company.agentId, caller.user._id),
    });
    return res.json({ success: true, data: rows.map(forClient) });
  },
);
