/** An employee's workplace and occupational pension, and whether contributions count as paid at once. */
import type { employeePensionsApi, PensionSettings } from "@quorvex/contracts/api/employeePensions";
import type { Employee } from "@quorvex/contracts/employee";
import { isBlank } from "@quorvex/rules/employment/starterAnswers";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { pensionPayeeConflict } from "@quorvex/rules/pensions/pensionPayee";
import { PENSION_RATE_MSG, ratesFor } from "@quorvex/rules/pensions/pensionRates";
import { isValidChoice, reliefMethodInvalidRefusal } from "@quorvex/rules/pensions/pensionRelief";
import { _empAudit } from "../employees/employeeAudit.ts";
import { ensureEmployeeScope } from "../employees/employeeScope.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../employees/saveEmployee.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { pensionRefused } from "./pensionRefused.ts";

/**
 * Turns the flat fields of the employee into the two sections that the client knows. A missing
 * relief method becomes an empty text, and an occupational status that is missing or false becomes
 * "passive".
 */
function settingsOf(employee: Employee): PensionSettings {
  const { pensionReliefMethod, workplacePension, occupationalPension } = employee;
  return {
    workplacePension: {
      reliefMethod: pensionReliefMethod ?? "",
      status: workplacePension,
      employerRate: employee.employerRate,
      employeeRate: employee.employeeRate,
    },
    occupationalPension: {
      status: occupationalPension?.status === true ? "active" : "passive",
      employerRate: occupationalPension?.employerRate,
    },
  };
}

/** Applies the input to the employee in memory, without saving. Returns a refusal or null. */
function changeWorkplacePension(employee: EmployeeRecord, sent: unknown): Refused | null {
  const { status, employeeRate, employerRate, reliefMethod } = answersIn(sent);
  // A blank status keeps the current one, so a client can send only a rate or only the relief
  // method.
  const after = isBlank(status) ? employee.workplacePension : status;
  // The rates depend on the status after the change, on what was sent and on what is stored.
  // Opting in without rates can thus give 3 for the employer and 5 for the employee, and opting
  // out later keeps them.
  const rates = ratesFor({ status: after, ee: employeeRate, er: employerRate, cur: employee });
  if ("error" in rates) return refused(400, PENSION_RATE_MSG[rates.error]);
  // The status isn't checked here. An unknown one such as "maybe" is refused by the schema's
  // validation when the employee is saved.
  employee.set({ workplacePension: after, ...rates });
  // The conflict depends on the new status, so this has to follow the line that sets it.
  const conflict = pensionPayeeConflict(employee);
  if (conflict) return pensionRefused("PENSION_PAYEE_CONFLICT", conflict);
  // Left out means unchanged, whereas null goes on and clears the method to an empty text.
  if (reliefMethod === undefined) return null;
  if (!isValidChoice(reliefMethod)) return refused(400, reliefMethodInvalidRefusal);
  employee.set("pensionReliefMethod", reliefMethod ?? "");
  return null;
}

function changeOccupationalPension(employee: EmployeeRecord, sent: unknown): void {
  const { status, employerRate } = answersIn(sent);
  // Stored as a boolean: any text other than "active" counts as false. A field that is left out
  // isn't touched.
  if (status !== undefined) employee.set("occupationalPension.status", status === "active");
  // A value that can't be cast, such as "four", isn't caught here. The save refuses it and names
  // employerRate.
  if (employerRate !== undefined) employee.set("occupationalPension.employerRate", employerRate);
}

async function answerSettings(
  req: RouteRequest<typeof employeePensionsApi.setSettings>,
  res: RouteResponse<typeof employeePensionsApi.setSettings>,
): Promise<unknown> {
  const noAccess = "Bu çalışanın pension ayarlarını güncelleme yetkiniz yok";
  const scope = await ensureEmployeeScope(req, { noAccess });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const { workplacePension, occupationalPension } = req.body;
  // This is the only step that can refuse before the save. Returning at once drops what it has
  // already set, because the employee is changed only in memory.
  const refusal = workplacePension ? changeWorkplacePension(employee, workplacePension) : null;
  if (refusal) return refusal;
  changeOccupationalPension(employee, occupationalPension);
  // Both sections are saved together, so an invalid value in one also keeps the other from being
  // stored.
  if (!(await saveIfUnchanged(employee))) return CHANGED;

  const data = settingsOf(employee.toObject());
  const action = "employee.pension-settings.updated";
  await _empAudit({ req, action, employee, company, meta: { pensionSettings: data } });
  return res.json({ success: true, message: "Pension settings başarıyla güncellendi", data });
}

/**
 * Each run loads the employee and applies the input again, so an attempt never builds on the
 * unsaved changes of an earlier one.
 */
export const updatePensionSettings = routeHandler<typeof employeePensionsApi.setSettings>(
  "employeeController updatePensionSettings",
  (req, res) => untilUnchanged(() => answerSettings(req, res)),
);

async function answerAutoPaid(
  req: RouteRequest<typeof employeePensionsApi.setAutoPaid>,
  res: RouteResponse<typeof employeePensionsApi.setAutoPaid>,
): Promise<unknown> {
  const noAccess = "Bu çalışanın auto-pension-paid ayarını güncelleme yetkiniz yok";
  const scope = await ensureEmployeeScope(req, { noAccess });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const { autoPensionPaid: sent } = req.body;
  // Compared with undefined because false is a valid choice.
  if (sent === undefined) return refusedInWords(400, "autoPensionPaid parametresi gereklidir");
  // A value such as "no more" can't be cast to a boolean and makes the save fail with a validation
  // refusal.
  employee.set("autoPensionPaid", sent);
  if (!(await saveIfUnchanged(employee))) return CHANGED;

  const action = "employee.auto-pension-paid.updated";
  await _empAudit({ req, action, employee, company, meta: { autoPensionPaid: sent } });
  const message = "Auto-Pension-Paid ayarı başarıyla güncellendi";
  // Taken from the document and not from the request, so the client gets the value after casting.
  const { autoPensionPaid } = employee;
  return res.json({ success: true, message, data: { autoPensionPaid } });
}

export const updateAutoPensionPaid = routeHandler<typeof employeePensionsApi.setAutoPaid>(
  "employeeController updateAutoPensionPaid",
  (req, res) => untilUnchanged(() => answerAutoPaid(req, res)),
);
