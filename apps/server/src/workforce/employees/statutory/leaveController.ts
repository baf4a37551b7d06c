/** The routes that change an employee's statutory leave records, one for each kind of leave. */
import type { PartnerDetails, StatutoryLeaveType } from "@quorvex/contracts/employee";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { partnerKeyOf } from "@quorvex/rules/rti/sentOnce";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import type { Request, RequestHandler, Response } from "express";
import { handler, sendServerError } from "../../../platform/answers.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { _empAudit } from "../employeeAudit.ts";
import { ensureEmployeeScope } from "../employeeScope.ts";
import { offPayrollStatutoryBar } from "../input/offPayrollStatutoryBar.ts";
import { partnerInput } from "../input/partnerInput.ts";
import { fieldInvalid } from "../input/storeErrors.ts";
import { type RefusalAnswer, sendRefusal } from "../refusalAnswer.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../saveEmployee.ts";
import { changeLeave } from "./leaveRecords.ts";

interface LeaveRoute {
  type: StatutoryLeaveType;
  /** As the older texts call it. */
  name: string;
  action: string;
}

function leaveHandler({ type, name, action }: LeaveRoute): RequestHandler {
  const field = STAT_TYPES[type].record;
  const noAccess = `Bu çalışanın ${name.toLowerCase()} detaylarını güncelleme yetkiniz yok`;
  return handler(`employeeController ${field}`, (req, res) =>
    untilUnchanged(res, async () => {
      const scope = await ensureEmployeeScope(req, res, { noAccess });
      if (!scope) return null;
      const { employee, company } = scope;
      const sent = answersIn(req.body)[field];
      const refusal =
        offPayrollStatutoryBar(employee, field, sent) ?? (await changeLeave(employee, type, sent));
      if (refusal) return sendRefusal(res, refusal);
      if (!(await saveIfUnchanged(employee))) return CHANGED;
      const data = { [field]: employee.toObject()[field] };
      await _empAudit({ req, action, employee, company, meta: data });
      return res.json({ success: true, message: `${name} başarıyla güncellendi`, data });
    }),
  );
}

export const updateStatutoryMaternityPay = leaveHandler({
  type: "smp",
  name: "Statutory Maternity Pay",
  action: "employee.statutory-maternity-pay.updated",
});
export const updateStatutoryAdoptionPay = leaveHandler({
  type: "sap",
  name: "Statutory Adoption Pay",
  action: "employee.statutory-adoption-pay.updated",
});
export const updateStatutoryPaternityPay = leaveHandler({
  type: "spp",
  name: "Statutory Paternity Pay",
  action: "employee.statutory-paternity-pay.updated",
});
export const updateStatutoryNeonatalCarePay = leaveHandler({
  type: "sncp",
  name: "Statutory Neonatal Care Pay",
  action: "employee.statutory-neonatal-care-pay.updated",
});
export const updateStatutoryParentalBereavementPay = leaveHandler({
  type: "spbp",
  name: "Statutory Parental Bereavement Pay",
  action: "employee.statutory-parental-bereavement-pay.updated",
});

/** The partner's details go to HMRC once, and again when the partner or the leave is another one. */
async function changePartner(
  employee: EmployeeRecord,
  body: unknown,
): Promise<RefusalAnswer | null> {
  const { partnerDetails, sharedParentalPay } = answersIn(body);
  const partner: Partial<Record<keyof PartnerDetails, unknown>> = {
    ...answersIn(partnerDetails),
  };
  const before = employee.toObject();
  const switchesOn = answersIn(sharedParentalPay)["status"] === true;
  const refusal =
    offPayrollStatutoryBar(employee, "sharedParentalPay", sharedParentalPay) ??
    partnerInput(partner, before.partnerDetails, switchesOn);
  if (refusal) return refusal;
  employee.set("partnerDetails", { ...before.partnerDetails, ...partner });
  const leaveRefusal = await changeLeave(employee, "shpp", sharedParentalPay);
  if (leaveRefusal) return leaveRefusal;
  if (partnerKeyOf(employee.toObject()) !== partnerKeyOf(before)) {
    employee.partnerDetailsSent = false;
  }
  return null;
}

async function answerPartnerChange(req: Request, res: Response): Promise<unknown> {
  const noAccess = "Bu çalışanın partner detaylarını güncelleme yetkiniz yok";
  const scope = await ensureEmployeeScope(req, res, { noAccess });
  if (!scope) return null;
  const { employee, company } = scope;
  const refusal = await changePartner(employee, req.body);
  if (refusal) return sendRefusal(res, refusal);
  if (!(await saveIfUnchanged(employee))) return CHANGED;
  const { partnerDetails, sharedParentalPay } = employee.toObject();
  const action = "employee.partner-details.updated";
  // The log keeps nobody's NI number.
  const { nino: _nino, ...partner } = partnerDetails ?? {};
  await _empAudit({ req, action, employee, company, meta: { partnerDetails: partner } });
  const message = "Partner details and Shared Parental Pay başarıyla güncellendi";
  return res.json({ success: true, message, data: { partnerDetails, sharedParentalPay } });
}

export const updatePartnerDetails: RequestHandler = async (req, res) => {
  try {
    await untilUnchanged(res, () => answerPartnerChange(req, res));
  } catch (error) {
    const refusal = fieldInvalid(error);
    if (refusal) sendRefusal(res, refusal);
    else sendServerError(res, error, "employeeController updatePartnerDetails");
  }
};
