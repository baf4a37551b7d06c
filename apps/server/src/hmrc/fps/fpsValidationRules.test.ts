/*
 * Feeds small hand-written objects to validateFPSData and compares the exact texts it returns. The
 * constants make up an FPS without findings, and each test spreads one change over them, so a
 * reported text can only come from that change. Most tests go through check, which varies the
 * employees and keeps the other sections valid.
 */
import { expect, test } from "vitest";
import { validateFPSData } from "./fpsValidationRules.ts";

const address = { line1: "1 High Street", line2: "Leeds" };
/**
 * Holds both forms of zero, a number and formatted text; neither may count as missing.
 */
const payment = { payFreq: "M1", paymentDate: "2026-10-30", taxablePay: 0, taxDeducted: "0.00" };
const niDetails = { niLetter: "A", grossNicsInPd: 0, grossNicsYTD: 0 };
const employee = {
  forename: "Ada",
  surname: "Low",
  nino: "AB123456C",
  address,
  payment,
  niDetails,
};
const employerData = { taxOfficeNumber: "012", taxOfficeReference: "A246" };
const paymentData = { periodEnd: "2027-04-05" };

function check(...employeeData: object[]) {
  return validateFPSData({ employerData, employeeData, paymentData });
}

test("a complete FPS has no findings, and 0 counts as an amount", () => {
  expect(check(employee)).toEqual({ isValid: true, errors: [], warnings: [] });
});

test("the sections are checked also without an employee", () => {
  // "12" is present, so it isn't missing, but it fails the three-digit pattern. That error comes
  // last because the sections are checked before the forms.
  expect(validateFPSData({ employerData: { taxOfficeNumber: "12" } }).errors).toEqual([
    "TaxOfficeReference eksik",
    "En az bir çalışan gerekli",
    "PaymentData bölümü eksik",
    "Geçersiz TaxOfficeNumber formatı",
  ]);
});

test("each missing item of a section is named", () => {
  // An empty object still counts as a section, so its items are named one by one.
  expect(check({ ...employee, niDetails: {} }).errors).toEqual([
    "Employee 1: NILetter eksik",
    "Employee 1: GrossNicsInPd eksik",
    "Employee 1: GrossNicsYTD eksik",
  ]);
});

test("one address line is too few without a NINO, abroad and for a starter", () => {
  const abroad = { line1: "1 Rue Haute", foreignCountry: "France" };
  const starter = { startDate: "2026-10-01" };
  const { errors } = check({ ...employee, nino: "", address: abroad, starter });
  // All three reasons apply at once. The pattern takes the four-digit code from the end of each
  // text, which checks their order without repeating them.
  expect(errors.map((error) => /\(\d{4}\)$/u.exec(error)?.[0])).toEqual([
    "(7823)",
    "(7825)",
    "(7829)",
  ]);
  expect(errors[0]).toBe(
    "Employee 1: NINO yok — en az iki adres satırı gerekli (7823) / No NINO — at least two address lines needed (7823)",
  );
});

// A null amount counts as given and converts to 0, which is in range for taxablePay but below the
// minimum of 1 for periodsCovered.
test.each([
  [{ taxablePay: 1_000_000_000 }, "TaxablePay değeri sınırlar dışında"],
  [{ taxablePay: null }, undefined],
  [{ taxablePay: undefined }, "TaxablePay eksik"],
  [{ periodsCovered: 0 }, "PeriodsCovered değeri sınırlar dışında"],
  [{ periodsCovered: null }, "PeriodsCovered değeri sınırlar dışında"],
  [{ periodsCovered: "99" }, undefined],
  [{ periodsCovered: 100 }, "PeriodsCovered değeri sınırlar dışında"],
  [{ hoursWorked: "F" }, "Geçersiz HoursWorked değeri: F"],
  [{ hoursWorked: 37.5 }, undefined],
  [{ payFreq: "M2" }, "Geçersiz PayFreq değeri: M2"],
])("payment %o of the second employee: %s", (change, text) => {
  // The valid first employee proves that the number in the text is the position in the list.
  const { errors } = check(employee, { ...employee, payment: { ...payment, ...change } });
  expect(errors).toEqual(text === undefined ? [] : [`Employee 2: ${text}`]);
});

test("loans and cars only give warnings", () => {
  const car = {
    make: "Ford",
    firstRegd: "2024-01-01",
    fuel: "A",
    price: 1,
    availFrom: "2027-04-06",
  };
  const cars = [
    { ...car, co2: 90, cashEquiv: 1 },
    { ...car, co2: 0, cashEquiv: 1 },
  ];
  // The payment has neither recovered amount, so both loans are mentioned, yet isValid stays true.
  const starter = { startDate: "2026-10-01", studentLoan: "yes", postgradLoan: "yes" };
  const checked = check({ ...employee, starter, payment: { ...payment, benefits: { cars } } });
  expect(checked).toEqual({
    isValid: true,
    errors: [],
    warnings: [
      "Employee 1: Student loan var ama StudentLoanRecovered eksik",
      "Employee 1: Postgrad loan var ama PostgradLoanRecovered eksik",
      "Employee 1, Car 2: Eksik car benefit bilgileri",
    ],
  });
});
