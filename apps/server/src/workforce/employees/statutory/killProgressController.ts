/** Ends a statutory payment permanently: resets its record. What was paid stays on the payrolls. */
import type { statutoryPayApi, StatutoryPayName } from "@quorvex/contracts/api/statutoryPay";
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import { closedLeaveRecord } from "@quorvex/rules/statutory/leaveRecord";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { closedSickRecord } from "@quorvex/rules/statutory/sickRecord";
import { ensureEmployeeAccess } from "../../../core/access/companyAccess.ts";
import { clock } from "../../../platform/clock.ts";
import { Refused, refusedInWords } from "../../../platform/requests/refused.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../../platform/requests/routes.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { _empAudit } from "../employeeAudit.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../saveEmployee.ts";

/**
 * The keys are the names a client sends, with their exact capitals: "ShPP" leads to "shpp", but
 * "SHPP" isn't a key and is answered with 400. The satisfies clause makes compilation fail if a
 * StatutoryPayName has no entry.
 */
const TYPES = {
  SMP: "smp",
  SAP: "sap",
  SPP: "spp",
  SNCP: "sncp",
  ShPP: "shpp",
  SPBP: "spbp",
  SSP: "ssp",
} as const satisfies Record<StatutoryPayName, StatutoryLeaveType | "ssp">;

function isPayName(value: unknown): value is StatutoryPayName {
  // Object.hasOwn looks at own keys only, so an inherited name such as "toString" isn't taken for
  // a payment.
  return typeof value === "string" && Object.hasOwn(TYPES, value);
}

/**
 * Changes the document in memory only; answerEnd saves it. Sick pay has its own field and is
 * closed as of today, while a leave's field is looked up in STAT_TYPES.
 */
function endPayment(employee: EmployeeRecord, type: StatutoryLeaveType | "ssp"): void {
  const before = employee.toObject();
  if (type === "ssp") {
    employee.set("statutorySickPay", closedSickRecord(before.statutorySickPay, clock.today()));
  } else {
    const field = STAT_TYPES[type].record;
    employee.set(field, closedLeaveRecord(type, before[field]));
  }
}

/**
 * Every check comes before endPayment, so a refused request leaves the employee as it was. The
 * employee is read inside this function, so each run starts from the current record.
 */
async function answerEnd(
  req: RouteRequest<typeof statutoryPayApi.end>,
  res: RouteResponse<typeof statutoryPayApi.end>,
): Promise<unknown> {
  const allowed = await ensureEmployeeAccess(req, req.params.id);
  if (allowed instanceof Refused) return allowed;
  const employee = await Employees.findById(allowed._id);
  if (!employee) return refusedInWords(404, "Çalışan bulunamadı");
  const company = await Companies.findById(employee.companyId);
  if (!company) return refusedInWords(404, "Şirket bulunamadı");
  const sent = req.body.type;
  if (!isPayName(sent)) return refusedInWords(400, "Geçersiz type parametresi");
  const type = TYPES[sent];

  endPayment(employee, type);
  // The audit entry comes after the save, so a run that ends in CHANGED logs nothing.
  if (!(await saveIfUnchanged(employee))) return CHANGED;
  // The action takes the internal name and the meta the sent one: "SMP" gives the action
  // "employee.smp.kill-progress" with the type "SMP".
  const action = `employee.${type}.kill-progress` as const;
  await _empAudit({ req, action, employee, company, meta: { type: sent } });
  const { _id, firstName, lastName } = employee;
  const message = `${sent} progress başarıyla sıfırlandı`;
  return res.json({
    success: true,
    message,
    data: { type: sent, employee: { _id, firstName, lastName } },
  });
}

/**
 * The work is passed as a function so that untilUnchanged can run it again from the first read
 * after a CHANGED.
 */
export const killProgress = routeHandler<typeof statutoryPayApi.end>(
  "employeeController killProgress",
  (req, res) => untilUnchanged(() => answerEnd(req, res)),
);
