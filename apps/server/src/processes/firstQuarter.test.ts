/** A bureau's first quarter with a client, checked against the payslips, the tax forms and HMRC's submissions. */
import type { EpsSubmission } from "@quorvex/contracts/eps";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { P45Data } from "@quorvex/contracts/p45";
import type { P60Figures } from "@quorvex/contracts/p60";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import * as demo from "@quorvex/demo";
import { idText } from "@quorvex/rules/rti/fieldText";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestSystem, type TestSystem } from "../../test/system.ts";
import { eventually } from "../../test/eventually.ts";

const PAYDAYS = ["2026-04-28", "2026-05-28", "2026-06-26"] as const;
const [APRIL, MAY, JUNE] = PAYDAYS;
const NEXT_TAX_YEAR = "2027-04-06";
const LEAVER = "Price";

/** What the clerk types in June beside the usual pay. */
const JUNE_ENTRIES: Readonly<Record<string, Partial<PayRunEntry>>> = {
  [LEAVER]: {
    salaryDetails: { salaryType: "fixed", fixedSalary: 1_200 },
    additionalFields: { holidayPay: 240 },
    adjustments: { nonTaxOrNIC: [{ label: "Mileage", amount: 45.5 }], fromNetPay: [] },
  },
  Firth: { adjustments: { payrollGiving: 20 } },
  Turner: { additionalFields: { overtimePay: 88.4 } },
};

type Payslip = Omit<Payroll, "employee"> & { employee: { _id: string; lastName: string } };

let system: TestSystem;
let client: demo.Client;
/** HMRC's answers to the pay runs. */
const answers: string[] = [];
const runs: PayrollBatch[] = [];
const payslips: Payslip[] = [];
let p45: P45Data;
let liability: HmrcLiability;
const p60s = new Map<string, P60Figures>();

async function ask<Data>(method: "GET" | "POST" | "PUT", path: string, body?: object) {
  return (await client.bureau.call<{ data: Data }>(method, path, body)).data;
}

async function payEverybody(payDay: string, entries: typeof JUNE_ENTRIES = {}): Promise<string> {
  const employees = await demo.workOut(client, payDay, ({ lastName }) => entries[lastName] ?? {});
  const runId = await demo.createPayRun(client, payDay, employees);
  answers.push(await demo.sendPayRun(client, runId));
  return runId;
}

const runPath = (runId: string) => `/payroll/company/${client.companyId}/batch/${runId}`;

async function keepPayslips(runId: string): Promise<void> {
  type Run = { batch: PayrollBatch; payrolls: Payslip[] };
  const { batch, payrolls } = await ask<Run>("GET", runPath(runId));
  runs.push(batch);
  payslips.push(...payrolls);
}

async function playApril(): Promise<void> {
  const bureau = await demo.openBureau(system.url(), system.mailUrl, demo.LOGIN);
  client = await demo.addCompany(bureau);
  for (const person of demo.staffOf(2026)) {
    await demo.addEmployee(client, person);
  }
  await keepPayslips(await payEverybody(APRIL));
}

/** Somebody starts. HMRC rejects the run, which is sent again. */
async function playMay(): Promise<void> {
  await demo.addEmployee(client, demo.starterOf(2026));
  system.hmrc.next({ errors: [{ number: "7801", text: "Not this time." }] });
  const runId = await payEverybody(MAY);
  await ask("POST", `${runPath(runId)}/revalidate`);
  answers.push(await demo.sendPayRun(client, runId));
  await keepPayslips(runId);
}

/** Somebody leaves. The employer claims the Employment Allowance, and gets statutory pay back. */
async function playJune(): Promise<void> {
  const leaver = (await demo.payrollRows(client)).find(({ lastName }) => lastName === LEAVER);
  const employeePath = `/employees/${idText(leaver?._id)}`;
  await ask("PUT", `${employeePath}/mark-leaver`, demo.leaverOf(2026).form);
  await keepPayslips(await payEverybody(JUNE, JUNE_ENTRIES));
  p45 = await ask("POST", `${employeePath}/p45`, {});

  const summaries = `/eps/company/${client.companyId}`;
  const claim = { taxYearStart: 2026, taxMonth: 3, empAllce: "yes" };
  const summary = `${summaries}/${(await ask<{ _id: string }>("POST", summaries, claim))._id}`;
  await ask("POST", `${summary}/submit`);
  const isAccepted = async () => {
    const { submissionStatus } = await ask<EpsSubmission>("POST", `${summary}/poll-status`);
    expect(submissionStatus).toBe("accepted");
  };
  await eventually(isAccepted);
  liability = await ask("GET", `/companies/${client.companyId}/hmrc-payments?taxYear=2026`);
}

