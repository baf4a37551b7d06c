/**
 * Finds what an import would refuse, and what deserves a second look, without storing anything: no record, no
 * payroll ID and no setting. Each row is checked against the stored records and against the rows before it.
 */
import type { ImportProblem, ImportRowPreview } from "@quorvex/contracts/api/employees";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { personKey } from "@quorvex/rules/employment/samePerson";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { poundsTyped } from "@quorvex/rules/money/typedAmounts";
import { inBothLanguages, refText, textOf } from "@quorvex/rules/rti/fieldText";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { SERVER_ERROR, SERVER_ERROR_MESSAGE } from "../../../platform/requests/answers.ts";
import { logFor } from "../../../platform/log.ts";
import { oneByOne } from "../../../platform/oneByOne.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { employeeRefusals, type RuleFacts } from "../input/employeeRules.ts";
import { clashAmong, type NinoHolder, ninoHolders } from "../input/ninoClash.ts";
import { type KnownPerson, likePerson, PERSON_FIELDS, samePerson } from "../input/samePeople.ts";
import { EMAIL_IN_USE, fieldsInvalid } from "../input/storeErrors.ts";
import { payrollIdError } from "../payrollIds/payrollIdError.ts";
import { effectiveSettings } from "../payrollIds/numberingSettings.ts";
import { freeForMovers, type IdOwner, idOwner, readUsedIds } from "../payrollIds/usedIds.ts";
import { employeeName } from "../employeeName.ts";
import type { Refused } from "../../../platform/requests/refused.ts";
import { factsFor } from "./createEmployee.ts";
import { type EmailHolder, emailHolders, givesUpEmail } from "./emailHolders.ts";
import { importDoubts } from "./importDoubts.ts";
import { importHealth } from "./importHealth.ts";
import { importProblem } from "./importProblem.ts";
import { askedIdRefusal } from "./newPayrollId.ts";
import { EMAIL_REPEATED, ninoRepeated } from "./repeatedInFile.ts";
import { misplacedBlock, readInput } from "./writableFields.ts";

const log = logFor("employee import");
/** With how many stored records, and earlier rows, of one person a row is compared. Otherwise 5,000 rows with one NI number take minutes. */
const MOST_COMPARED = 20;

interface Known<One> {
  stored: One[];
  /** Those of the file's earlier rows. */
  inFile: One[];
}

/** The stored records, to which each checked row is added as if it had been created. */
interface Staff {
  company: CompanyRecord;
  numbering: NumberingSettings;
  facts: RuleFacts;
  /** By payroll ID key. */
  idOwners: Map<string, () => Promise<IdOwner | null>>;
  /** Taken IDs that somebody who moves here may have all the same. */
  idsForMovers: Set<string>;
  /** By NI number. */
  holders: Map<string, Known<NinoHolder>>;
  emails: { stored: Map<string, EmailHolder[]>; inFile: Set<string> };
  /** By `personKey`. */
  people: Map<string, Known<KnownPerson>>;
}

/** Nobody is known by an empty key. */
function knownBy<One>(key: string, all: Map<string, Known<One>>): Known<One> {
  const known = all.get(key) ?? { stored: [], inFile: [] };
  if (key) all.set(key, known);
  return known;
}

function noteRow<One>({ inFile }: Known<One>, row: () => One): void {
  if (inFile.length < MOST_COMPARED) inFile.push(row());
}

const holdersOf = (nino: unknown, { holders }: Staff): Known<NinoHolder> =>
  knownBy(normaliseNino(nino), holders);

const peopleLike = (person: KnownPerson, { people }: Staff): Known<KnownPerson> =>
  knownBy(personKey(person), people);

async function usedEmails(company: CompanyRecord, rows: readonly Answers[]) {
  const asked = rows.map((row) => textOf(answersIn(row["payload"])["email"]).trim());
  return groupBy(await emailHolders(company, asked), ({ email }) => email);
}

