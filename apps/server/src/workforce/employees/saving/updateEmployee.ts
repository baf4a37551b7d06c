/** Edits an employee. All changes in a request are validated together and written atomically. */
import { isDeepStrictEqual } from "node:util";
import type { EmployeeFields } from "@quorvex/contracts/employeeInput";
import type { PayrollIdLock, PayrollIdState } from "@quorvex/contracts/payrollIds";
import type { Refusal } from "@quorvex/contracts/refusal";
import { companyPayeRef } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { isMarkOver } from "@quorvex/rules/paye/basisMark";
import { refText } from "@quorvex/rules/rti/fieldText";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import { taxYearStartOf } from "../../payrollHistory/priorPayrolls.ts";
import { clock } from "../../../platform/clock.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { LOCKED } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { employeeToClient, type StoredEmployee } from "../employeeToClient.ts";
import { hasDirectorData } from "../input/directorInput.ts";
import { type EmployeeInput, isBlank, saved } from "../input/employeeInput.ts";
import { employeeRefusals } from "../input/employeeRules.ts";
import { saveWithNino } from "../input/ninoClash.ts";
import { invalidField } from "../input/storeErrors.ts";
import { changeClaimedId } from "../payrollIds/claims.ts";
import { NOTHING_SENT } from "../payrollIds/inFlight.ts";
import { lockState } from "../payrollIds/lockState.ts";
import { payrollIdError } from "../payrollIds/payrollIdError.ts";
import { type Refused, refused } from "../../../platform/requests/refused.ts";
import { CHANGED, saveIfUnchanged } from "../saveEmployee.ts";
import { factsFor, storeRefusal } from "./createEmployee.ts";
import { idFromPreviousSoftware, idRequiredExisting } from "./newPayrollId.ts";
import { misplacedBlock, readInput } from "./writableFields.ts";

export interface EditRequest {
  employee: EmployeeRecord;
  company: CompanyRecord;
  body: Answers;
  /** HMRC has the leaving, so only the person's own details can still change. */
  isClosed?: boolean;
}

export interface Edited {
  before: StoredEmployee;
  after: StoredEmployee;
  changedFields: string[];
  ignoredKeys: string[];
}

const ID_REQUIRED: Refusal = {
  code: "PAYROLL_ID_REQUIRED",
  field: "payrollId",
  tr: "Bordro numarası silinemez; yerine başka bir numara yazın.",
  en: "A payroll ID cannot be removed; enter another one in its place.",
};

const LOCK_CODES = {
  locked: "PAYROLL_ID_LOCKED",
  inFlight: "PAYROLL_ID_IN_FLIGHT",
  maybeSent: "PAYROLL_ID_MAYBE_SENT",
  leaver: "PAYROLL_ID_LEAVER_REPORTED",
} as const satisfies Record<Exclude<PayrollIdLock, "free">, string>;

/** The step "Information" and the NI number: what links and the P45 still need of somebody who has left. */
const PERSONAL: ReadonlySet<string> = new Set([
  "title",
  "firstName",
  "middleName",
  "lastName",
  "gender",
  "dateOfBirth",
  "paymentToANonIndividual",
  "nicNumber",
  "passportNo",
  "email",
  "phone",
  "mobilePhone",
  "fullAddress",
  "city",
  "postcode",
  "addressAbroad",
  "foreignCountry",
] satisfies (keyof EmployeeFields)[]);

function personalPart(body: Answers): Answers {
  return Object.fromEntries(Object.entries(body).filter(([key]) => PERSONAL.has(key)));
}

/** Nobody can correct a closed field, such as the NI letter of a person whose birthday was wrong. */
function firstOpen(refusals: Iterable<Refused>, isClosed: boolean): Refused | null {
  for (const refusal of refusals) {
    if (!isClosed || PERSONAL.has(refusal.body.field ?? "")) return refusal;
  }
  return null;
}