async function givePersonsTheirP60(): Promise<void> {
  const staff = payslips.filter(({ payment }) => payment.paymentDate === JUNE);
  for (const { employee } of staff.filter((payslip) => payslip.employee.lastName !== LEAVER)) {
    p60s.set(employee.lastName, await ask("GET", `/employees/${employee._id}/p60?taxYear=2026`));
  }
}

/** Over night the system has been updated. */
async function wakeUpOn(day: string): Promise<void> {
  await system.moveTo(day);
  const bureau = await demo.signIn(system.url(), demo.LOGIN);
  if (!bureau) throw new Error("the bureau can't sign in");
  client = { ...client, bureau };
}

beforeAll(async () => {
  system = await startTestSystem(APRIL);
  await playApril();
  await wakeUpOn(MAY);
  await playMay();
  await wakeUpOn(JUNE);
  await playJune();
  await wakeUpOn(NEXT_TAX_YEAR);
  await givePersonsTheirP60();
}, 300_000);
afterAll(() => system.stop());

const pence = (pounds: number | undefined) => Math.round((pounds ?? 0) * 100);
/** In pence, where no sum is ever rounded. */
const sum = <Item>(items: readonly Item[], pounds: (item: Item) => number | undefined) =>
  items.reduce((total, item) => total + pence(pounds(item)), 0);

const paidOn = (payDay: string) => payslips.filter(({ payment }) => payment.paymentDate === payDay);
/** Oldest first. */
const payslipsOf = (name: string) => payslips.filter(({ employee }) => employee.lastName === name);

test("HMRC gets every run once, the rejected one again, and the employer's summary", () => {
  expect(answers).toEqual(["accepted", "rejected", "accepted", "accepted"]);
  const received = system.hmrc.received().map(({ messageClass, outcome }) => {
    return `${messageClass.includes("EPS") ? "EPS" : "FPS"} ${outcome}`;
  });
  expect(received).toEqual([
    "FPS accepted",
    "FPS rejected",
    "FPS accepted",
    "FPS accepted",
    "EPS accepted",
  ]);
});

/**
 * By hand, from the rates published for 2026-27; a month's free pay of the code 1257L is 1,048.26. The figures are gross
 * pay, pension, income tax, National Insurance, student loan and net pay.
 */
test.each([
  {
    // Pension: (3,000 - 520) at 5 %. Tax: 2,876 less free pay is 1,827 at 20 %, for two months 3,655, for three 5,483.
    // National Insurance: (3,000 - 1,048) at 8 %. Loan, plan 2: (3,000 - 2,448.75) at 9 %.
    name: "Bailey",
    expected: [
      [3_000, 124, 365.4, 156.16, 49, 2_305.44],
      [3_000, 124, 365.6, 156.16, 49, 2_305.24],
      [3_000, 124, 365.6, 156.16, 49, 2_305.24],
    ],
  },
  {
    // Scotland: of 1,590 the first 330.58 are taxed at 19 %, those up to 1,413 at 20 %, and the rest at 21 %.
    // In May she is paid for 3 of 23 working days, 358.70, and has 26 days of maternity leave at 90 % of 634.62 a week.
    name: "MacLeod",
    expected: [
      [2_750, 111.5, 316.46, 136.16, 0, 2_185.88],
      [2_480.15, 98.01, 262.7, 114.57, 0, 2_004.87],
    ],
  },
  {
    // Starts in May with a P45 of 2,400 pay and 270.20 tax: (2,400 + 2,543.50) less two months' free pay is 2,846 at
    // 20 %, less 270.20.
    name: "Nair",
    expected: [
      [2_650, 106.5, 299, 128.16, 18, 2_098.34],
      [2_650, 106.5, 299.2, 128.16, 18, 2_098.14],
    ],
  },
  {
    // A director's National Insurance begins when the year's pay reaches 12,570: in June (15,000 - 12,570) at 8 %.
    // 50 of the gross pay are medical cover, which is taxed and not paid out.
    name: "Okafor",
    expected: [
      [5_050, 183.46, 898.86, 0, 0, 3_917.68],
      [5_050, 183.46, 898.87, 0, 0, 3_917.67],
      [5_050, 183.46, 898.87, 194.4, 0, 3_723.27],
    ],
  },
])("$name gets what the published rates give", ({ name, expected }) => {
  const figures = payslipsOf(name).map(({ grossSalary, deductions = {}, netSalary }) => {
    const { pension, incomeTax, nino, studentLoan } = deductions;
    return [grossSalary, pension, incomeTax, nino, studentLoan, netSalary];
  });
  expect(figures.slice(0, expected.length)).toEqual(expected);
});