async function readStaff(
  company: CompanyRecord,
  rows: readonly Answers[],
  numbering: NumberingSettings | undefined,
): Promise<Staff> {
  const own = { companyId: company._id, status: { $ne: "inactive" as const } };
  const [used, holders, emails, employees, effective] = await Promise.all([
    readUsedIds(company._id),
    ninoHolders(company),
    usedEmails(company, rows),
    Employees.find(own).select(PERSON_FIELDS).lean<KnownPerson[]>(),
    effectiveSettings(company),
  ]);
  const asked = rows.map((row) => payrollIdKey(refText(answersIn(row["payload"])["payrollId"])));
  const taken = asked.filter((key) => used.byKey.has(key));
  const ids = [...used.byKey].map(([key, held]) => [key, () => idOwner(held.employee)] as const);
  const staff: Staff = {
    company,
    numbering: numbering ?? effective.settings,
    facts: factsFor([]),
    idOwners: new Map(ids),
    idsForMovers: await freeForMovers(company._id, taken, used),
    holders: new Map(),
    emails: { stored: emails, inFile: new Set() },
    people: new Map(),
  };
  for (const employee of employees) peopleLike(employee, staff).stored.push(employee);
  for (const holder of holders) holdersOf(holder.nicNumber, staff).stored.push(holder);
  return staff;
}

async function idRefusal(payload: Answers, isExisting: boolean, staff: Staff) {
  const refusal = askedIdRefusal({ body: payload, isExisting }, staff.numbering);
  const id = refText(payload["payrollId"]);
  if (refusal || id === "") return refusal;
  const valid = validatePayrollId(id);
  if (!valid.ok) return payrollIdError({ ...valid, code: "PAYROLL_ID_INVALID" });
  const key = payrollIdKey(valid.id);
  if (isExisting && staff.idsForMovers.has(key)) return null;
  const owner = staff.idOwners.get(key);
  return owner
    ? payrollIdError({ ok: false, code: "PAYROLL_ID_TAKEN", owner: await owner() })
    : null;
}

async function ninoRefusal(employee: EmployeeRecord, staff: Staff): Promise<Refused | null> {
  const { nicNumber: nino, pensionPayee, dateStarted: startDate } = employee;
  const query = { company: staff.company, nino, pensionPayee, startDate };
  const { stored, inFile } = holdersOf(nino, staff);
  const clash = await clashAmong(stored, query);
  if (clash) return clash;
  const repeated = await clashAmong(inFile, query);
  return repeated && ninoRepeated(repeated);
}

function emailRefusal({ email, nicNumber }: EmployeeRecord, { emails }: Staff): Refused | null {
  if (!email) return null;
  const holders = emails.stored.get(email) ?? [];
  if (!holders.every((holder) => givesUpEmail(holder, nicNumber))) return EMAIL_IN_USE;
  return emails.inFile.has(email) ? EMAIL_REPEATED : null;
}

/** Values that the record's fields can't hold. */
async function unfitFields(employee: EmployeeRecord): Promise<Refused[]> {
  try {
    await employee.validate();
    return [];
  } catch (error) {
    const refusals = fieldsInvalid(error);
    if (!refusals) throw error;
    return refusals;
  }
}

/** The column at fault, also for the refusals that name none or one of the starter form's answers. */
function columnOf({ code, field }: ImportProblem, payload: Answers): string | undefined {
  if (field?.startsWith("starter")) return "starterType";
  if (field !== undefined) return field;
  if (code.startsWith("PAYROLL_ID_")) return "payrollId";
  if (code === "HOURS_BAND_INVALID") return "hoursBand";
  if (code === "PENSION_RELIEF_METHOD_INVALID") return "pensionReliefMethod";
  if (!code.startsWith("PENSION_RATE")) return undefined;
  const { employerRate } = payload;
  return poundsTyped(employerRate) >= 0 ? "employeeRate" : "employerRate";
}

/** The first problem of each field: what follows from a wrong value isn't a problem of its own. */
function firstOfEach(problems: readonly ImportProblem[]): ImportProblem[] {
  const seen = new Set<string>();
  return problems.filter(({ field }) => {
    const isNew = field === undefined || !seen.has(field);
    if (field !== undefined) seen.add(field);
    return isNew;
  });
}

const LIKELY_DUPLICATE = {
  inFile: {
    tr: "Dosyanın önceki bir satırıyla doğum tarihi aynı, adı aynı ya da benzer. Aynı kişi iki kez mi yazılmış?",
    en: "An earlier row of the file has the same date of birth, and the same or a similar name. Is this the same person twice?",
  },
  stored: {
    tr: "Bu şirkette doğum tarihi aynı, adı aynı ya da benzer biri var. Aynı kişi mi?",
    en: "Somebody at this company has the same date of birth, and the same or a similar name. Is this the same person?",
  },
};

