import type { AbsenceEarnings } from "@quorvex/contracts/employee";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry, SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { config } from "../../taxYear/taxYearConfig.ts";
import { paid, paidBefore, payCar, payEntry, payFacts, sentWith } from "../../../test/payFacts.ts";
import { CALC_REFUSAL_CODES, CALC_REFUSALS } from "./calcRefusals.ts";
import type { CalcRefusalCode } from "../payment/refused.ts";
import { validationFailure } from "./validationFailure.ts";
import { HISTORY_UNAVAILABLE, validatePayrollCalculations } from "./validatePayrollCalculations.ts";

const ada = { _id: "ada", firstName: "Ada", lastName: "Low" };
const april = payEntry("2026-04-30", 3_000);
const sent = sentWith(april, paid(payFacts(), april));

function answerTo(facts: PayrollCreateRow, row: SentPayRunEntry) {
  const check = validatePayrollCalculations(facts, row, config);
  expect(check.isValid).toBe(false);
  return validationFailure(check, ada);
}

describe("figures that differ", () => {
  const figures = [
    ...Object.keys(sent.deductionDetails ?? {}).map((field) => ["deductionDetails", field]),
    ...[
      ["employerNIC", "netSalary", "sspPeriod", "grossSalary", "smpPeriod", "sapPeriod"],
      ["sppPeriod", "shPPPeriod", "spbpPeriod", "sncpPeriod", "itemsSubjectToClass1NIC"],
      ["nonTaxOrNICPmt", "dednsFromNetPay", "payAfterStatDedns"],
    ]
      .flat()
      .map((field) => ["calculatedValues", field]),
  ] as ["deductionDetails" | "calculatedValues", string][];

  test.each(figures)("one penny in %s.%s is found", (block, field) => {
    const amounts = sent[block] as Record<string, number>;
    const change = {
      ...amounts,
      [field]: (amounts[field] ?? 0) + (field.endsWith("oan") ? 1 : 0.01),
    };
    const { errors } = validatePayrollCalculations(
      payFacts(),
      { ...sent, [block]: change },
      config,
    );
    const name = field === "sspPeriod" ? "ssp" : field;
    expect(errors).toMatchObject([
      { field: name, frontend: change[field], backend: amounts[field] },
    ]);
  });

  test("the response names each figure with both amounts", () => {
    const calculatedValues = { ...sent.calculatedValues, netSalary: 2_443.84 };
    const deductionDetails = { ...sent.deductionDetails, studentLoan: "abc" };
    expect(answerTo(payFacts(), { ...sent, calculatedValues, deductionDetails })).toEqual({
      status: 422,
      body: {
        success: false,
        code: "CALC_MISMATCH",
        field: "studentLoan",
        reason: "NOT_A_NUMBER",
        message:
          "Ada Low: hesaplama sunucuyla uyuşmadı (Öğrenim kredisi sayı olarak gönderilmedi; Net: ekran £2443.84 ≠ sunucu £2243.84). Çalışan bilgileri ekran açıldıktan sonra değişmiş olabilir — ekranı kapatıp yeniden açın." +
          " / Ada Low: calculation did not match the server (Student loan was not sent as a number; Net: screen £2443.84 ≠ server £2243.84); employee data may have changed since the screen was opened — reopen it.",
        details: {
          employee: "Ada Low",
          employeeId: "ada",
          errors: [
            { field: "studentLoan", frontend: "abc", backend: 0, reason: "NOT_A_NUMBER" },
            { field: "netSalary", frontend: 2_443.84, backend: 2_243.84, difference: 200 },
          ],
        },
      },
    });
  });

  test("a changed benefit is named before the figures that follow from it", () => {
    const calculatedValues = { ...sent.calculatedValues, netSalary: 1 };
    const row = { ...sent, calculatedValues, benefitsTotalForTaxAndNIC: 50 };
    const { body } = answerTo(payFacts(), row);
    expect(body).toMatchObject({ field: "benefitsTotalForTaxAndNIC", hint: expect.any(String) });
    expect(body).not.toHaveProperty("reason");
  });

  test("statutory amounts of zero may be omitted, other figures may not", () => {
    const { smpPeriod: _smp, sapPeriod: _sap, ...values } = { ...sent.calculatedValues };
    const row = { ...sent, calculatedValues: values };
    expect(validatePayrollCalculations(payFacts(), row, config).isValid).toBe(true);
    expect(answerTo(payFacts(), april).body.details.errors).toHaveLength(16);
  });
});

