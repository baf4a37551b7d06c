import type { RtiSettings } from "@quorvex/contracts/company";
import type { BikSummary } from "@quorvex/contracts/benefitInKind";
import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { NiLettersAndValues } from "@quorvex/contracts/payroll";
import { SUPPORTED_YEARS } from "@quorvex/rules/calendar/taxCalendar";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { generateToken } from "../../../core/access/signInToken.ts";
import { clock } from "../../../platform/clock.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEps } from "../../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { reportingCompany } from "../../../../test/reportableRuns.ts";
import { alignPaymentFrequency } from "./paymentFrequency.ts";

let api: TestApi;
let company: CompanyRecord;
let token: string;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  const made = await reportingCompany();
  company = made.company;
  token = await generateToken(made.agent);
});

const call = (method: string, path: string, body?: object) =>
  api.call(method, `/companies/${String(company._id)}/${path}`, { token, body });

test("payments follow the accepted payrolls and EPSs, and say where they are estimates", async () => {
  const joan = await makeEmployee(company, { status: "inactive", deletedAt: new Date() });
  const bik = { class1A: { period: 1, ytd: 97.5 }, opening: { class1A: 90 } } as BikSummary;
  const pay = (
    payDate: string,
    totalTax: number,
    submissionStatus: SubmissionStatus = "accepted",
  ) =>
    makePayRun(company, {
      payDate,
      submissionStatus,
      payrolls: [
        {
          employee: joan,
          figuresToDate: { totalTax, smpYTD: 100, studentLoansTD: 5 },
          NIlettersAndValues: { totalEmpNICYTD: 200, empeeContribnsYTD: 50 } as NiLettersAndValues,
          payment: { bik },
        },
      ],
    });
  await pay("2026-07-31", 100);
  await pay("2026-09-30", 300);
  await pay("2026-08-28", 999, "rejected");
  const content = { cisSuffered: 30, empAllce: "yes" } as const;
  await makeEps(company, { taxMonth: 6, sentOn: "2026-10-12", content });

  const { body } = await call("GET", "hmrc-payments?taxYear=26-27");
  expect(body).toMatchObject({ success: true, data: { taxYear: 2026, frequency: "monthly" } });
  const months = body.data.months as Record<string, unknown>[];
  expect(months).toMatchObject([
    // 100 + 250 + 5 + 7.50 of the payrolls, less 92 recovered.
    { month: 4, state: "final", amount: 270.5, reference: "123PA000123452704" },
    { month: 5, state: "estimate", amount: 0, carried: 0 },
    // 200 of tax, less 30 of CIS and the allowance of 200 for all months.
    { month: 6, state: "estimate", amount: 0, carried: -30, breakdown: { cis: 30, class1A: 0 } },
  ]);
});

describe("the Employment Allowance counts from the month whose EPS claims it", () => {
  const claim = (taxMonth: number, sentOn: string, empAllce: "yes" | "no" = "yes") => ({
    taxMonth,
    sentOn,
    // Two records can be created within a millisecond.
    hmrc: { submittedAt: new Date(sentOn) },
    content: { empAllce },
  });
  const FROM_MONTH_7 = [2_080, 2_080, -470, 760];

  test.each([
    ["sent in its month", [claim(7, "2026-11-02")], FROM_MONTH_7],
    [
      "sent for month 5 on the last day that counts for month 7",
      [claim(5, "2026-11-19")],
      FROM_MONTH_7,
    ],
    ["sent a day later", [claim(7, "2026-11-20")], [2_080, 2_080, 2_080, -1_320]],
    [
      "sent before the day of sending was stored",
      [{ ...claim(5, ""), sentOn: undefined, hmrc: { submittedAt: new Date("2026-11-10") } }],
      FROM_MONTH_7,
    ],
    [
      "taken back with month 7",
      [claim(5, "2026-09-01"), claim(7, "2026-11-10", "no")],
      [1_230, 1_230, 3_780, 2_080],
    ],
    ["claimed after the year", [claim(12, "2027-05-01")], [2_080, 2_080, 2_080, 2_080]],
  ])("%s", async (_name, epss, due) => {
    const joan = await makeEmployee(company);
    for (const [index, payDate] of ["08-28", "09-30", "10-30", "11-30"].entries()) {
      const figuresToDate = { totalTax: 1_230 * (index + 1) };
      const NIlettersAndValues = { totalEmpNICYTD: 850 * (index + 1) } as NiLettersAndValues;
      const payrolls = [{ employee: joan, figuresToDate, NIlettersAndValues }];
      await makePayRun(company, { payDate: `2026-${payDate}`, payrolls });
    }
    for (const eps of epss) await makeEps(company, eps);
    const { months } = (await call("GET", "hmrc-payments?taxYear=2026")).body.data as HmrcLiability;
    expect(months.map(({ amount, carried }) => amount || carried)).toEqual(due);
  });
});

