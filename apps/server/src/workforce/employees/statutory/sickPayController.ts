/** The sick pay record. Each write replaces the whole list of absences and their average weekly earnings. */
import type { statutoryPayApi } from "@quorvex/contracts/api/statutoryPay";
import type { SickPayRecord } from "@quorvex/contracts/employee";
import { CHANGED_MEANWHILE, digestOf, isChangedMeanwhile } from "@quorvex/rules/editing/digest";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { enteredAbsences } from "@quorvex/rules/statutory/sickInput";
import { completeSickRecord, prepareSickRecord } from "@quorvex/rules/statutory/sickRecord";
import type { SickRefusal } from "@quorvex/rules/statutory/sickRefusals";
import type { Request } from "express";
import { Refused, refused } from "../../../platform/requests/refused.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../../platform/requests/routes.ts";
import { _empAudit } from "../employeeAudit.ts";
import { ensureEmployeeScope } from "../employeeScope.ts";
import { offPayrollStatutoryBar } from "../input/offPayrollStatutoryBar.ts";
import { invalidField } from "../input/storeErrors.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../saveEmployee.ts";
import { earningsFactsOf } from "./earningsFacts.ts";

/** Only an explicit empty list clears the history, which linked absences and the 28-week limit depend on. */
function withStoredAbsences(sent: Answers, stored: SickPayRecord | undefined): Answers {
  return sent["absences"] === undefined ? { ...sent, absences: enteredAbsences(stored) } : sent;
}

function sickRefused(refusal: SickRefusal): Refused {
  const { index, start = null } = refusal;
  const status = refusal.code === "SSP_AWE_NEEDED" ? 422 : 400;
  return refused(status, refusal, { ...(index !== undefined && { index }), start });
}

function isPreview({ query }: Request): boolean {
  return query["preview"] === "1" || query["preview"] === "true";
}

async function answerSickPay(
  req: RouteRequest<typeof statutoryPayApi.sickPay>,
  res: RouteResponse<typeof statutoryPayApi.sickPay>,
): Promise<unknown> {
  const noAccess = "Bu çalışanın statutory sick pay detaylarını güncelleme yetkiniz yok";
  const scope = await ensureEmployeeScope(req, { noAccess });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const before = employee.toObject();
  const sent = answersIn(req.body.statutorySickPay);
  const bar = offPayrollStatutoryBar(employee, "statutorySickPay", sent);
  if (bar) return bar;
  const input = withStoredAbsences(sent, before.statutorySickPay);
  if (!Array.isArray(input["absences"])) {
    return invalidField("statutorySickPay.absences");
  }

  const { payments, now, today } = await earningsFactsOf(employee);
  const prepared = prepareSickRecord({ employee: before, input, payments, now });
  if (!prepared.ok) return sickRefused(prepared.refusal);
  if (isPreview(req)) {
    return res.json({ success: true, preview: true, data: { statutorySickPay: prepared.record } });
  }
  const save = {
    loadedDigest: req.body.loadedDigest,
    stored: enteredAbsences(before.statutorySickPay),
    wanted: enteredAbsences(prepared.record),
  };
  if (isChangedMeanwhile(save)) return refused(409, CHANGED_MEANWHILE);
  employee.set("statutorySickPay", completeSickRecord(prepared.record, today));
  if (!(await saveIfUnchanged(employee))) return CHANGED;
  const data = { statutorySickPay: employee.toObject().statutorySickPay };
  // A holiday needs the working days too, so somebody may enter them who has never heard of sick pay.
  const onlyDays =
    digestOf(save.stored) === digestOf(save.wanted) &&
    digestOf(before.statutorySickPay?.qualifyingDays) !== digestOf(prepared.record.qualifyingDays);
  const action = onlyDays ? "employee.working-days.updated" : "employee.statutory-sick-pay.updated";
  await _empAudit({ req, action, employee, company, meta: data });
  return res.json({ success: true, message: "Statutory Sick Pay başarıyla güncellendi", data });
}

export const updateStatutorySickPay = routeHandler<typeof statutoryPayApi.sickPay>(
  "employeeController updateStatutorySickPay",
  (req, res) => untilUnchanged(() => answerSickPay(req, res)),
);
