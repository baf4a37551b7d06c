/** The company vans on an employee's record, which a request replaces as a whole. */
import type { vehiclesApi } from "@quorvex/contracts/api/vehicles";
import type { CompanyVan } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { vehicleRefusal } from "@quorvex/rules/benefits/recordRefusals";
import { vanRecordErrors } from "@quorvex/rules/benefits/vanErrors";
import type { VanAnswers } from "@quorvex/rules/benefits/vehicleRecords";
import { CHANGED_MEANWHILE, isChangedMeanwhile } from "@quorvex/rules/editing/digest";
import { isBlank } from "@quorvex/rules/employment/starterAnswers";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { numberIn } from "@quorvex/rules/money/typedAmounts";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { _empAudit } from "../employees/employeeAudit.ts";
import { ensureEmployeeScope } from "../employees/employeeScope.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../employees/saveEmployee.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import type { RouteRequest, RouteResponse } from "../../platform/requests/routes.ts";
import { recordRefused } from "./recordRefused.ts";
import { withShortFailure } from "../employees/shortFailure.ts";

const MOST_VANS = 20;
/**
 * A longer vanID is cut to this length, not refused.
 */
const LONGEST_ID = 35;

const BAD_INPUT: Refusal = {
  code: "VANS_BAD_INPUT",
  tr: "vans: en fazla 20 kayıt",
  en: "at most 20 vans",
};

/**
 * Only blanks become null. A wrong value passes through unchanged so that validation can refuse
 * it: "06/04/2027" or { day: 6 } ends as VANS_BAD_DATE.
 */
function dayOrNone(value: unknown): unknown {
  return isBlank(value) ? null : value;
}

/**
 * Runs before validation, unlike the form of a car, so it has to cope with whatever an element of
 * the list holds. Fields not named here are dropped. Contributions never fail: -10 is raised to 0,
 * and "abc" counts as 0 too.
 */
function storedForm(sent: unknown): VanAnswers {
  const van: VanAnswers = answersIn(sent);
  return {
    status: van.status !== false,
    vanID: textOf(van.vanID).trim().slice(0, LONGEST_ID),
    zeroEmission: van.zeroEmission === true,
    availFrom: dayOrNone(van.availFrom),
    availTo: dayOrNone(van.availTo),
    privateUseContribution: Math.max(0, numberIn(van.privateUseContribution)),
    fuelProvided: dayOrNone(van.fuelProvided),
    fuelWithdrawn: dayOrNone(van.fuelWithdrawn),
  } satisfies Record<keyof CompanyVan, unknown>;
}

async function answerVans(
  req: RouteRequest<typeof vehiclesApi.saveVans>,
  res: RouteResponse<typeof vehiclesApi.saveVans>,
): Promise<unknown> {
  const scope = await ensureEmployeeScope(req, {
    noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
    noCompany: "Şirket bulunamadı / Company not found",
    noAccess: "Bu çalışana erişim yetkiniz yok / No access to this employee",
  });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  const { vans: sent, loadedDigest } = req.body;
  // The limit is checked before any van is converted. An empty list passes and clears the stored
  // vans.
  if (!Array.isArray(sent) || sent.length > MOST_VANS) return refused(400, BAD_INPUT);

  const vans = sent.map(storedForm);
  // All vans are judged before the record is touched, so one bad van leaves the stored list as it
  // was. The first error in list order is the one answered.
  const error = vans.map(vanRecordErrors).find(Boolean);
  if (error) return recordRefused(vehicleRefusal(error));
  const stored = employee.toObject().companyVans ?? [];
  // Repeating a save that already went through is accepted although its digest is out of date,
  // because the wanted list equals the stored one. A request without a digest isn't held up
  // either.
  if (isChangedMeanwhile({ loadedDigest, stored, wanted: vans })) {
    return refused(409, CHANGED_MEANWHILE);
  }
  employee.companyVans = vans as CompanyVan[];
  if (!(await saveIfUnchanged(employee))) return CHANGED;

  const { companyVans } = employee.toObject();
  const action = "employee.company-vans.updated";
  await _empAudit({ req, action, employee, company, meta: { vans: companyVans } });
  return res.json({ success: true, data: { companyVans } });
}

/**
 * A repeated attempt compares the digest with the newly read list, so vans that somebody else
 * stored in between are noticed and not overwritten.
 */
export const updateCompanyVans = withShortFailure<typeof vehiclesApi.saveVans>(
  "company vans",
  (req, res) => untilUnchanged(() => answerVans(req, res)),
);
