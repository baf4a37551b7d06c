import type { Company } from "@quorvex/contracts/company";
import type { Employee } from "@quorvex/contracts/employee";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { describe, expect, test } from "vitest";
import { selectFinalPayroll, type YearPayroll } from "./finalPayroll.ts";
import { buildP45Data, checkP45Readiness, selectP45Payroll } from "./p45.ts";
import { buildP60Data, checkP60, p60Required, payrollYear, toP60Form } from "./p60.ts";

const employee = {
  firstName: "Ada",
  middleName: "May",
  lastName: "Low",
  title: "Mrs",
  gender: "female",
  nicNumber: "AB123456C",
  payrollId: "D7",
  studentLoan: "yes",
  taxCode: "1257L",
  city: "Leeds",
  leavingDetails: { status: true, dateOfLeaving: "2026-11-05" },
} as Partial<Employee> as Employee;
const company = {
  companyName: "Acme Ltd",
  payeReference1: " 123/A246 ",
  companyPostcode: "LS1 1AA",
} as Partial<Company> as Company;

const payroll = (
  paymentDate: string,
  payment: Partial<PayrollPayment> = {},
  change: Partial<YearPayroll> = {},
): YearPayroll => ({
  _id: paymentDate,
  createdAt: `${paymentDate}T09:00:00Z`,
  payment: { paymentDate, payFreq: "M1", taxCode: "1257L", ...payment },
  figuresToDate: { taxablePay: 10_000, totalTax: 1200 },
  ...change,
});
const october = payroll("2026-10-28");
const builtAt = new Date("2026-11-06T10:00:00Z");
const p45 = (final: YearPayroll, change: Partial<Employee> = {}) =>
  buildP45Data({ ...employee, ...change }, final, company, builtAt);

describe("the final payroll", () => {
  test("is the last one that paid, made last and with the greatest id", () => {
    const later = payroll("2026-10-28", {}, { createdAt: "2026-10-28T10:00:00Z" });
    const greater = { ...october, _id: "x" };
    const after = payroll("2026-11-27", { pmtAfterLeaving: true });
    const leaverOnly = payroll("2026-12-01", { leaverOnly: true });
    expect(selectFinalPayroll([later, october, after, leaverOnly])).toBe(later);
    expect(selectFinalPayroll([greater, october])).toBe(greater);
    expect(selectFinalPayroll([payroll("2026-09-28"), october])).toBe(october);
    expect([selectFinalPayroll([after, leaverOnly]), selectFinalPayroll(null)]).toEqual([
      null,
      null,
    ]);
  });

  test("of two without createdAt is the one with the later id timestamp", () => {
    const idFrom = (date: string) => {
      const seconds = Math.floor(Date.parse(date) / 1000);
      return `${seconds.toString(16)}${"0".repeat(16)}`;
    };
    const timeless = (made: string) => ({ ...october, createdAt: null, _id: idFrom(made) });
    const [first, second] = [timeless("2026-10-28T09:00:00Z"), timeless("2026-10-28T09:00:01Z")];
    expect(selectFinalPayroll([second, first])).toBe(second);
  });
});