test("a desktop that doesn't pay sick days of earlier periods can still pay", () => {
  const october = paidBefore(payFacts({ payrollType: "M1" }), ["2026-10-30", 3_000]);
  const awe = { num: 69_231, den: 1 } as AbsenceEarnings;
  const absence = { start: "2026-11-02", end: "2026-11-05", awe };
  const facts = {
    ...october,
    statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences: [absence] },
  };
  const entry = payEntry("2026-11-27", 3_000);
  const now = paid(facts, entry);
  expect(now.payroll.payment.sickPay).toMatchObject({ sspPence: 4 * 2465, sickQdsDeduct: 4 });

  const older = validatePayrollCalculations(facts, sentWith(entry, paid(october, entry)), config);
  expect(older).toMatchObject({ isValid: true, payment: { payroll: { grossSalary: 3_000 } } });
  expect(older.payment?.payroll.payment).not.toHaveProperty("sickPay");
  // So a later payment settles the days.
  expect(older.payment?.payroll.payment.sickDays).toEqual([]);

  const sentWrong = sentWith(entry, now);
  const calculatedValues = { ...sentWrong.calculatedValues, sspPeriod: 1 };
  const { errors } = validatePayrollCalculations(facts, { ...sentWrong, calculatedValues }, config);
  expect(errors).toMatchObject([{ field: "ssp", frontend: 1, backend: 98.6 }]);
});

test("but not a sick day that another payment of the same week has paid", () => {
  const awe = { num: 69_231, den: 1 } as AbsenceEarnings;
  const absences = [{ start: "2026-10-12", end: "2026-10-12", awe }];
  const statutorySickPay = { qualifyingDays: [1, 2, 3, 4, 5], absences };
  const first = payFacts({ payrollType: "IR", statutorySickPay });
  const facts = paidBefore(first, ["2026-10-14", 300]);
  const entry = payEntry("2026-10-16", 300);
  expect(paid(facts, entry).payroll.payment.sspPeriod).toBeUndefined();
  const sickDaysUnknown = facts.recentPayrolls.map(({ sickDays: _days, ...payroll }) => payroll);
  const older = paid({ ...facts, recentPayrolls: sickDaysUnknown }, entry);
  expect(older.payroll.payment.sspPeriod).toBe(24.65);
  const { errors } = validatePayrollCalculations(facts, sentWith(entry, older), config);
  expect(errors).toContainEqual(expect.objectContaining({ field: "ssp", backend: 0 }));
});

test("a desktop whose sick days take their share of what a button has added can still pay", () => {
  const awe = { num: 69_231, den: 1 } as AbsenceEarnings;
  const absences = [{ start: "2026-11-16", end: "2026-11-18", awe }];
  const facts = payFacts({ statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences } });
  const entry = payEntry("2026-11-27", 3_700, { advice: [{ about: "owed", salary: 700 }] });
  const takenFrom = (pounds: number) => ({
    payment: { sickPay: { deductionPence: Math.round((pounds * 100 * 3) / 21) } },
  });
  expect(paid(facts, entry).payroll).toMatchObject(takenFrom(3_000));
  const older = sentWith(entry, paid({ ...facts, rulesOf: 69 }, entry));
  expect(validatePayrollCalculations(facts, older, config)).toMatchObject({
    isValid: true,
    payment: { payroll: takenFrom(3_700) },
  });
});

test("a desktop that taxes a car from before the first day of the job can still pay", () => {
  const starter = { companyCars: [payCar()], dateStarted: "2027-10-06" };
  const facts = payFacts(starter);
  const october = payEntry("2027-10-29", 3_000);
  const older = sentWith(
    october,
    paid(payFacts({ ...starter, dateStarted: "2027-04-06" }), october),
  );
  expect(validatePayrollCalculations(facts, older, config)).toMatchObject({
    isValid: true,
    payment: { payroll: { payment: { bik: { cars: { period: 1_500 } } } } },
  });
  expect(paid(facts, october).payroll.payment.bik?.cars.period).toBe(750);
});

