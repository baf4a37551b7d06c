/**
 * A long pay history for many people. The API makes a few real pay runs; their payrolls are then copied to
 * other employees and paydays, so that every stored payroll has its real size and fields.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Payroll } from "@quorvex/contracts/payroll";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { batchTotals } from "@quorvex/rules/pay/employerCost";
import { runOverview } from "@quorvex/rules/pay/runOverview";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import { Types } from "mongoose";
import { PayrollBatches } from "../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../src/records/payRuns/payrolls.ts";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import { Employees } from "../src/records/workforce/employees.ts";
import type { Caller } from "./httpCaller.ts";
import { payRunWizard } from "./payRunWizard.ts";
import { signedIn } from "./people.ts";
import { EMPLOYER_REFERENCES, employeeFields } from "./reportableRuns.ts";

/**
 * Builds years of stored payrolls without calculating each one. `paidExamples` pays six people
 * through the API and returns their last payrolls, `hire` stores employees who follow the same
 * pattern of six, and `addPayHistory` copies the examples onto them for each payday. The link
 * between the three is position: employee n of a hired list gets example n modulo the number of
 * examples, so both lists must keep their order.
 */
type StoredPayroll = Payroll & { _id: Types.ObjectId; employee: Types.ObjectId };

/** A payroll that the API has made, with the fields of its employee. */
export interface PaidExample {
  employee: Partial<Employee>;
  payroll: StoredPayroll;
}

/**
 * The pattern of `typicalEmployee` repeats after six: numbers 2, 4 and 6 have the pension, 3 and 6
 * the loan, 1 and 5 neither. With another count that isn't a multiple of six, a copied payroll
 * could show a pension that its employee doesn't have.
 */
const EXAMPLES = 6;
const INSERT_AT_ONCE = 1_000;

/** Half of them save for a pension, and a third repay a student loan. */
export function typicalEmployee(number: number): Partial<Employee> {
  return {
    ...employeeFields(number),
    hoursBand: "D",
    ...(number % 2 === 0 && {
      workplacePension: "opt-in",
      pensionReliefMethod: "net_pay",
      employeeRate: 5,
      employerRate: 3,
    }),
    ...(number % 3 === 0 && { studentLoan: "yes", studentLoanPlan: "02" }),
  };
}

/** Pays some people in each of these months, and returns the payrolls of the last one. */
export async function paidExamples(
  api: { call: Caller },
  payDays: readonly Day[] = ["2026-08-28", "2026-09-30"],
): Promise<PaidExample[]> {
  const office = await signedIn("agent");
  await office.company.set(EMPLOYER_REFERENCES).save();
  const people = await Employees.insertMany(
    Array.from({ length: EXAMPLES }, (_, index) => ({
      ...typicalEmployee(index + 1),
      companyId: office.company._id,
    })),
  );
  // Salaries rise from 2,000 to 2,750 in steps of 150, so no two examples are paid the same.
  const entries = Object.fromEntries(
    people.map(({ id }, index) => [id, { salary: 2_000 + index * 150 }]),
  );
  for (const payDay of payDays) {
    const { status, body } = await payRunWizard(api, office).pay(payDay, entries);
    if (status >= 300) throw new Error(JSON.stringify(body));
  }
  // `+undo` adds a field that the schema leaves out of query results by default, so the copies
  // carry it too. The order of the results doesn't matter, because each person's payroll is looked
  // up by employee below.
  const paid = await Payrolls.find({ "payment.paymentDate": payDays.at(-1) })
    .select("+undo")
    .lean<StoredPayroll[]>();
  return people.map((person, index) => {
    const payroll = paid.find(({ employee }) => person._id.equals(employee));
    if (!payroll) throw new Error("somebody wasn't paid");
    return { employee: typicalEmployee(index + 1), payroll };
  });
}

let hired = 0;