/** Who is stored already, or stands in an earlier row, and may be the same person. */
function findPerson(employee: KnownPerson, staff: Staff) {
  const known = peopleLike(employee, staff);
  const stored = likePerson(employee, known.stored.slice(0, MOST_COMPARED));
  const where = likePerson(employee, known.inFile).length > 0 ? "inFile" : "stored";
  const warnings: ImportProblem[] =
    where === "stored" && stored.length === 0
      ? []
      : [{ code: "LIKELY_DUPLICATE", message: inBothLanguages(LIKELY_DUPLICATE[where]) }];
  const same = samePerson(employee, stored);
  const here = same && { name: employeeName(same), payrollId: same.payrollId ?? "" };
  // The import refuses whoever has more of them by then, so those that weren't compared count, too.
  const others = stored.length + Math.max(0, known.stored.length - MOST_COMPARED);
  return { warnings, others, ...(here && { here }) };
}

function addToStaff(employee: EmployeeRecord, payload: Answers, staff: Staff): void {
  const { _id, email, firstName, lastName, dateOfBirth, nicNumber } = employee;
  const id = refText(payload["payrollId"]);
  noteRow(holdersOf(nicNumber, staff), () => ({
    ...employee.toObject(),
    companyId: staff.company._id,
    payrollId: id,
  }));
  if (email) staff.emails.inFile.add(email);
  const owner = { _id, name: employeeName(employee), status: "active" } as const;
  const key = payrollIdKey(id);
  const isPassedOn = staff.idsForMovers.delete(key);
  if (key && (isPassedOn || !staff.idOwners.has(key)))
    staff.idOwners.set(key, () => Promise.resolve(owner));
  // Not the document itself, of which a file has thousands.
  noteRow(peopleLike(employee, staff), () => ({ firstName, lastName, dateOfBirth, nicNumber }));
}

async function previewRow(payload: Answers, staff: Staff): Promise<Omit<ImportRowPreview, "key">> {
  const { company, facts } = staff;
  const { input } = readInput(payload);
  const misplaced = misplacedBlock(input);
  if (misplaced) return { refusals: [importProblem(misplaced)], warnings: [] };
  const refusals: (Refused | null)[] = [...employeeRefusals(input, null, facts)];

  const employee = new Employees({
    _id: new Types.ObjectId(),
    companyId: company._id,
    status: "active",
  });
  employee.set(input);
  refusals.push(await ninoRefusal(employee, staff));
  const isExisting = answersIn(input.starterType)["source"] === "existing";
  refusals.push(await idRefusal(payload, isExisting, staff));
  refusals.push(emailRefusal(employee, staff));
  // Before the validation, which fills in the plan of a student loan.
  const doubts = [
    ...importDoubts(employee, payload, facts.today),
    // What no field can mend is told after the import.
    ...importHealth(
      employee,
      company,
      ({ severity, field }) => severity !== "info" && field !== undefined,
    ),
  ];
  refusals.push(...(await unfitFields(employee)));

  const problems = refusals.filter((refusal) => refusal !== null).map(importProblem);
  const refused = firstOfEach(
    problems.map((problem) => ({ ...problem, field: columnOf(problem, payload) })),
  );
  const { warnings, ...person } = findPerson(employee, staff);
  const told = firstOfEach([...refused, ...warnings, ...doubts]);
  addToStaff(employee, payload, staff);
  return { refusals: refused, warnings: told.slice(refused.length), ...person };
}

/** One row that can't be checked must not keep the others from being imported. */
function uncheckedRow(error: unknown): Omit<ImportRowPreview, "key"> {
  log.error("row not checked:", error);
  const { code } = SERVER_ERROR;
  return { refusals: [{ code, message: SERVER_ERROR_MESSAGE }], warnings: [] };
}

/** Of many files at once, each would check its rows between two turns of the event loop, and all other requests wait. */
const inTurn = new AccountTaskLimit({ atOnce: 2, maxWaiting: 100 });

export function previewRows(
  company: CompanyRecord,
  rows: readonly Answers[],
  numbering: NumberingSettings | undefined,
): Promise<Omit<ImportRowPreview, "key">[]> {
  return inTurn.run(company.agentId, async () => {
    const staff = await readStaff(company, rows, numbering);
    // In file order: each row is checked against the rows before it.
    return oneByOne(rows, ({ payload }) =>
      previewRow(answersIn(payload), staff).catch(uncheckedRow),
    );
  });
}