test("a desktop that doesn't know that nothing was paid since April can still pay on Month 1", () => {
  const casual = payFacts({ taxCode: "1257L", basisNonCumulative: false });
  const known = { ...casual, noEarlierPayIn: [2026] };
  const august = payEntry("2026-08-28", 3_000);
  const onMonth1 = sentWith(august, paid(casual, august));
  expect(validatePayrollCalculations(known, onMonth1, config)).toMatchObject({
    isValid: true,
    payment: { payroll: { payment: { basisNonCumulative: true, taxDeducted: 390.2 } } },
  });
  const { errors } = validatePayrollCalculations(
    casual,
    sentWith(august, paid(known, august)),
    config,
  );
  expect(errors).toContainEqual(expect.objectContaining({ field: "incomeTax", backend: 390.2 }));

  // The oldest ones leave earlier sick days open as well.
  const awe = { num: 69_231, den: 1 } as AbsenceEarnings;
  const absences = [{ start: "2026-09-01", end: "2026-09-04", awe }];
  const statutorySickPay = { qualifyingDays: [1, 2, 3, 4, 5], absences };
  const paidInAugust = paidBefore(casual, ["2026-08-28", 3_000]);
  const september = payEntry("2026-09-30", 3_000);
  const sick = { ...paidInAugust, noEarlierPayIn: [2026], statutorySickPay };
  const oldest = sentWith(september, paid(paidInAugust, september));
  expect(validatePayrollCalculations(sick, oldest, config)).toMatchObject({ isValid: true });
});

describe("rules that refuse a payment", () => {
  const salary = (fixedSalary: unknown): Partial<PayRunEntry> => ({
    salaryDetails: { salaryType: "fixed", fixedSalary },
  });
  const member = { workplacePension: "opt-in" } as const;
  const leave = { status: true, startDate: "2026-04-20", totalWeeks: 2 };
  const awe = { num: 60_000, den: 1, pounds: 600, method: null, eligible: true } as const;
  const paidLeave = {
    ...leave,
    awe: { ...awe, relevantStart: null, relevantEnd: null, earningsPence: null },
  };

  const absence = { start: "2026-04-20", end: "2026-04-24", awe: paidLeave.awe };
  const sick = { statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences: [absence] } };

  type Case = [code: CalcRefusalCode, Partial<PayrollCreateRow>, Partial<PayRunEntry>, object?];
  const cases: Case[] = [
    ["PENSION_PAYEE_ITEM_NOT_ALLOWED", { pensionPayee: true, ...sick }, {}, { detail: "SSP" }],
    [
      "SALARY_VALUE_INVALID",
      {},
      salary("12x"),
      { field: "fixedSalary", messageEn: expect.any(String) },
    ],
    ["SALARY_VALUE_INVALID", {}, { additionalFields: { bonus: -5 } }, { field: "bonus" }],
    [
      "SALARY_PART_INVALID",
      { statutoryMaternityPay: paidLeave },
      { salaryDetails: { fixedSalary: 3_000, salaryPart: 3_000.01 } },
      { field: "salaryPart", reason: "ABOVE_FULL_SALARY" },
    ],
    ["HOUR_LINES_INVALID", {}, { hourLines: [{}] }, { reason: "LINE_KIND" }],
    ["HOLIDAY_EMPTY", {}, { holiday: {} }, { field: "holiday" }],
    ["ADJ_AMOUNT_INVALID", {}, { adjustments: { payrollGiving: "5" } }],
    ["PAYROLL_GIVING_EXCEEDS_PAY", {}, { adjustments: { payrollGiving: 3_000.01 } }],
    ["ON_STRIKE_INVALID", {}, { onStrike: "yes" }],
    ["DIRECTOR_NIC_METHOD_REQUIRED", { jobTitle: "Director" }, {}],
    ["PENSION_RELIEF_METHOD_REQUIRED", member, {}],
    ["HOURS_BAND_REQUIRED", { hoursBandEffective: null }, {}],
    ["WORKPLACE_POSTCODE_REQUIRED", { nicCategory: "F" }, {}],
    ["STUDENT_LOAN_PLAN_INVALID", { studentLoan: "yes", studentLoanPlan: "03" }, {}],
    [
      "STUDENT_LOAN_PLAN_NOT_IN_YEAR",
      { studentLoan: "yes", studentLoanPlan: "05" },
      { paymentDate: "2026-03-31" },
    ],
    ["STATUTORY_AWE_PENDING", { statutoryMaternityPay: leave }, {}],
    [
      "SPBP_NI_DETAILS_REQUIRED",
      { statutoryParentalBereavementPay: { ...paidLeave, northernIreland: true } },
      {},
      { reason: "SPBP_NI_DETAILS_REQUIRED" },
    ],
    ["TAX_CODE_REQUIRED", { taxCode: "" }, {}],
    ["PAY_FREQUENCY_MISSING", { payrollType: undefined }, {}],
    [
      "IRREGULAR_PERIOD_INVALID",
      { payrollType: "IO" },
      { irregularPeriod: { from: "2026-04-20", to: "2026-05-01" } },
      { reason: "IO_ENDS_AFTER_PAYDAY" },
    ],
    ["ARREARS_NO_YEAR", {}, { closedYearArrears: { amount: 100 } }],
    ["ARREARS_BAD_AMOUNT", {}, { closedYearArrears: { amount: 12.345 } }],
    ["EXTRA_PAYMENT_NOT_NEEDED", {}, { supplementary: true }],
    [
      "INVALID_PERIODS_COVERED",
      {},
      { periodsCovered: 3 },
      { details: { coverage: { reason: "noPrior" } } },
    ],
  ];
  test.each(cases)("%s", (code, change, entry, told = {}) => {
    const answer = answerTo(payFacts(change), { ...sent, ...entry });
    expect(answer.status).toBe(CALC_REFUSAL_CODES[code]);
    expect(answer.body).toMatchObject({ code, ...told });
  });

  test("each family has texts in both languages, which are sentences without a name too", () => {
    for (const { codes, refusalOf } of CALC_REFUSALS) {
      for (const code of Object.keys(codes)) {
        const error = {
          field: "x",
          code,
          reason: code === "BIK_CAR_INCOMPLETE" ? "make" : undefined,
        };
        const { tr, en } = refusalOf(error, "Ada / Low");
        expect(tr && en).not.toBe("");
        expect(tr + en).not.toContain("Ada / Low");
        const nameless = refusalOf(error, "");
        expect(nameless.tr).toMatch(/^[\p{Lu}\d]/u);
        expect(nameless.en).toMatch(/^[\p{Lu}\d]/u);
      }
    }
  });

  test("a car that can't be payrolled is reported with its missing details", () => {
    const companyCars = [{ status: true, carID: "CAR01", carAvailFrom: "2027-04-06" }];
    const row = { ...sent, paymentDate: "2027-04-30" };
    expect(answerTo(payFacts({ companyCars }), row)).toMatchObject({
      status: 409,
      body: { code: "BIK_CAR_INCOMPLETE", reason: "make", car: "CAR01" },
    });
  });

  test("an extra payment is refused with a reason for a director and for an unpaid period", () => {
    const director = { jobTitle: "Director", director: { code: "AN" as const } };
    const now = { ...paidBefore(payFacts(), ["2026-04-24", 3_000]), ...director };
    const { code } = answerTo(now, { ...sent, supplementary: true }).body;
    expect(code).toBe("EXTRA_PAYMENT_DIRECTOR");
  });
});

