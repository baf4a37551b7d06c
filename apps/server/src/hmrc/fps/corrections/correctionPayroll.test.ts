import { bikForPayroll } from "@quorvex/rules/benefits/bikForPayroll";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { expect, test } from "vitest";
import { fpsPayment, niBlock } from "../../../../test/fpsRun.ts";
import { buildCorrectionDoc, type StoredPayroll } from "./correctionPayroll.ts";

const LINKS = {
  arrears: { amount: 2000, tax: 558.2, newPayToDate: 27_000, newTaxToDate: 3058.2 },
  sourcePayrollId: "b".repeat(24),
  batchKey: "arrears_27-28_1",
};

function marchPayroll(): StoredPayroll {
  const bik = bikForPayroll({
    vanRecords: [{ vanID: "VAN1", availFrom: "2027-04-06" }],
    payDay: "2028-03-31",
    freq: "M1",
    periodNumber: 12,
    bik: config["27-28"]?.bik,
  });
  const { payroll } = fpsPayment("2028-03-31", 1, {
    payroll: {
      figuresToDate: { taxablePay: 25_000, totalTax: 2500, studentLoansTD: 90 },
      niLetterBlocks: [niBlock("A")],
    },
    payment: {
      bik,
      studentLoanRecovered: { planType: "02", amount: 15 },
      empeePenContribnsPaid: 100,
      smpYTD: 841.41,
      payIdSent: "CY1",
      yearFigures: { studentLoan: { rate: 0.09 } },
      hourLines: [{ kind: "basic" }],
      overtimeHours: 6,
      benefitLines: [{ id: "gym", period: 50 }],
    } as never,
  });
  return {
    ...payroll,
    __v: 0,
    createdAt: "2028-03-20",
    grossSalary: 3000,
    netSalary: 2453.44,
    additions: { bonus: 10 },
    hmrc: { submitted: true },
    payslipHtml: "<p>",
    publishedAt: "2028-03-31",
    notes: "paid",
  } as never;
}

test("a correction pays nothing and carries the corrected year to date", () => {
  const base = marchPayroll();
  const before = structuredClone(base);
  const correction = buildCorrectionDoc(base, LINKS);
  expect(correction).toMatchObject({
    payment: {
      paymentDate: "2028-03-31",
      period: { number: 12 },
      taxCode: "1257L",
      taxablePay: 0,
      taxDeducted: 0,
      payAfterStatDedns: 0,
      smpYTD: 841.41,
      hoursWorked: "D",
      studentLoanRecovered: { planType: "02", amount: 0 },
      lateReason: "H",
      periodsCovered: 1,
      priorPayrollId: base._id,
      payIdForYear: "CY1",
      ytdCorrection: { reason: "closedYearArrears", amount: 2000, tax: 558.2 },
      bik: { vans: { period: 0, ytd: base.payment.bik?.vans.ytd }, total: { period: 0 } },
    },
    figuresToDate: { taxablePay: 27_000, totalTax: 3058.2, studentLoansTD: 90 },
    niLetterBlocks: [{ grossEarningsForNICsInPd: 0, grossEarningsForNICsYTD: 21_000 }],
    deductions: { incomeTax: 0 },
    additions: {},
    grossSalary: 0,
    netSalary: 0,
    multiPayrollId: LINKS.batchKey,
    status: "processing",
  });
  expect(base).toEqual(before);
});

test("it copies no fields specific to the original payment or its submission", () => {
  const correction = buildCorrectionDoc(marchPayroll(), LINKS);
  expect(Object.keys(correction)).not.toEqual(
    expect.arrayContaining([
      expect.stringMatching(/^(?:_id|__v|createdAt|hmrc|payslipHtml|notes|publishedAt)$/u),
    ]),
  );
  expect(Object.keys(correction.payment)).not.toEqual(
    expect.arrayContaining([
      expect.stringMatching(
        /^(?:empeePenContribnsPaid|payIdSent|yearFigures|hourLines|overtimeHours|benefitLines)$/u,
      ),
    ]),
  );
});
