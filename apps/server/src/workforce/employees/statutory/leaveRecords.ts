/**
 * Changes one of the six leave records: applies the request's fields and validates the result by HMRC's
 * rules.
 */
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { isNorthernIrelandPostcode, normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { applyStatutoryInput, newLeaveRecord } from "@quorvex/rules/statutory/leaveRecord";
import {
  type LeaveRefusal,
  leaveRefusal,
  type LeaveRefusalCode,
} from "@quorvex/rules/statutory/leaveRefusals";
import { STAT_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { readYesNo, storedDay } from "../input/employeeInput.ts";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { earningsFactsOf } from "./earningsFacts.ts";

type LeaveField = keyof StatutoryLeaveRecord;

/** The fields copied from the request as they are. The rest of a record is calculated here. */
const PLAIN_FIELDS = [
  "startDate",
  "endDate",
  "weeklyAmount",
  "totalWeeks",
  "usedWeeks",
  "remainingWeeks",
  "indicator",
] as const satisfies readonly LeaveField[];
/** The only fields of the shared parental pay dialog. */
const SHARED_PARENTAL_FIELDS: readonly LeaveField[] = [
  "startDate",
  "endDate",
  "weeklyAmount",
  "totalWeeks",
];

/**
 * A code that isn't listed is answered with 400: STATUTORY_START_LOCKED gives 409, but
 * SPBP_NI_DETAILS_REQUIRED gives 400.
 */
const STATUSES: Readonly<Partial<Record<LeaveRefusalCode, number>>> = {
  STATUTORY_START_LOCKED: 409,
  STATUTORY_RELEVANT_DATE_REQUIRED: 422,
  STATUTORY_AWE_NEEDED: 422,
  STATUTORY_BELOW_LEL: 422,
};

function leaveRefused(refusal: LeaveRefusal, more?: object): Refused {
  return refused(STATUSES[refusal.code] ?? 400, refusal, more);
}

function plainChanges(
  type: StatutoryLeaveType,
  sent: Readonly<Record<string, unknown>>,
): Record<string, unknown> {
  // For shared parental pay, a value such as usedWeeks is ignored even if it is sent.
  const fields = type === "shpp" ? SHARED_PARENTAL_FIELDS : PLAIN_FIELDS;
  // Undefined means that the field wasn't sent, and the stored value stays. A null is passed on as
  // a change.
  const plain = fields.filter((field) => sent[field] !== undefined);
  const isDay = (field: LeaveField) => field === "startDate" || field === "endDate";
  const { status } = sent;
  // One status sets three fields. If false is sent, all three become false; if true, all three
  // become true. If none is sent, none of them is touched.
  return {
    ...Object.fromEntries(
      plain.map((field) => [field, isDay(field) ? storedDay(sent[field]) : sent[field]]),
    ),
    ...(status !== undefined && { status, formStatus: status, fpsStatus: status !== false }),
  };
}

/** What every FPS of the year needs once Northern Ireland's bereavement pay has been paid (rules 7956 and 7957). */
function northernIrelandChanges(sent: Readonly<Record<string, unknown>>): Record<string, unknown> {
  const { northernIreland, miscarriage, workplacePostcodeNI: postcode } = sent;
  // An unreadable answer on northernIreland counts as no, but on miscarriage it becomes null, so
  // that "not answered" stays distinct from no. A postcode that can't be normalised is kept as
  // sent, so that northernIrelandProblem can refuse it.
  return {
    ...(northernIreland !== undefined && { northernIreland: readYesNo(northernIreland) === true }),
    ...(miscarriage !== undefined && { miscarriage: readYesNo(miscarriage) ?? null }),
    ...(postcode !== undefined && {
      workplacePostcodeNI: normaliseUkPostcode(postcode) ?? postcode ?? "",
    }),
  };
}

/**
 * Judges the merged record, so details stored by an earlier request count as well as those just
 * sent.
 */
function northernIrelandProblem(record: StatutoryLeaveRecord): LeaveRefusalCode | null {
  const { status, northernIreland, miscarriage, workplacePostcodeNI: postcode } = record;
  // A postcode that is present is checked even while the leave is switched off.
  if (postcode && !isNorthernIrelandPostcode(postcode)) return "WORKPLACE_POSTCODE_NI_INVALID";
  const isPaid = status === true && northernIreland === true;
  // A miscarriage answer of false is complete; null isn't. With the leave on, northernIreland true
  // and a valid postcode, false passes and null gives SPBP_NI_DETAILS_REQUIRED.
  const isWhole = typeof miscarriage === "boolean" && Boolean(postcode);
  return isPaid && !isWhole ? "SPBP_NI_DETAILS_REQUIRED" : null;
}

/** Applies the change to the employee in memory, without saving. Returns a refusal or null. */
export async function changeLeave(
  employee: EmployeeRecord,
  type: StatutoryLeaveType,
  body: unknown,
): Promise<Refused | null> {
  const field = STAT_TYPES[type].record;
  // The employee as stored, taken before the set below. It is the base of the merge, and
  // applyStatutoryInput compares the new record with it.
  const before = employee.toObject();
  const sent = answersIn(body);
  // Later spreads win: stored values or those of a new record first, then what was sent. For other
  // leaves than spbp the last spread adds nothing.
  employee.set(field, {
    ...(before[field] ?? newLeaveRecord()),
    ...plainChanges(type, sent),
    ...(type === "spbp" && northernIrelandChanges(sent)),
  });
  // Mongoose reports values that it can't cast or that break the schema here, by throwing, not
  // through a returned Refused. The record is read back afterwards, so the rules below work on
  // cast values.
  await employee.validate([field]);
  const record = employee.toObject()[field];
  const problem = type === "spbp" && record ? northernIrelandProblem(record) : null;
  if (problem) return leaveRefused(leaveRefusal(problem));

  // The payroll reads wait until the cheaper checks have passed.
  const facts = await earningsFactsOf(employee);
  const result = applyStatutoryInput({ ...facts, type, employee: before, record, input: sent });
  // The earnings go with the refusal if they were worked out. The employee still holds the merged
  // record at this point, so callers must not save after a refusal.
  if (!result.ok) return leaveRefused(result.refusal, result.awe && { awe: result.awe });
  employee.set(field, result.record);
  return null;
}
