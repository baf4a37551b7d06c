/** What the pay-run wizard works out a company's pay run from. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Types } from "mongoose";
import { isSameId } from "../../platform/recordId.ts";
import { clock } from "../../platform/clock.ts";
import { handler } from "../../platform/answers.ts";
import { Employees } from "../../records/employees.ts";
import { currentRates } from "../../taxYears/taxYearRates.ts";
import { ensureCompanyScope } from "../employeeScope.ts";
import type { StoredEmployee } from "../employeeToClient.ts";
import { payrollCreateRows } from "./payrollCreateRows.ts";

/** Everybody who can be paid: who works there, and who has left, for a payment after leaving. */
function payableEmployees(companyId: Types.ObjectId): Promise<StoredEmployee[]> {
  return Employees.find({
    companyId,
    $or: [{ status: "active" }, { status: "inactive", "leavingDetails.status": true }],
  })
    .sort({ lastName: 1, firstName: 1, _id: 1 })
    .lean<StoredEmployee[]>();
}

/** One company never learns the ids of another's payrolls. */
function forClient({ niLinked, ...row }: PayrollCreateRow): PayrollCreateRow {
  if (!niLinked) return row;
  const rows = niLinked.rows.map(({ payrollId: _id, createdAt: _at, ...figures }) => figures);
  return { ...row, niLinked: { ...niLinked, rows } };
}

export const getPayrollCreateEmployees = handler(
  "employeeController getPayrollCreateEmployees",
  async (req, res) => {
    const { companyId } = req.params;
    const noAccess = "Bu şirkete erişim yetkiniz yok";
    const scope = await ensureCompanyScope(req, res, { companyId, noAccess });
    if (!scope) return null;
    const { company, caller } = scope;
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