describe("a P45", () => {
  test("shows the last payment's period, code and year to date", () => {
    expect(p45(october)).toEqual({
      identifier: "Quorvex",
      employerPayeRef: { office: "123", reference: "A246" },
      niNumber: "AB123456C",
      title: "MRS",
      surname: "Low",
      firstNames: "Ada",
      leavingDate: "2026-11-05",
      studentLoanContinue: true,
      taxCode: "1257L",
      weekMonth1: false,
      lastEntries: {
        periodType: "month",
        periodNumber: 7,
        totalPayToDate: 10_000,
        totalTaxToDate: 1200,
      },
      thisEmployment: { totalPay: 10_000, totalTax: 1200 },
      worksNumber: "D7",
      department: "",
      gender: "F",
      dateOfBirth: "",
      employeeAddressLines: ["Leeds"],
      employeePostcode: "",
      employer: { name: "Acme Ltd", addressLines: [""], postcode: "LS1 1AA" },
      certificationDate: "2026-11-06T10:00:00.000Z",
    });
  });

  test.each<[string, YearPayroll, object, object]>([
    [
      "a previous employment counts in box 7 only",
      payroll("2026-10-28", { previousPayUsed: { pay: 5000, tax: 600 } }),
      { totalPayToDate: 15_000, totalTaxToDate: 1800 },
      { totalPay: 10_000, totalTax: 1200 },
    ],
    [
      "a previous employment without figures",
      payroll("2026-10-28", { previousPayUsed: { pay: 0, tax: 0 } }),
      { totalPayToDate: 10_000, totalTaxToDate: 1200 },
      { totalPay: 10_000, totalTax: 1200 },
    ],
    [
      "weekly pay",
      payroll("2026-10-28", { payFreq: "W1" }),
      { periodType: "week", periodNumber: 30 },
      { totalPay: 10_000, totalTax: 1200 },
    ],
    [
      "no figures to date",
      payroll("2026-10-28", {}, { figuresToDate: undefined }),
      { periodType: "month", periodNumber: 7 },
      {},
    ],
  ])("%s", (_name, final, lastEntries, thisEmployment) => {
    const data = p45(final);
    expect(data.lastEntries).toMatchObject(lastEntries);
    expect(data.thisEmployment).toEqual(thisEmployment);
  });

  test.each([
    ["yes", false, true],
    ["no", true, true],
    ["no", false, false],
  ] as const)(
    "with student loan %s and postgraduate loan %s ticks box 5: %s",
    (studentLoan, pgLoan, box5) => {
      expect(p45(october, { studentLoan, pgLoan }).studentLoanContinue).toBe(box5);
    },
  );

  test("on Week1/Month1 leaves box 7 empty", () => {
    const data = p45(payroll("2026-10-28", { taxCode: "1257L M1", basisNonCumulative: true }));
    expect(data).toMatchObject({ taxCode: "1257L", weekMonth1: true, lastEntries: {} });
    expect(data.thisEmployment).toEqual({ totalPay: 10_000, totalTax: 1200 });
    expect(p45(payroll("2026-10-28", { taxCode: "?1" })).taxCode).toBe("?1");
  });

  test("of somebody who left in the next tax year shows zero pay and tax", () => {
    const march = payroll("2027-03-26", { previousPayUsed: { pay: 5000, tax: 600 } });
    const left = (dateOfLeaving: string) => ({ leavingDetails: { status: true, dateOfLeaving } });
    const nothing = { totalPay: 0, totalTax: 0 };
    expect(p45(march, left("2027-04-10"))).toMatchObject({
      lastEntries: { periodType: "month", periodNumber: 1, totalPayToDate: 0, totalTaxToDate: 0 },
      thisEmployment: nothing,
    });
    const week1 = payroll("2027-03-26", { basisNonCumulative: true });
    expect(p45(week1, left("2027-04-10"))).toMatchObject({
      weekMonth1: false,
      lastEntries: { periodNumber: 1, totalPayToDate: 0 },
    });
    expect(p45(march, left("2027-04-05")).lastEntries).toMatchObject({
      periodNumber: 12,
      totalPayToDate: 15_000,
    });
  });

  const oneOff = payroll("2026-10-28", { payFreq: "IO" });
  const leavingDetails = { dateOfLeaving: "2027-04-10" };
  const leaverFps = { ...payroll("2026-11-27", { leaverOnly: true }), leavingDetails };
  const markedFinal = {
    ...payroll("2027-03-26"),
    leavingDetails: { ...leavingDetails, leavingDateDeferred: true },
  };
  test.each<[string, string, YearPayroll[], YearPayroll | null]>([
    ["in the period that was paid last, with pay still due", "2026-11-05", [october], null],
    ["later, and only the leaving was reported", "2026-11-06", [october, leaverFps], october],
    ["after a payment marked as the final one", "2027-04-10", [october, markedFinal], markedFinal],
    ["after a one-off payment", "2026-11-06", [oneOff], oneOff],
    ["without any pay", "2026-11-05", [], null],
  ])("of somebody who left %s", (_name, dateOfLeaving, payrolls, final) => {
    const leaver = { leavingDetails: { status: true, dateOfLeaving } };
    expect(selectP45Payroll(leaver, payrolls)).toBe(final);
  });

  test("isn't ready until all required data is present", () => {
    expect(checkP45Readiness(employee, october, company)).toEqual({ ready: true, reasons: [] });
    expect(checkP45Readiness({ taxCode: "" }, null, company).reasons).toEqual([
      "Çalışan leaver olarak işaretli değil",
      "Ayrılış tarihi yok",
      "Final payroll bulunamadı",
    ]);
    const noRef = { ...company, payeReference1: "123", payeReference2: "Unknown" };
    const noCode = payroll("2026-10-28", { taxCode: "" });
    expect(checkP45Readiness({ ...employee, taxCode: "" }, noCode, noRef).reasons).toEqual([
      "Şirket PAYE referansı eksik",
      "Tax code yok",
    ]);
  });
});