/** A frequency is set here once; later changes have a history and a route of their own. */
function readEdit(body: Answers, before: StoredEmployee) {
  const { input, ignoredKeys } = readInput(body);
  if (before.payrollType && "payrollType" in input) ignoredKeys.push("payrollType");
  if (before.payrollType || isBlank(input.payrollType)) delete input.payrollType;
  return { input, ignoredKeys };
}

async function paidTaxYears({ _id, companyId }: StoredEmployee): Promise<number[]> {
  const payrolls = await Payrolls.find({ employee: _id, company: companyId })
    .select("payment.period.taxYearStart payment.paymentDate")
    .lean();
  return [...new Set(payrolls.flatMap((payroll) => taxYearStartOf(payroll) ?? []))];
}

/** A pay run that hasn't been sent is worked out anew after the change. */
async function isNeverReportedDirector({ employee, company }: EditRequest): Promise<boolean> {
  const reported = await findPayrollsWithBatch({
    companyId: company._id,
    employeeIds: [employee._id],
    statuses: LOCKED,
    filter: { "payment.directorYtd.method": { $in: ["AN", "AL"] } },
  });
  return reported.length === 0;
}

/**
 * Dates a new tax code or basis. A Week1/Month1 mark of an earlier tax year has no effect any more: a new code
 * alone removes it, and a code with W1 or M1 dates it anew although the record's mark stays true.
 */
function dateTaxBasis(employee: EmployeeRecord, isMarked: boolean): void {
  const isOver = isMarkOver(employee, clock.today());
  const isChanged = employee.isModified(["taxCode", "basisNonCumulative"]);
  if (!isChanged && !(isOver && isMarked)) return;
  if (isOver && !isMarked) employee.basisNonCumulative = false;
  employee.basisNonCumulativeSetAt = new Date();
}

/** Derived changes: a new passport number is reported once more, and a new tax code gets a date. */
function addConsequences(employee: EmployeeRecord, input: EmployeeInput): void {
  if (employee.isModified("passportNo")) employee.passportSent = undefined;
  dateTaxBasis(employee, input.basisNonCumulative === true);
}

function isEmpty(value: unknown): boolean {
  return value === undefined || value === null || value === "";
}

/**
 * Forms send every field, so an empty value for an unset field is skipped. A value that fails to cast is
 * refused here, because the save would silently ignore it.
 */
function applyInput(employee: EmployeeRecord, input: EmployeeInput): Refused | null {
  for (const [field, value] of Object.entries(input)) {
    if (isEmpty(value) && isEmpty(employee.get(field))) continue;
    employee.set(field, value);
    if (!employee.$isValid(field)) return invalidField(field);
  }
  addConsequences(employee, input);
  return null;
}

/** The changed fields for the audit log and the client. Never includes the NI number's hash. */
function changedFieldsOf(before: StoredEmployee, after: StoredEmployee): string[] {
  const { updatedAt: _at, ...fields } = employeeToClient({ ...before, ...after });
  const names = Object.keys(fields) as (keyof typeof fields)[];
  return names.filter((name) => !isDeepStrictEqual(before[name], after[name]));
}

function lockRefusal(state: PayrollIdState): Refused | null {
  if (state.state === "free") return null;
  return payrollIdError({ ok: false, code: LOCK_CODES[state.state], payrollIdState: state });
}

interface Edit extends EditRequest {
  before: StoredEmployee;
  input: EmployeeInput;
}

type Saved = typeof CHANGED | Refused | null;

