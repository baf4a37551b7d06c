/*
 * Makes a removed employee active again, provided that the NI number is not in use and the record
 * has not changed in the meantime. The update repeats the loaded state in its filter, so a
 * concurrent change makes it match nothing instead of being overwritten. The audit entry is
 * written only once the update has matched.
 */
import type { employeesApi } from "@quorvex/contracts/api/employees";
import type { Refusal } from "@quorvex/contracts/refusal";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { Refused, refused, refusedInWords } from "../../../platform/requests/refused.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { _empAudit } from "../employeeAudit.ts";
import { employeeName } from "../employeeName.ts";
import { ensureEmployeeScope } from "../employeeScope.ts";
import { saveWithNino } from "../input/ninoClash.ts";
import { isRestorable } from "../saving/restoreSuggestion.ts";
import { withShortFailure } from "../shortFailure.ts";

const NI_IN_USE: Refusal = {
  code: "EMPLOYEE_NI_IN_USE",
  tr: "Bu NI numarasıyla aktif bir kayıt var; geri getirilemez.",
  en: "An active record has this NI number; cannot restore.",
};

/** Restores an employee who was removed in error, with the payroll ID that the record still has. */
export const restoreEmployee = withShortFailure<typeof employeesApi.restore>(
  "restoreEmployee",
  async (req, res) => {
    // Being inactive is not enough, since leavers are inactive too; `isRestorable` narrows the
    // choice.
    const scope = await ensureEmployeeScope(req, {
      statuses: ["inactive"],
      accepts: isRestorable,
      noEmployee: "Silinmiş çalışan bulunamadı / Removed employee not found",
      noCompany: "Aktif şirket bulunamadı / Active company not found",
      noAccess: "Bu şirkete erişim yetkiniz yok / No access to this company",
    });
    if (scope instanceof Refused) return scope;
    const { employee, company } = scope;
    const { _id, payrollId, deletedAt } = employee;
    const { nicNumber: nino, pensionPayee, dateStarted: startDate } = employee;
    // The state that must still hold at the moment of writing. A record loaded with the payroll ID
    // "A1" must still have "A1"; one loaded without an ID must still have null or an empty string.
    const removed = {
      _id,
      status: "inactive",
      deletedAt: { $ne: null },
      "leavingDetails.status": { $ne: true },
      // Somebody who moves here may be taking over the ID at this moment.
      payrollId: payrollId || { $in: [null, ""] },
    } as const;
    const restored = { status: "active", deletedAt: null, deletedBy: null } as const;
    // The update is passed as a callback, so `saveWithNino` can answer with a refusal in place of
    // the update's result.
    const saved = await saveWithNino({ company, nino, pensionPayee, id: _id, startDate }, () =>
      Employees.updateOne(removed, { $set: restored }),
    );
    if (saved instanceof Refused) return refused(409, NI_IN_USE);
    // No match means that the record was restored, marked as a leaver or given another payroll ID
    // after it was loaded.
    if (saved.matchedCount === 0) {
      return refusedInWords(409, "Kayıt bu sırada değişti / The record changed in the meantime");
    }
    // `updateOne` leaves the loaded record as it was, so `deletedAt` is still the time of the
    // removal.
    await _empAudit({
      req,
      action: ACTIONS.EMPLOYEE_RESTORED,
      employee,
      company,
      before: { status: "inactive", deletedAt },
      after: { status: "active" },
      meta: { employeeName: employeeName(employee), payrollId, companyName: company.companyName },
    });
    return res.json({ success: true, data: { _id, payrollId } });
  },
);