/** Adds employees like those of the examples, in turn. Each person works at one company only. */
export async function hire(
  { _id: companyId }: Pick<CompanyRecord, "_id">,
  count: number,
): Promise<Types.ObjectId[]> {
  const now = new Date();
  const before = hired;
  // Rounded up to whole groups of six, so that the next call starts at the pattern's beginning
  // again. After hiring 8 the counter is 12, and the next person is number 13, who has the same
  // pension and loan settings as number 1.
  hired += Math.ceil(count / EXAMPLES) * EXAMPLES;
  const people = Array.from({ length: count }, (_, index) => {
    const _id = new Types.ObjectId();
    return new Employees({ _id, ...typicalEmployee(before + index + 1), companyId }).toObject();
  });
  for (let at = 0; at < people.length; at += INSERT_AT_ONCE) {
    const part = people.slice(at, at + INSERT_AT_ONCE);
    // The driver's own collection bypasses Mongoose's timestamps, so they are added here. The
    // schema's casts and defaults were already applied by `new Employees`.
    await Employees.collection.insertMany(
      part.map((person) => ({ ...person, createdAt: now, updatedAt: now })),
    );
  }
  return people.map(({ _id }) => _id);
}

/** An accepted run on each payday, oldest first. Every payroll continues from the one before. */
export async function addPayHistory(
  company: Pick<CompanyRecord, "_id" | "agentId" | "companyName">,
  employees: readonly Types.ObjectId[],
  payDays: readonly Day[],
  examples: readonly PaidExample[],
  { withPayslips = false } = {},
): Promise<void> {
  // The last payroll id by employee and tax year. With paydays on 31 March and 30 April 2026 the
  // start year goes from 2025 to 2026, so the April payroll finds no entry and begins a new chain
  // with null.
  const priors = new Map<string, string>();
  for (const payDay of payDays) {
    const { startYear, label } = taxYearOf(payDay);
    const at = new Date(`${payDay}T09:00:00Z`);
    const run = new Types.ObjectId();
    const batchId = `PR-${payDay.replaceAll("-", "")}-${run.toHexString().slice(-8)}`;
    const [year, month] = [Number(payDay.slice(0, 4)), Number(payDay.slice(5, 7))];
    const payrolls = employees.map((employee, index) => {
      const example = examples[index % examples.length];
      if (!example) throw new Error("no examples");
      const { payment } = example.payroll;
      const _id = new Types.ObjectId();
      const place = `${String(employee)} ${startYear}`;
      const priorPayrollId = priors.get(place) ?? null;
      // Set after the lookup above; the other way round, a payroll would be its own predecessor.
      priors.set(place, _id.toHexString());
      // Identity, dates and links are replaced, while the amounts stay those of the example on
      // every payday. They don't add up from one month to the next.
      const payroll = {
        ...example.payroll,
        _id,
        employee,
        company: company._id,
        batchId: run,
        multiPayrollId: batchId,
        year,
        month,
        createdAt: at,
        updatedAt: at,
        createdBy: company.agentId,
        payment: {
          ...payment,
          paymentDate: payDay,
          period: buildPeriodIdentity(payDay, payment.payFreq, { source: "create" }),
          priorPayrollId,
        },
      };
      if (!withPayslips) return payroll;
      const person = { ...example.employee, _id: employee };
      return {
        ...payroll,
        payslipHtml: generatePayslipHtmlString({ payroll, employee: person, company }),
      };
    });
    await PayrollBatches.collection.insertOne(
      new PayrollBatches({
        _id: run,
        batchId,
        company: company._id,
        createdBy: company.agentId,
        month,
        year,
        payDate: payDay,
        taxYear: label,
        taxYearStart: startYear,
        totalEmployees: payrolls.length,
        ...batchTotals(payrolls),
        overview: runOverview(payrolls),
        status: "completed",
        submissionStatus: "accepted",
        multi: true,
        hmrc: { submittedAt: at, respondedAt: at },
        createdAt: at,
        updatedAt: at,
      }).toObject(),
    );
    for (let from = 0; from < payrolls.length; from += INSERT_AT_ONCE) {
      const part = payrolls.slice(from, from + INSERT_AT_ONCE);
      // Without `ignoreUndefined` the driver would store undefined fields as null, which Mongoose
      // leaves out.
      await Payrolls.collection.insertMany(part, { ignoreUndefined: true });
    }
  }
}
