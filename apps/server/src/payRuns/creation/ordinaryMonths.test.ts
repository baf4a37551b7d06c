/**
 * The people of an ordinary month, from April to a run on 30 October 2026. The figures are worked out by hand
 * from GOV.UK's rates for 2026-27: free pay of £1,048.26 a month for 1257L, NI thresholds of £1,048 and £417.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { payRunWizard, type WizardEntry } from "../../../test/payRunWizard.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";

const EARLIER_PAYDAYS = [
  "2026-04-30",
  "2026-05-29",
  "2026-06-30",
  "2026-07-31",
  "2026-08-28",
  "2026-09-30",
];
const OCTOBER = "2026-10-30";

const AWE = { num: 69_231, den: 1, pounds: 692.31, eligible: true, method: "manual" };

interface Figures {
  gross: number;
  tax: number;
  ni: number;
  employerNi: number;
}

interface Person {
  record?: Partial<Employee>;
  /** The salary of the six earlier months; nothing for somebody new. */
  before?: number[];
  /** What the office enters after the September run. */
  since?: Partial<Employee>;
  october: WizardEntry;
  figures: Figures;
}

const months = (salary: number) => EARLIER_PAYDAYS.map(() => salary);
const hourly = (workingHours: number, hourlyPrice: number): WizardEntry => ({
  salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice },
});
const starter = (declaration: "A" | "B" | "C", more: Partial<Employee> = {}) =>
  ({
    dateStarted: "2026-10-15",
    starterType: { source: "checklist", declaration, letter: declaration },
    ...more,
  }) as Partial<Employee>;