describe("a P60", () => {
  const march = payroll("2027-03-26");
  const stays = { leavingDetails: {} };
  const left = (dateOfLeaving: string) => ({ leavingDetails: { status: true, dateOfLeaving } });
  test.each<[string, string | number, string, Pick<Employee, "leavingDetails">, YearPayroll[]]>([
    ["P60_BAD_YEAR", "abc", "2027-04-06", stays, [march]],
    ["P60_BAD_YEAR", "", "2027-04-06", stays, [march]],
    ["P60_BAD_YEAR", 2026.5, "2027-04-06", stays, [march]],
    ["P60_YEAR_NOT_ENDED", 2026, "2027-04-05", stays, [march]],
    ["ok", "2026", "2027-04-06", stays, [march]],
    ["P60_LEAVER", 2026, "2027-04-06", left("2027-04-04"), [march]],
    ["ok", 2026, "2027-04-06", left("2027-04-05"), [march]],
    ["ok", 2026, "2027-05-06", left("2027-04-30"), [march]],
    ["P60_NO_PAY", 2026, "2027-04-28", stays, [payroll("2027-04-06")]],
    ["P60_NO_PAY", 2026, "2027-04-28", stays, [payroll("2027-03-26", { pmtAfterLeaving: true })]],
  ])("%s: %s asked on %s", (outcome, year, today, who, payrolls) => {
    const check = checkP60(who, company, payrolls, year, today);
    expect(check.ok ? "ok" : check.code).toBe(outcome);
  });

  test("needs the employer's reference, and takes the year that a payroll was made for", () => {
    const noRef = { ...company, payeReference1: "unknown" };
    expect(checkP60(stays, noRef, [march], 2026, "2027-04-06")).toEqual({
      ok: false,
      code: "P60_NO_PAYE_REF",
    });
    const period = { taxYearStart: 2025 } as PayrollPayment["period"];
    expect(payrollYear(payroll("2026-10-28", { period }))).toBe(2025);
    expect(payrollYear(payroll("2027-04-06"))).toBe(2027);
  });

  const nicOf = (niLetter: string, atLELYTD: number) =>
    ({ niLetter, atLELYTD, empeeContribnsYTD: 5 }) as Payroll["NIlettersAndValues"];
  const figuresOf = (payment: object, toDate: object, change: Partial<YearPayroll> = {}) =>
    buildP60Data(
      employee,
      company,
      payroll("2026-03-27", payment, { figuresToDate: toDate, ...change }),
      2025,
    );

  test("includes the previous employment, and prints loans in whole pounds", () => {
    const figures = figuresOf(
      { previousPayUsed: { pay: 5000, tax: 600 }, shppYTD: 90 },
      { taxablePay: 20_000.004, totalTax: 2400, studentLoansTD: 123.99, smpYTD: 50 },
      { NIlettersAndValues: nicOf("A", 6500) },
    );
    expect(figures).toMatchObject({
      taxYear: "2025-26",
      taxYearEnd: "2026-04-05",
      employer: { payeRef: "123/A246", addressLines: [] },
      previous: { pay: 5000, tax: 600 },
      thisEmployment: { pay: 20_000, tax: 2400 },
      total: { pay: 25_000, tax: 3000 },
      ni: [{ letter: "A", atLEL: 6500, lelToPT: 0, ptToUEL: 0, employeeNic: 5 }],
      statutory: { smp: 50, shpp: 90, spp: 0 },
      lastPayDate: "2026-03-27",
    });
    expect(toP60Form(figures)).toMatchObject({
      taxYearTo: "5 April 2026",
      isEP60: true,
      identifier: "Quorvex",
      employee: { forenames: "Ada May", payrollNumber: "D7" },
      toEmployee: { name: "Ada May Low", addressLines: ["Leeds"] },
      pay: { previousPay: 5000, thisPay: 20_000, totalTax: 3000, taxRefundMarker: false },
      nic: [{ letter: "A", lel: 6500, employeeContributions: 5 }],
      statutory: { maternity: 50, sharedParental: 90 },
      loans: { studentLoan: 123, postgraduateLoan: 0 },
    });
  });

  test("marks a refund and keeps every letter of the year", () => {
    const niLetterBlocks = [nicOf("M", 0), nicOf("A", 0)] as Payroll["niLetterBlocks"];
    const figures = figuresOf({}, { totalTax: -120.5 }, { niLetterBlocks });
    expect(figures.ni.map(({ letter }) => letter)).toEqual(["M", "A"]);
    expect(toP60Form(figures).pay).toMatchObject({
      previousPay: 0,
      thisTax: 120.5,
      taxRefundMarker: true,
      totalTax: -120.5,
    });
  });

  test("without pay liable to NICs has no category letter", () => {
    const letter = { NIlettersAndValues: nicOf("X", 0) };
    expect(figuresOf({ occPenInd: true }, {}, letter).ni).toEqual([]);
    expect(figuresOf({ niLiable: false }, {}, letter).ni).toEqual([]);
    const earlier = { ...letter, niLetterBlocks: [nicOf("M", 0)] as Payroll["niLetterBlocks"] };
    expect(figuresOf({ niLiable: false }, {}, earlier).ni).toMatchObject([{ letter: "M" }]);
  });

  test("has to be given once anything was due", () => {
    const quiet = figuresOf({}, { taxablePay: 900 });
    expect([quiet.ni, p60Required(quiet)]).toEqual([[], false]);
    expect(p60Required(figuresOf({ smpYTD: 10 }, {}))).toBe(true);
    expect(p60Required(figuresOf({}, {}, { NIlettersAndValues: nicOf("A", 1) }))).toBe(true);
    expect(p60Required(figuresOf({}, { postgradLoansTD: 1 }))).toBe(true);
  });
});