async function saveWithNewId(edit: Edit, newId: string): Promise<Saved> {
  const { employee, company, before, input } = edit;
  if (newId === "") return refused(400, ID_REQUIRED);
  const state = await lockState(employee._id, company);
  const refusal = state && lockRefusal(state);
  if (refusal) return refusal;
  const change = {
    companyId: company._id,
    payeRef: companyPayeRef(company),
    employeeId: employee._id,
    isMoving: answersIn(saved(input, before, "starterType"))["source"] === "existing",
    newId,
    expectedOld: before.payrollId,
  };
  const changed = await changeClaimedId(change, async (id) => {
    employee.payrollId = id;
    return saveIfUnchanged(employee, NOTHING_SENT);
  });
  if (changed.ok) return null;
  if (changed.code === "PAYROLL_ID_TAKEN") {
    return payrollIdError({ ...changed, isNewHere: !change.isMoving });
  }
  return changed.code === "PAYROLL_ID_CHANGED_MEANWHILE" ? CHANGED : payrollIdError(changed);
}

/** Somebody who turns out to come from other software is known to HMRC by the ID that was used there. */
function knowExistingId(edit: Edit, id: string): Refused | null {
  const { employee, company, before, input } = edit;
  const { source } = answersIn(saved(input, before, "starterType"));
  const becomesExisting = source === "existing" && before.starterType?.source !== "existing";
  if (becomesExisting && id === "") return idRequiredExisting;
  const isNews = becomesExisting || id !== refText(before.payrollId);
  if (source === "existing" && isNews && id && !before.payrollIdHmrc) {
    employee.payrollIdHmrc = idFromPreviousSoftware(id, company);
  }
  return null;
}

async function saveAll(edit: Edit): Promise<Saved> {
  const { body, before } = edit;
  const stored = refText(before.payrollId);
  const sent = body["payrollId"];
  const id = sent === undefined ? stored : refText(sent);
  const refusal = id === "" && stored !== "" ? null : knowExistingId(edit, id);
  if (refusal) return refusal;
  if (id !== stored) return saveWithNewId(edit, id);
  return (await saveIfUnchanged(edit.employee)) ? null : CHANGED;
}

function isAboutNino({ input, before }: Edit): boolean {
  const nino = saved(input, before, "nicNumber");
  const isPayee = saved(input, before, "pensionPayee") === true;
  return (
    normaliseNino(nino) !== normaliseNino(before.nicNumber) ||
    isPayee !== (before.pensionPayee === true)
  );
}

/**
 * Checks NI number uniqueness only if the edit touches it, so that legacy duplicates can still be edited. Somebody who
 * has left may have a new record with the same number.
 */
async function saveInScheme(edit: Edit): Promise<Saved> {
  const { employee, company, input, before } = edit;
  if (before.status === "inactive" || !isAboutNino(edit)) return saveAll(edit);
  const query = {
    company,
    nino: saved(input, before, "nicNumber"),
    pensionPayee: saved(input, before, "pensionPayee"),
    id: employee._id,
    startDate: saved(input, before, "dateStarted"),
  };
  return saveWithNino(query, () => saveAll(edit));
}

/** `CHANGED` when the record is no longer the one that was read. */
export async function updateEmployee(
  request: EditRequest,
): Promise<Edited | Refused | typeof CHANGED> {
  const { employee, isClosed = false } = request;
  const body = isClosed ? personalPart(request.body) : request.body;
  const closedKeys = Object.keys(request.body).filter((key) => !Object.hasOwn(body, key));
  const before: StoredEmployee = employee.toObject();
  const { input, ignoredKeys } = readEdit(body, before);
  const facts = {
    ...factsFor(input.starter === undefined ? [] : await paidTaxYears(before)),
    isNeverReportedDirector: hasDirectorData(before) && (await isNeverReportedDirector(request)),
  };
  const refusals = employeeRefusals(input, before, facts);
  const refusal =
    misplacedBlock(input) ?? firstOpen(refusals, isClosed) ?? applyInput(employee, input);
  if (refusal) return refusal;
  const edit = { ...request, body, before, input };
  const problem = await saveInScheme(edit).catch(storeRefusal);
  if (problem) return problem;
  const after: StoredEmployee = employee.toObject();
  return {
    before,
    after,
    changedFields: changedFieldsOf(before, after),
    ignoredKeys: [...closedKeys, ...ignoredKeys],
  };
}