const PEOPLE: Record<string, Person> = {
  salary: {
    before: months(3_000),
    october: { salary: 3_000 },
    figures: { gross: 3_000, tax: 390.4, ni: 156.16, employerNi: 387.45 },
  },
  "starter, statement A": {
    record: starter("A"),
    october: { salary: 1_500 },
    figures: { gross: 1_500, tax: 0, ni: 36.16, employerNi: 162.45 },
  },
  "starter, statement B": {
    record: starter("B", { basisNonCumulative: true }),
    october: { salary: 1_500 },
    figures: { gross: 1_500, tax: 90.2, ni: 36.16, employerNi: 162.45 },
  },
  "second job, statement C": {
    record: starter("C", { taxCode: "BR" }),
    october: { salary: 800 },
    figures: { gross: 800, tax: 160, ni: 0, employerNi: 57.45 },
  },
  "leaver with holiday pay": {
    before: months(3_000),
    since: {
      leavingDetails: { status: true, dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" },
    },
    october: { salary: 1_500, additionalFields: { holidayPay: 400 } },
    figures: { gross: 1_900, tax: 170.4, ni: 68.16, employerNi: 222.45 },
  },
  // 1, 2 and 5 October belong to September's period, whose salary was for 21 days. October's is for 23. Four days of
  // sick pay are £98.60.
  "sick after September's payday": {
    record: { fixedSalary: 36_000 },
    before: months(3_000),
    since: {
      statutorySickPay: {
        qualifyingDays: [1, 2, 3, 4, 5],
        absences: [{ start: "2026-10-01", end: "2026-10-06", awe: AWE }],
      },
    } as unknown as Partial<Employee>,
    october: { salary: 3_000 },
    figures: { gross: 2_539.6, tax: 298.2, ni: 119.33, employerNi: 318.39 },
  },
  // 25 days at 90 % of £692.31 a week, and 4 of 23 working days of the salary.
  "on maternity leave from 12 October": {
    before: months(3_000),
    since: {
      statutoryMaternityPay: {
        status: true,
        startDate: "2026-10-12",
        totalWeeks: 39,
        relevantDate: "2026-11-20",
        awe: AWE,
      },
    } as unknown as Partial<Employee>,
    october: { salary: 3_000 },
    figures: { gross: 2_747.03, tax: 339.8, ni: 135.92, employerNi: 349.5 },
  },
  "part time": {
    before: months(780),
    october: hourly(60, 13),
    figures: { gross: 780, tax: 0, ni: 0, employerNi: 54.45 },
  },
  // Week 30, the first: free pay of seven months, and weekly NI thresholds of £242 and £96.
  "paid weekly": {
    record: starter("A", { payrollType: "W1" }),
    october: hourly(37.5, 14),
    figures: { gross: 525, tax: 0, ni: 22.64, employerNi: 64.35 },
  },
  // The year's thresholds were passed in June.
  "director, annual method": {
    record: { jobTitle: "Director", director: { code: "AN" } },
    before: months(5_000),
    october: { salary: 5_000 },
    figures: { gross: 5_000, tax: 952.46, ni: 400, employerNi: 750 },
  },
  "overpaid by £500 in September": {
    before: [...months(3_000).slice(1), 3_500],
    october: { salary: 2_500 },
    figures: { gross: 2_500, tax: 290.4, ni: 116.16, employerNi: 312.45 },
  },
};

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

/** Everybody with the employee record. */
async function hireAll({ company }: SignedInOwner) {
  await company.set(EMPLOYER_REFERENCES).save();
  return Promise.all(
    Object.entries(PEOPLE).map(async ([name, person]) => {
      const fields = { hoursBand: "D" as const, ...person.record };
      return { name, ...person, employee: await reportableEmployee(company, fields) };
    }),
  );
}

test("everybody's October payment is what GOV.UK's rates give, in one run", async () => {
  const office = await signedIn("agent");
  const staff = await hireAll(office);
  const wizard = payRunWizard(api, office);
  const pay = async (payday: string, entries: [string, WizardEntry][]) => {
    const { status, body } = await wizard.pay(payday, Object.fromEntries(entries));
    expect([payday, status, body.message]).toEqual([payday, 200, undefined]);
    expect(body.data.batch).toMatchObject({ submissionStatus: "ready" });
  };
  for (const [month, payday] of EARLIER_PAYDAYS.entries()) {
    const paid = staff.flatMap(({ employee, before }): [string, WizardEntry][] =>
      before ? [[employee.id, { salary: before[month] }]] : [],
    );
    await pay(payday, paid);
  }
  await Promise.all(staff.map(({ employee, since = {} }) => employee.set(since).save()));
  await pay(
    OCTOBER,
    staff.map(({ employee, october }) => [employee.id, october]),
  );

  const payrolls = await Payrolls.find({ "payment.paymentDate": OCTOBER }).lean();
  const paidTo = ({ _id }: EmployeeRecord): Figures | undefined => {
    const payroll = payrolls.find(({ employee }) => idText(employee) === String(_id));
    return (
      payroll && {
        gross: payroll.grossSalary,
        tax: payroll.deductions?.incomeTax ?? 0,
        ni: payroll.deductions?.nino ?? 0,
        employerNi: payroll.employerNIC ?? 0,
      }
    );
  };
  expect(staff.map(({ name, employee }) => [name, paidTo(employee)])).toEqual(
    staff.map(({ name, figures }) => [name, figures]),
  );

  // The next payment is told what was done with each sick day.
  const rows = await wizard.rows();
  const sickDays = staff.flatMap(
    ({ employee }) => rows.get(employee.id)?.recentPayrolls.at(-1)?.sickDays ?? [],
  );
  const working = sickDays.filter(({ outcome }) => outcome !== "refused");
  expect(working.map(({ day, outcome }) => `${day} ${outcome}`)).toEqual([
    "2026-10-01 paid",
    "2026-10-02 paid",
    "2026-10-05 paid",
    "2026-10-06 paid",
  ]);
});

describe("sick days of an earlier period", () => {
  const sickOn = (start: Day, end: Day, awe: typeof AWE | null = AWE) =>
    ({
      statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences: [{ start, end, awe }] },
    }) as unknown as Partial<Employee>;

  /** Pays £3,000 to one employee, and returns what the run stored. */
  async function salaried() {
    const office = await signedIn("agent");
    const { company, token } = office;
    await company.set(EMPLOYER_REFERENCES).save();
    const record = { hoursBand: "D", fixedSalary: 36_000 } as const;
    const employee = await reportableEmployee(company, record);
    const pay = async (payday: Day) => {
      const { body } = await payRunWizard(api, office).pay(payday, { [employee.id]: {} });
      const { _id: run, batchId } = body.data.batch as { _id: string; batchId: string };
      const payroll = await Payrolls.findOne({ multiPayrollId: batchId }).lean();
      const { paidDays = [], sickQdsDeduct = 0 } = payroll?.payment.sickPay ?? {};
      return { run, gross: payroll?.grossSalary, sick: [paidDays, sickQdsDeduct] };
    };
    const discard = (run: string) =>
      api.call("DELETE", `/payroll/company/${company.id}/batch/${run}`, { token });
    return { employee, pay, discard };
  }

  test("are paid once, and again if their run is discarded or rejected", async () => {
    const { employee, pay, discard } = await salaried();
    await pay("2026-08-28");
    await employee.set(sickOn("2026-08-12", "2026-08-13")).save();
    const late = [["2026-08-12", "2026-08-13"], 2];
    const discarded = await pay("2026-09-30");
    expect(discarded.sick).toEqual(late);
    await discard(discarded.run);
    const rejected = await pay("2026-09-30");
    expect(rejected.sick).toEqual(late);
    await PayrollBatches.updateOne({ _id: rejected.run }, { submissionStatus: "rejected" });
    expect((await pay("2026-09-30")).sick).toEqual(late);
    // The September run isn't sent yet.
    expect((await pay("2026-10-30")).sick).toEqual([[], 0]);
  });

  test("are paid on top if they came off the salary before their earnings were known", async () => {
    const { employee, pay } = await salaried();
    await employee.set(sickOn("2026-09-14", "2026-09-18", null)).save();
    // 5 of the period's 21 working days.
    expect((await pay("2026-09-30")).gross).toBe(2_285.71);
    await employee.set(sickOn("2026-09-14", "2026-09-18")).save();
    expect((await pay("2026-10-30")).gross).toBe(3_123.25);
  });
});