describe("recovered pay of tax months 6 and 7", () => {
  const eps = (taxMonth: number, sentOn: string, smp: number) => ({
    taxMonth,
    sentOn,
    content: { recoverable: { recovered: { smp }, compensation: {}, included: ["smp" as const] } },
  });

  test.each([
    ["is on no EPS", [], ["no", "no"]],
    [
      "is on an EPS each month",
      [eps(6, "2026-10-19", 92), eps(7, "2026-11-19", 184)],
      ["inTime", "inTime"],
    ],
    ["is on an EPS after both", [eps(7, "2026-11-10", 184)], ["late", "inTime"]],
    ["is on an EPS before month 7's payday", [eps(7, "2026-10-10", 92)], ["inTime", "no"]],
  ])("%s", async (_name, epss, expected) => {
    const joan = await makeEmployee(company);
    for (const [payDate, smpYTD] of [
      ["2026-09-30", 100],
      ["2026-10-30", 200],
      ["2026-11-30", 200],
    ] as const)
      await makePayRun(company, {
        payDate,
        payrolls: [{ employee: joan, figuresToDate: { totalTax: smpYTD, smpYTD } }],
      });
    for (const one of epss) await makeEps(company, one);
    const { months } = (await call("GET", "hmrc-payments?taxYear=2026")).body.data as HmrcLiability;
    // Nothing is recovered in month 8.
    expect(months.map((one) => one.recoveryReported)).toEqual([...expected, undefined]);
  });
});

test.each([
  ["two directors", 2, undefined, true],
  ["two directors who claim it", 2, "yes", false],
  ["two directors who stop it", 2, "no", false],
  ["a single director", 1, undefined, false],
] as const)("%s: %d, %s; may claim the allowance: %s", async (_name, count, empAllce, isOpen) => {
  const payrolls = [];
  for (let made = 0; made < count; made += 1) {
    payrolls.push({
      employee: await makeEmployee(company),
      NIlettersAndValues: { totalEmpNICYTD: 850 } as NiLettersAndValues,
      payment: { directorYtd: { method: "AN" } } as const,
    });
  }
  await makePayRun(company, { payDate: "2026-08-28", payrolls });
  // Claimed too late for the month: it has no allowance yet.
  if (empAllce) await makeEps(company, { taxMonth: 9, content: { empAllce } });
  const { data } = (await call("GET", "hmrc-payments?taxYear=2026")).body;
  expect(data.mayClaimAllowance).toBe(isOpen || undefined);
});

test("a payment is final once HMRC has every run of its period, or another run has paid the people again", async () => {
  const [joan, ann] = await Promise.all([makeEmployee(company), makeEmployee(company)]);
  const pay = (payDate: string, status: SubmissionStatus, ...people: (typeof joan)[]) => {
    const payrolls = people.map((employee) => ({ employee, figuresToDate: { totalTax: 10 } }));
    return makePayRun(company, { payDate, submissionStatus: status, payrolls });
  };
  const states = async () => {
    const { months } = (await call("GET", "hmrc-payments?taxYear=2026")).body.data as HmrcLiability;
    return months.map(({ month, state }) => `${month} ${state}`);
  };
  await pay("2026-10-30", "rejected", joan, ann);
  await pay("2026-10-31", "accepted", joan);
  expect(await states()).toEqual(["7 estimate"]);
  await pay("2026-10-31", "accepted", ann);
  expect(await states()).toEqual(["7 final"]);
  // It can still change the quarter's payment, but not the month's.
  await pay("2026-12-30", "draft", joan);
  expect(await states()).toEqual(["7 final"]);
  await call("PUT", "hmrc-payment-frequency", { frequency: "quarterly" });
  expect(await states()).toEqual(["7 estimate"]);
});

