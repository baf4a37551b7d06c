/** The routes that change an employee's statutory leave records, one for each kind of leave. */
import type { ResponseOf } from "@quorvex/contracts/api/route";
import type { statutoryPayApi } from "@quorvex/contracts/api/statutoryPay";
import type { AuditAction } from "@quorvex/contracts/auditActions";
import type { PartnerDetails, StatutoryLeaveType } from "@quorvex/contracts/employee";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { partnerKeyOf } from "@quorvex/rules/rti/sentOnce";
import { type LeaveRecordField, STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { sendServerError } from "../../../platform/requests/answers.ts";
import {
  routeHandler,
  type RouteHandler,
  type RouteRequest,
  type RouteResponse,
  type Serialisable,
} from "../../../platform/requests/routes.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { _empAudit } from "../employeeAudit.ts";
import { ensureEmployeeScope } from "../employeeScope.ts";
import { offPayrollStatutoryBar } from "../input/offPayrollStatutoryBar.ts";
import { partnerInput } from "../input/partnerInput.ts";
import { fieldInvalid } from "../input/storeErrors.ts";
import { Refused } from "../../../platform/requests/refused.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../saveEmployee.ts";
import { changeLeave } from "./leaveRecords.ts";
import type { Response } from "express";

/** The pay of a leave goes on after a leaving, so its last day can still be entered. No new leave can begin. */
const orLeaverOn = (field: LeaveRecordField) => ({
  statuses: ["active", "inactive"] as const,
  // The statuses let inactive employees in, and this test narrows them again: they need a leaving
  // day and this very leave switched on. Someone who has left with maternity pay on can have that
  // record edited, but a paternity record whose status is false is refused.
  accepts: (employee: EmployeeRecord) =>
    employee.status === "active" ||
    (leavingDayOf(employee) !== null && employee[field]?.status === true),
});

/**
 * What tells one leave handler from another. The record's field isn't given here, because
 * leaveHandler derives it from the type.
 */
interface LeaveRoute {
  type: StatutoryLeaveType;
  /** The name used in the older messages. */
  name: string;
  /**
   * Written to the audit log after each successful save.
   */
  action: AuditAction;
}

/** The five routes differ only in the field that holds the record. */
type AnyLeaveApi = (typeof statutoryPayApi)[
  | "maternity"
  | "adoption"
  | "paternity"
  | "neonatalCare"
  | "bereavement"];
/**
 * The union of the five answers. The handler's data has a computed key, so its body is checked
 * against this union and not against the answer of one route.
 */
type LeaveResponse = Serialisable<ResponseOf<AnyLeaveApi>>;

/**
 * Builds the handler of one leave. A request passes the access check, the bar for employees off
 * the payroll and changeLeave, and only then is it saved, audited and answered. Any refusal on the
 * way is returned before the save.
 */
function leaveHandler<R extends AnyLeaveApi>({ type, name, action }: LeaveRoute): RouteHandler<R> {
  const field = STAT_TYPES[type].record;
  const noAccess = `Bu çalışanın ${name.toLowerCase()} detaylarını güncelleme yetkiniz yok`;
  return routeHandler<R>(`employeeController ${field}`, (req, res: Response) =>
    untilUnchanged(async () => {
      // The employee is loaded within the repeated function, so another attempt doesn't reuse a
      // document that already holds the changes of the last one.
      const scope = await ensureEmployeeScope(req, { noAccess, ...orLeaverOn(field) });
      if (scope instanceof Refused) return scope;
      const { employee, company } = scope;
      // The leave's values are expected in the body under the record's field name, not at the top
      // level.
      const sent = answersIn(req.body)[field];
      // The order matters: changeLeave alters the employee and reads payrolls, and it runs only if
      // the bar finds nothing.
      const refusal =
        offPayrollStatutoryBar(employee, field, sent) ?? (await changeLeave(employee, type, sent));
      if (refusal) return refusal;
      // Nothing may be logged or answered as done before this succeeds.
      if (!(await saveIfUnchanged(employee))) return CHANGED;
      // Read back from the document, so the client and the audit log get the calculated record and
      // not just the values sent.
      const data = { [field]: employee.toObject()[field] };
      await _empAudit({ req, action, employee, company, meta: data });
      const message = `${name} başarıyla güncellendi`;
      return res.json({ success: true, message, data } satisfies LeaveResponse);
    }),
  );
}

/**
 * The type argument sets the route's contract and the type property picks the record. The compiler
 * doesn't tie them together, so both must be kept on the same leave.
 */
export const updateStatutoryMaternityPay = leaveHandler<typeof statutoryPayApi.maternity>({
  type: "smp",
  name: "Statutory Maternity Pay",
  action: "employee.statutory-maternity-pay.updated",
});
export const updateStatutoryAdoptionPay = leaveHandler<typeof statutoryPayApi.adoption>({
  type: "sap",
  name: "Statutory Adoption Pay",
  action: "employee.statutory-adoption-pay.updated",
});
export const updateStatutoryPaternityPay = leaveHandler<typeof statutoryPayApi.paternity>({
  type: "spp",
  name: "Statutory Paternity Pay",
  action: "employee.statutory-paternity-pay.updated",
});
export const updateStatutoryNeonatalCarePay = leaveHandler<typeof statutoryPayApi.neonatalCare>({
  type: "sncp",
  name: "Statutory Neonatal Care Pay",
  action: "employee.statutory-neonatal-care-pay.updated",
});
export const updateStatutoryParentalBereavementPay = leaveHandler<
  typeof statutoryPayApi.bereavement
>({
  type: "spbp",
  name: "Statutory Parental Bereavement Pay",
  action: "employee.statutory-parental-bereavement-pay.updated",
});

/** The partner's details are reported once, and again if the partner or the leave changes. */
async function changePartner(employee: EmployeeRecord, body: unknown): Promise<Refused | null> {
  // One request carries both blocks, and they are accepted or refused together.
  const { partnerDetails, sharedParentalPay } = answersIn(body);
  const partner: Partial<Record<keyof PartnerDetails, unknown>> = {
    ...answersIn(partnerDetails),
  };
  // This copy must be taken before the first set. It supplies the stored partner details for the
  // merge and the old key for the comparison at the end, which would otherwise compare the new
  // values with themselves.
  const before = employee.toObject();
  // Only the boolean true counts as switching on; the text "true" doesn't.
  const switchesOn = answersIn(sharedParentalPay)["status"] === true;
  const refusal =
    offPayrollStatutoryBar(employee, "sharedParentalPay", sharedParentalPay) ??
    partnerInput(partner, before.partnerDetails, switchesOn);
  if (refusal) return refusal;
  // A detail that wasn't sent keeps its stored value, and one that was sent replaces it. This
  // comes before changeLeave, which takes its own copy of the employee and so judges the leave
  // with the new partner details.
  employee.set("partnerDetails", { ...before.partnerDetails, ...partner });
  const leaveRefusal = await changeLeave(employee, "shpp", sharedParentalPay);
  // By now the partner details are already changed in memory. The caller must return this refusal
  // without saving.
  if (leaveRefusal) return leaveRefusal;
  // Clearing the flag makes the details due for reporting again. An edit that leaves the key the
  // same doesn't touch the flag.
  if (partnerKeyOf(employee.toObject()) !== partnerKeyOf(before)) {
    employee.partnerDetailsSent = false;
  }
  return null;
}

/**
 * Follows the same order as the other leaves: scope, change, save, audit, answer. It is separate
 * because it changes two fields of the employee in one save.
 */
async function answerPartnerChange(
  req: RouteRequest<typeof statutoryPayApi.sharedParental>,
  res: RouteResponse<typeof statutoryPayApi.sharedParental>,
): Promise<unknown> {
  const noAccess = "Bu çalışanın partner detaylarını güncelleme yetkiniz yok";
  const onLeave = orLeaverOn("sharedParentalPay");
  const scope = await ensureEmployeeScope(req, { noAccess, ...onLeave });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const refusal = await changePartner(employee, req.body);
  if (refusal) return refusal;
  if (!(await saveIfUnchanged(employee))) return CHANGED;
  // Taken after the save, so the answer shows the merged details and the calculated leave.
  const { partnerDetails, sharedParentalPay } = employee.toObject();
  const action = "employee.partner-details.updated";
  // NI numbers are never written to the audit log.
  const { nino: _nino, ...partner } = partnerDetails ?? {};
  await _empAudit({ req, action, employee, company, meta: { partnerDetails: partner } });
  const message = "Partner details and Shared Parental Pay başarıyla güncellendi";
  return res.json({ success: true, message, data: { partnerDetails, sharedParentalPay } });
}

export const updatePartnerDetails = routeHandler<typeof statutoryPayApi.sharedParental>(
  "employeeController updatePartnerDetails",
  (req, res) => untilUnchanged(() => answerPartnerChange(req, res)),
  (res, error, name) => {
    // An error that fieldInvalid recognises is sent as a refusal about the field. The rest go to
    // the standard error answer.
    const refusal = fieldInvalid(error);
    return refusal ? refusal.send(res) : sendServerError(res, error, name);
  },
);
