/** Holds the records against what HMRC has got. Each finding is a sentence; there should be none. */
import { isDeepStrictEqual } from "node:util";
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Submission } from "@quorvex/hmrc-stand-in";
import { toYmd } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { isLocked } from "../../src/workforce/employees/employeeRunLock.ts";
import { groupBy } from "../../src/platform/groupBy.ts";
import { Companies } from "../../src/records/workforce/companies.ts";
import { Employees } from "../../src/records/workforce/employees.ts";
import { OCCUPYING, PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../src/records/payRuns/payrolls.ts";

type WithId<T> = T & { _id: Types.ObjectId };
/** From the database or from the API. */
export type Run = PayrollBatch & { _id: RecordId };

/** One person in one submission, as HMRC reads it. */
interface Told {
  submission: Submission;
  nino: string;
  payDay: string;
  payId: string;
  oldPayId: string;
  isStarter: boolean;
  leavingDate: string;
  pay: number;
  tax: number;
  payToDate: number;
  taxToDate: number;
}

export interface Books {
  runs: readonly Run[];
  payrolls: readonly WithId<Payroll>[];
  employees: ReadonlyMap<string, WithId<Employee>>;
  /** How HMRC calls each company. */
  payeRefs: ReadonlyMap<string, string>;
  submissions: readonly Submission[];
}

export async function readBooks(submissions: readonly Submission[]): Promise<Books> {
  const [runs, payrolls, employees, companies] = await Promise.all([
    PayrollBatches.find().sort({ payDate: 1, createdAt: 1 }).lean<Run[]>(),
    Payrolls.find().sort({ "payment.paymentDate": 1, createdAt: 1 }).lean<WithId<Payroll>[]>(),
    Employees.find().lean<WithId<Employee>[]>(),
    Companies.find().lean(),
  ]);
  return {
    runs,
    payrolls,
    employees: new Map(employees.map((employee) => [String(employee._id), employee])),
    payeRefs: new Map(
      companies.map((one) => [String(one._id), `${one.payeReference1}/${one.payeReference2}`]),
    ),
    submissions,
  };
}

function inPence(text: string): number {
  return Math.round(Number(text) * 100);
}

function toldBy(submission: Submission): Told[] {
  return submission.xml
    .split("<Employee>")
    .slice(1)
    .map((xml) => {
      const texts = (name: string) =>
        [...xml.matchAll(new RegExp(`<${name}(?: [^>]*)?>([^<]*)<`, "gu"))].map(
          ([, text = ""]) => text,
        );
      const text = (name: string) => texts(name)[0] ?? "";
      // The year to date stands before the payment.
      const [payToDate = "", pay = ""] = texts("TaxablePay");
      return {
        submission,
        nino: text("NINO"),
        payDay: text("PmtDate"),
        payId: text("PayId"),
        oldPayId: text("OldPayrollId"),
        isStarter: xml.includes("<Starter>"),
        leavingDate: text("LeavingDate"),
        pay: inPence(pay),
        tax: inPence(text("TaxDeductedOrRefunded")),
        payToDate: inPence(payToDate),
        taxToDate: inPence(text("TotalTax")),
      };
    });
}

function payrollsOf({ payrolls }: Books, { batchId }: Run): WithId<Payroll>[] {
  return payrolls.filter(({ multiPayrollId }) => multiPayrollId === batchId);
}

/** Whom a run pays when: what tells its submission where no id does. */
function contentOfRun(books: Books, run: Run): string {
  const ninos = payrollsOf(books, run).map(
    ({ employee }) => books.employees.get(idText(employee))?.nicNumber ?? "",
  );
  return [books.payeRefs.get(idText(run.company)), run.payDate, ...ninos.toSorted()].join(" ");
}

function contentOfSubmission(submission: Submission): string {
  const told = toldBy(submission);
  const ninos = told.map(({ nino }) => nino).toSorted();
  return [submission.employer, told[0]?.payDay, ...ninos].join(" ");
}

/** Nobody knows whether HMRC has it, and its people have been told so. */
export function isUncertain({ submissionStatus, hmrc }: Run): boolean {
  return submissionStatus === "submitting" && !hmrc?.correlationId && Boolean(hmrc?.lastError);
}

/** HMRC's accepted submission of a run that is uncertain here. */
export function hiddenAcceptance(books: Books, run: Run): Submission | undefined {
  const content = contentOfRun(books, run);
  const claimedAt = new Date(run.hmrc?.submittedAt ?? 0).toISOString();
  return books.submissions.find(
    (one) =>
      one.outcome === "accepted" &&
      one.receivedAt >= claimedAt &&
      contentOfSubmission(one) === content,
  );
}

function nameOf({ batchId, submissionStatus }: Run): string {
  return `${batchId} (${submissionStatus})`;
}

/** Every run says truly whether HMRC has accepted it, and HMRC has none that no run or more than one speaks of. */
function outcomes(books: Books): string[] {
  const { runs, submissions } = books;
  const byId = new Map(submissions.map((one) => [one.correlationId, one]));
  const explained = new Set<string>();
  const findings = runs.flatMap((run): string[] => {
    const { submissionStatus: status, hmrc } = run;
    const said = byId.get(hmrc?.correlationId ?? "");
    switch (status) {
      case "accepted":
      case "rejected":
        if (said?.outcome !== status) return [`${nameOf(run)}, and HMRC says ${said?.outcome}`];
        if (explained.has(said.correlationId))
          return [`${nameOf(run)} is another run's submission`];
        explained.add(said.correlationId);
        return [];
      case "submitting":
      case "pending": {
        if (!isUncertain(run)) return [`${nameOf(run)} is neither settled nor uncertain`];
        const hidden = hiddenAcceptance(books, run);
        if (hidden) explained.add(hidden.correlationId);
        return [];
      }
      case "draft":
      case "ready":
      case undefined:
        return [];
    }
  });
  const unexplained = submissions.filter(
    ({ outcome, correlationId }) => outcome === "accepted" && !explained.has(correlationId),
  );
  return [
    ...findings,
    ...unexplained.map((one) => `HMRC has accepted ${contentOfSubmission(one)}, of no run`),
  ];
}

function repeated(keys: readonly string[]): string[] {
  return [...new Set(keys.filter((key, place) => keys.indexOf(key) !== place))];
}

function toldToHmrc({ submissions }: Books): Told[] {
  return submissions.filter(({ outcome }) => outcome === "accepted").flatMap(toldBy);
}

/** No two payments for one period, neither at HMRC nor in the records. */
function payments(books: Books): string[] {
  const atHmrc = toldToHmrc(books).map(({ nino, payDay }) => `${nino} ${payDay}`);
  const holding = new Set(
    books.runs
      .filter(({ submissionStatus }) => OCCUPYING.includes(submissionStatus ?? null))
      .map(({ batchId }) => batchId),
  );
  const stored = books.payrolls
    .filter(({ multiPayrollId = "" }) => holding.has(multiPayrollId))
    .map(({ employee, payment: { period } }) => `${idText(employee)} ${period?.start}`);
  return [
    ...repeated(atHmrc).map((key) => `HMRC was told twice of ${key}`),
    ...repeated(stored).map((key) => `paid twice: ${key}`),
  ];
}

/** Each payroll has its run, and each whole run its payrolls. */
function links(books: Books): string[] {
  const keys = new Set(books.runs.map(({ batchId }) => batchId));
  return [
    ...books.payrolls
      .filter(({ multiPayrollId = "" }) => !keys.has(multiPayrollId))
      .map(
        ({ _id, multiPayrollId }) => `payroll ${String(_id)} has lost its run ${multiPayrollId}`,
      ),
    ...books.runs
      .filter((run) => !run.unfinished && payrollsOf(books, run).length !== run.totalEmployees)
      .map((run) => `${nameOf(run)} has not all of its payrolls`),
  ];
}

/** Nothing is held for a run that isn't on its way any more. */
function locks({ employees, runs }: Books): string[] {
  const sending = new Set(runs.filter(isUncertain).map(({ _id }) => idText(_id)));
  return [
    ...[...employees.values()].flatMap((employee) => {
      const { _id, payrollIdInFlight = [], payrollIdMaybeSent = [] } = employee;
      const held = [...payrollIdInFlight, ...payrollIdMaybeSent].filter(
        ({ batch }) => !sending.has(idText(batch)),
      );
      return [
        ...(isLocked(employee) ? [`${String(_id)} is locked`] : []),
        ...held.map(({ id }) => `payroll ID ${id} is still held`),
      ];
    }),
    ...runs.filter(({ hmrc }) => hmrc?.settling).map((run) => `${nameOf(run)} is not settled`),
  ];
}

/** What has to hold as soon as everything works again, whatever people do next. */
export function recordFindings(books: Books): string[] {
  return [...outcomes(books), ...payments(books), ...links(books), ...locks(books)];
}

/** HMRC's year to date of a person is the sum of what it was told. */
function yearToDate(told: readonly Told[]): string[] {
  let [pay, tax] = [0, 0];
  return told.flatMap((one) => {
    pay += one.pay;
    tax += one.tax;
    const isRight = one.payToDate === pay && one.taxToDate === tax;
    return isRight ? [] : [`${one.nino} ${one.payDay}: to date ${one.payToDate}, paid ${pay}`];
  });
}

/**
 * A start and a leaving are told once, a new payroll ID comes with the old one, and the employee's record knows it all.
 * The submissions are in the order in which HMRC got them.
 */
function knowledge(told: readonly Told[], employee: Employee): string[] {
  const { nicNumber, payrollIdHmrc, starterType, leavingDetails, status } = employee;
  const isStarter = starterType?.source === "checklist" && told.length > 0;
  const leavings = told.flatMap(({ leavingDate }) => leavingDate || []);
  const renamed = told.slice(1).filter(({ payId }, place) => payId !== told[place]?.payId);
  const facts: readonly (readonly [what: string, told: unknown, recorded: unknown])[] = [
    ["payroll ID", told.at(-1)?.payId, told.length > 0 ? payrollIdHmrc?.id : undefined],
    ["old IDs", renamed.map(({ oldPayId }) => oldPayId !== ""), renamed.map(() => true)],
    ["starts", told.filter((one) => one.isStarter).length, isStarter ? 1 : 0],
    ["start noted", isStarter, starterType?.isSended === true],
    ["leaving", leavings, status === "active" ? [] : [toYmd(leavingDetails?.dateOfLeaving)]],
  ];
  return facts
    .filter(([, atHmrc, recorded]) => !isDeepStrictEqual(atHmrc, recorded))
    .map((fact) => `${nicNumber}: ${JSON.stringify(fact)}`);
}

/** What has to hold besides once every run has been sent or discarded. */
export function historyFindings(books: Books): string[] {
  const open = books.runs.filter(({ submissionStatus }) => submissionStatus !== "accepted");
  const told = groupBy(toldToHmrc(books), ({ nino }) => nino);
  const histories = [...books.employees.values()].flatMap((employee) => {
    const inOrder = told.get(employee.nicNumber ?? "") ?? [];
    const byPayDay = inOrder.toSorted((a, b) => a.payDay.localeCompare(b.payDay));
    return [...yearToDate(byPayDay), ...knowledge(inOrder, employee)];
  });
  return [...open.map((run) => `${nameOf(run)} is still open`), ...histories];
}