describe("a company that came from other software during the year", () => {
  const nic = { letter: "A", grossEarnings: 9_000, atLEL: 0, lelToPT: 0, ptToUEL: 0 };
  const opening = {
    taxYearStart: 2026,
    lastPayDate: "2026-08-28",
    nic: { ...nic, employeeNIC: 0, employerNIC: 0 },
  } as OpeningYtd;

  const toDate = (eeNI: number, erNI: number) =>
    ({ empeeContribnsYTD: eeNI, totalEmpNICYTD: erNI }) as NiLettersAndValues;

  /** Ann is paid from September on, and Sid, a director, in March. */
  async function moveOver(lastPayDate = opening.lastPayDate) {
    const ann = await makeEmployee(company, {
      openingYtd: {
        ...opening,
        lastPayDate,
        tax: 1000,
        studentLoan: 50,
        smp: 500,
        nic: { ...nic, employeeNIC: 300, employerNIC: 500 },
        nicEarlier: [{ ...nic, letter: "M", employeeNIC: 100, employerNIC: 300 }],
      },
    });
    const sid = await makeEmployee(company, {
      openingYtd: {
        ...opening,
        tax: 3000,
        nic: { ...nic, employeeNIC: 2000, employerNIC: 10_000 },
      },
    });
    // Figures of a person with a P45 belong to another employer.
    await makeEmployee(company, {
      openingYtd: { ...opening, tax: 7 },
      starterType: { source: "p45" },
    });
    await makePayRun(company, {
      payDate: "2026-09-30",
      payrolls: [
        {
          employee: ann,
          figuresToDate: { totalTax: 1200, studentLoansTD: 60, smpYTD: 600 },
          NIlettersAndValues: toDate(480, 960),
        },
      ],
    });
    await makePayRun(company, {
      payDate: "2027-03-31",
      payrolls: [
        {
          employee: sid,
          figuresToDate: { totalTax: 3100 },
          NIlettersAndValues: toDate(2050, 10_300),
        },
      ],
    });
  }

  const paymentsOf = async () => {
    const { months } = (await call("GET", "hmrc-payments?taxYear=2026")).body.data as HmrcLiability;
    return months
      .filter(({ amount }) => amount > 0)
      .map(({ month, amount, alsoReportedBefore = false }) => [month, amount, alsoReportedBefore]);
  };

  test("owes only what the pay runs here add", async () => {
    await moveOver();
    // 200 of tax, 80 and 160 of NI and 10 of student loan, less 92 % of 100 of SMP; then 100 of tax, 50 and 300 of NI.
    expect(await paymentsOf()).toEqual([
      [6, 358, false],
      [12, 450, false],
    ]);
  });

  test("gets no allowance and no statutory pay back again that the other software took off", async () => {
    await moveOver();
    // The director alone has used up the year's allowance, also for Ann.
    const rtiSettings = { epsBroughtForward: { 2026: { paid: { smp: 1000 }, eaClaimed: true } } };
    await Companies.updateOne({ _id: company._id }, { rtiSettings });
    expect(await paymentsOf()).toEqual([
      [6, 358, false],
      [12, 450, false],
    ]);
  });

  test("finds nothing left of the allowance that it claims here, and is told so unless it was claimed before", async () => {
    await moveOver();
    await makeEps(company, { sentOn: "2026-10-02", content: { empAllce: "yes" } });
    const usedUpIn = async () =>
      ((await call("GET", "hmrc-payments?taxYear=2026")).body.data as HmrcLiability)
        .allowanceEndsIn;
    expect(await usedUpIn()).toBe(6);
    const rtiSettings = { epsBroughtForward: { 2026: { eaClaimed: true } } };
    await Companies.updateOne({ _id: company._id }, { rtiSettings });
    expect(await usedUpIn()).toBeUndefined();
  });

  test("a subcontractor's year: CIS that earlier payments were lowered by isn't taken off again", async () => {
    const [tax, eeNI, erNI] = [800.02, 238, 400];
    const joan = await makeEmployee(company, {
      openingYtd: {
        ...opening,
        lastPayDate: "2026-10-30",
        tax: 7 * tax,
        nic: { ...nic, employeeNIC: 7 * eeNI, employerNIC: 7 * erNI },
      },
    });
    const read = async () =>
      (await call("GET", "hmrc-payments?taxYear=2026")).body.data as HmrcLiability;
    const settings = `/eps/company/${String(company._id)}/settings`;
    const save = (figures: object) =>
      api.call("PUT", settings, { token, body: { epsBroughtForward: { 2026: figures } } });
    await save({ cisSetOff: "4500" });
    // An older desktop saves the year without the amount.
    await save({ eaClaimed: false });

    const paydays = ["2026-11-30", "2026-12-31", "2027-01-29", "2027-02-26", "2027-03-31"];
    for (const [index, payDate] of paydays.entries()) {
      const months = 8 + index;
      const figuresToDate = { totalTax: months * tax };
      const NIlettersAndValues = toDate(months * eeNI, months * erNI);
      await makePayRun(company, {
        payDate,
        payrolls: [{ employee: joan, figuresToDate, NIlettersAndValues }],
      });
    }
    const due = async () => (await read()).months.map(({ amount, carried }) => amount || carried);
    const bill = 1_438.02;
    expect(await due()).toEqual([bill, bill, bill, bill, bill]);

    // The first EPS from here has the whole year's deductions.
    const reported = { 8: 5_250, 9: 6_000, 11: 9_000 };
    for (const [month, cisSuffered] of Object.entries(reported)) {
      await makeEps(company, { taxMonth: Number(month), content: { cisSuffered } });
    }
    expect(await due()).toEqual([688.02, 688.02, bill, -1_561.98, -123.96]);
    expect(await read()).not.toHaveProperty("isCisSetOffOpen");
    await save({ cisSetOff: null });
    expect(await read()).toMatchObject({ isCisSetOffOpen: true });
    await save({ cisSetOff: 0 });
    expect(await read()).not.toHaveProperty("isCisSetOffOpen");
  });

  test.each([
    ["2026-09-11", "monthly"],
    ["2026-08-28", "quarterly"],
  ])(
    "last paid on %s, it is told of the other part of a %s payment",
    async (lastPaid, frequency) => {
      await moveOver(lastPaid);
      await call("PUT", "hmrc-payment-frequency", { frequency });
      expect(await paymentsOf()).toEqual([
        [6, 358, true],
        [12, 450, false],
      ]);
    },
  );
});