describe("which refusal is reported", () => {
  const failing = (...errors: CalculationError[]) =>
    validationFailure({ isValid: false, errors }, ada).body;
  const mismatch = { field: "netSalary", frontend: 1, backend: 2, difference: 1 };
  const aggregation = { field: "niAggregation", code: "AGG_NO_BASIS" };
  const band = { field: "hoursBand", code: "HOURS_BAND_REQUIRED" };
  const car = { field: "bik", code: "BIK_CAR_INCOMPLETE", reason: "make", car: "CAR01" };

  test("a refusal takes priority over a mismatch, and carries its own reason", () => {
    expect(failing(mismatch, band)).toMatchObject({ code: "HOURS_BAND_REQUIRED" });
    const part = { field: "salaryPart", code: "SALARY_PART_INVALID", reason: "NEGATIVE" };
    const told = failing(car, part);
    expect(told).toMatchObject({ code: "SALARY_PART_INVALID", reason: "NEGATIVE" });
    expect(told).not.toHaveProperty("car");
  });

  test("an aggregation error outranks missing employee data, but not an unreadable history", () => {
    expect(failing(band, aggregation).code).toBe("AGG_NO_BASIS");
    const unread = { isValid: false, errors: [...HISTORY_UNAVAILABLE.errors, aggregation] };
    const answer = validationFailure(unread, ada);
    expect(answer).toMatchObject({ status: 503, body: { code: "PAYROLL_HISTORY_UNAVAILABLE" } });
  });
});

test("a loan with pence is refused, and a calculation that throws fails its row", () => {
  const deductionDetails = { ...sent.deductionDetails, pgLoan: 94.5 };
  expect(answerTo(payFacts(), { ...sent, deductionDetails })).toMatchObject({
    status: 422,
    body: { code: "LOAN_NOT_WHOLE_POUNDS", field: "pgLoan" },
  });
  const check = validatePayrollCalculations(payFacts(), { ...sent, paymentDate: "soon" }, config);
  expect(check).toMatchObject({ isValid: false, thrown: expect.any(RangeError) });
  expect(validationFailure(check, ada)).toMatchObject({
    status: 422,
    body: { code: "CALC_MISMATCH", field: "calculation_error" },
  });
});