test("every payslip adds up, and so does every run", () => {
  for (const { payment, grossSalary, deductions = {}, netSalary } of payslips) {
    const { nonTaxOrNIC = [], payrollGiving } = payment.adjustments ?? {};
    const taken = sum([...Object.values(deductions), payrollGiving], (amount) => amount);
    const paidOut = pence(grossSalary) - pence(payment.benefitsTaxedViaPayroll);
    expect(pence(netSalary)).toBe(paidOut + sum(nonTaxOrNIC, ({ amount }) => amount) - taken);
  }
  expect(runs.map(({ totalEmployees }) => totalEmployees)).toEqual([11, 12, 12]);
  for (const run of runs) {
    const own = paidOn(run.payDate ?? "");
    expect(pence(run.totalGrossAmount)).toBe(sum(own, ({ grossSalary }) => grossSalary));
    expect(pence(run.totalNetAmount)).toBe(sum(own, ({ netSalary }) => netSalary));
    expect(pence(run.totalEmployerNIC)).toBe(sum(own, ({ employerNIC }) => employerNIC));
  }
});

/** A person's year-to-date pay and tax in the June FPS. */
function toldToHmrc(niNumber: string): number[] {
  const people = system.hmrc.received()[3]?.xml.split("<Employee>") ?? [];
  const person = people.find((xml) => xml.includes(niNumber)) ?? "";
  const [, pay, tax] = /<TaxablePay>(.+?)<.+?<TotalTax>(.+?)</su.exec(person) ?? [];
  return [pence(Number(pay)), pence(Number(tax))];
}

test("P60s, the P45 and HMRC's figures are the sums of the payslips", () => {
  const deducted = (name: string, kind: "incomeTax" | "nino" | "studentLoan" | "pgLoan") =>
    sum(payslipsOf(name), ({ deductions }) => deductions?.[kind]);
  const { totalPay, totalTax } = p45.thisEmployment;
  const forms = [
    { name: LEAVER, niNumber: p45.niNumber, pay: totalPay, tax: totalTax },
    ...[...p60s].map(([name, { employee, thisEmployment }]) => {
      return { name, niNumber: employee.niNumber, ...thisEmployment };
    }),
  ];
  expect(forms).toHaveLength(12);
  for (const { name, niNumber, pay, tax } of forms) {
    const taxablePay = sum(payslipsOf(name), ({ payment }) => payment.taxablePay);
    const expected = [taxablePay, deducted(name, "incomeTax")];
    expect([pence(pay), pence(tax)]).toEqual(expected);
    expect(toldToHmrc(niNumber)).toEqual(expected);
  }
  for (const [name, { ni, studentLoan, postgradLoan }] of p60s) {
    expect(sum(ni, ({ employeeNic }) => employeeNic)).toBe(deducted(name, "nino"));
    expect(pence(studentLoan)).toBe(deducted(name, "studentLoan"));
    expect(pence(postgradLoan)).toBe(deducted(name, "pgLoan"));
  }
  expect(p60s.get("Nair")?.previous).toEqual({ pay: 2_400, tax: 270.2 });
});

const STATUTORY = ["smp", "spp", "sap", "shPP", "spbp", "sncp"] as const;

/** In pence: 92 % of each statutory payment of the year so far. */
function recoveredBy(payDay: string): number {
  const paid = payslips.filter(({ payment }) => payment.paymentDate <= payDay);
  const kinds = STATUTORY.map((kind) => sum(paid, ({ payment }) => payment[`${kind}Period`]));
  return kinds.reduce((total, amount) => total + Math.round(amount * 0.92), 0);
}

test("the amount due to HMRC is the deductions less the recoveries, and from June on the allowance", () => {
  const employerNics = PAYDAYS.map((day) => sum(paidOn(day), ({ employerNIC }) => employerNIC));
  const owed = PAYDAYS.map((payDay, index) => {
    const before = PAYDAYS[index - 1];
    const recovered = recoveredBy(payDay) - (before ? recoveredBy(before) : 0);
    const ofStaff = sum(paidOn(payDay), ({ deductions = {} }) => {
      const { incomeTax = 0, nino = 0, studentLoan = 0, pgLoan = 0 } = deductions;
      return incomeTax + nino + studentLoan + pgLoan;
    });
    return ofStaff - recovered;
  });
  const [april = 0, may = 0] = employerNics;
  // The employer's own National Insurance of all three months stays within the year's allowance of 10,500.
  const due = [(owed[0] ?? 0) + april, (owed[1] ?? 0) + may, (owed[2] ?? 0) - april - may];
  expect(due[2]).toBeLessThan(0);
  expect(liability.months.map(({ amount, carried }) => pence(amount || carried))).toEqual(due);
});