test("the tax year is today's unless one is named; the frequency is the company's choice", async () => {
  expect((await call("GET", "hmrc-payments?taxYear=abc")).body.data).toEqual({
    taxYear: 2026,
    frequency: "monthly",
    months: [],
  });
  expect(await call("PUT", "hmrc-payment-frequency", { frequency: "Quarterly" })).toMatchObject({
    status: 400,
    body: { success: false, code: "INVALID_FREQUENCY" },
  });
  const chosen = await call("PUT", "hmrc-payment-frequency", { frequency: "quarterly" });
  expect(chosen.body).toEqual({ success: true, data: { frequency: "quarterly" } });
  const stored = await Companies.findById(company._id).lean();
  expect(stored?.rtiSettings).toMatchObject({
    hmrcPaymentFrequency: "quarterly",
    payePaymentFrequency: "quarterly",
  });
  expect((await call("GET", "hmrc-payments?taxYear=2025")).body.data).toMatchObject({
    taxYear: 2025,
    frequency: "quarterly",
  });
});

test("a quarter that has begun is paid monthly from its first month, but quarterly only from the next one", async () => {
  const today = vi.spyOn(clock, "today").mockReturnValue("2026-09-23");
  const choose = async (payePaymentFrequency: string) => {
    const path = `/eps/company/${String(company._id)}/settings`;
    const { status } = await api.call("PUT", path, { token, body: { payePaymentFrequency } });
    expect(status).toBe(200);
  };
  const rows = async () => {
    const { frequency, months } = (await call("GET", "hmrc-payments?taxYear=2026")).body
      .data as HmrcLiability;
    return [
      frequency,
      ...months.map((one) => `${one.month} ${one.dueDate} ${one.reference.slice(-4)}`),
    ];
  };
  const MONTHLY = ["5 2026-09-22 2705", "6 2026-10-22 2706", "7 2026-11-20 2707"];
  // A client who pays quarterly comes from other software: nothing has changed.
  await choose("quarterly");
  const employee = await makeEmployee(company);
  for (const [index, payDate] of ["2026-08-28", "2026-09-30", "2026-10-30"].entries()) {
    const figuresToDate = { totalTax: 100 * (index + 1) };
    await makePayRun(company, { payDate, payrolls: [{ employee, figuresToDate }] });
  }
  const QUARTERLY = ["5 2026-10-22 2706", "6 2026-10-22 2706", "7 2027-01-22 2709"];
  expect(await rows()).toEqual(["quarterly", ...QUARTERLY]);
  await choose("monthly");
  expect(await rows()).toEqual(["monthly", ...MONTHLY]);
  // A slip that is corrected.
  await choose("quarterly");
  expect(await rows()).toEqual(["quarterly", ...QUARTERLY]);

  await call("PUT", "hmrc-payment-frequency", { frequency: "monthly" });
  expect(await rows()).toEqual(["monthly", ...MONTHLY]);
  await choose("quarterly");
  expect(await rows()).toEqual(["quarterly", ...MONTHLY.slice(0, 2), QUARTERLY[2]]);
  today.mockRestore();
});

test("who has always paid quarterly can say so until the first payment for a payday here is due", async () => {
  const employee = await makeEmployee(company);
  await makePayRun(company, { payDate: "2026-12-31", payrolls: [{ employee }] });
  const today = vi.spyOn(clock, "today");
  const path = `/eps/company/${String(company._id)}/settings`;
  const body = { payePaymentFrequency: "quarterly" };
  const changes: unknown[] = [];
  for (const day of ["2027-01-22", "2027-01-23"]) {
    today.mockReturnValue(day);
    await Companies.updateOne({ _id: company._id }, { $unset: { rtiSettings: "" } });
    const { data } = (await api.call("PUT", path, { token, body })).body;
    changes.push(data.rtiSettings.frequencyChanges);
  }
  expect(changes).toEqual([undefined, ["2027-04-06"]]);
  today.mockRestore();
});

test("an upgrade takes the frequency of the payments for the reminders too, unless it was never chosen", async () => {
  const aligned = async (rtiSettings: RtiSettings) => {
    await Companies.updateOne({ _id: company._id }, { rtiSettings });
    await alignPaymentFrequency();
    const stored = await Companies.findById(company._id).lean();
    return [stored?.rtiSettings?.hmrcPaymentFrequency, stored?.rtiSettings?.payePaymentFrequency];
  };
  const [hmrcPaymentFrequency, payePaymentFrequency] = ["quarterly", "monthly"] as const;
  expect(await aligned({ hmrcPaymentFrequency })).toEqual(["quarterly", "quarterly"]);
  expect(await aligned({ hmrcPaymentFrequency, payePaymentFrequency })).toEqual([
    "quarterly",
    "quarterly",
  ]);
  expect(await aligned({ payePaymentFrequency })).toEqual([undefined, "monthly"]);
  expect(await aligned({ payePaymentFrequency: "quarterly" })).toEqual(["quarterly", "quarterly"]);
});

test("a year newer than this release takes the last known recovery rates, and says so", async () => {
  const joan = await makeEmployee(company);
  const figuresToDate = { totalTax: 500, smpYTD: 100 };
  await makePayRun(company, {
    payDate: "2031-10-31",
    submissionStatus: "accepted",
    payrolls: [{ employee: joan, figuresToDate }],
  });
  expect((await call("GET", "hmrc-payments?taxYear=2031")).body.data).toMatchObject({
    recoveryRatesOf: SUPPORTED_YEARS.at(-1),
    months: [{ month: 7, state: "estimate", amount: 408 }],
  });
});

test("a year before the first known one is an error", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const joan = await makeEmployee(company);
  await makePayRun(company, { payDate: "2024-10-31", payrolls: [{ employee: joan }] });
  expect(await call("GET", "hmrc-payments?taxYear=2024")).toMatchObject({
    status: 500,
    body: { code: "HMRC_PAYMENTS_FAILED" },
  });
});
