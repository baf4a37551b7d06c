/** A pay run as plain records, with one person for each thing that an FPS can report. */
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { bikForPayroll } from "@quorvex/rules/benefits/bikForPayroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import type { FpsSources } from "../src/hmrc/fps/fpsJson.ts";
import type { FpsEmployee, FpsPayroll } from "../src/hmrc/fps/fpsEntry.ts";

/**
 * Turns small differences into complete input for an FPS. A `TestPayment` names only what departs
 * from the standard employee; `fpsPayment` lays it over the defaults, and `fpsSources` does so for
 * a list and adds the company, agent and director. `everyKindOfPayment` joins the fixed cases with
 * those that depend on the tax year. A payment's place in the list gives its number, from which
 * its IDs and the default surname and National Insurance number follow, so a case inserted in the
 * middle changes these for all after it.
 */
export interface TestPayment {
  employee?: Partial<FpsEmployee>;
  /**
   * `payment` is left out here because it is merged field by field on its own; one inside
   * `payroll` would be overwritten.
   */
  payroll?: Partial<Omit<FpsPayroll, "payment">>;
  payment?: Partial<FpsPayroll["payment"]>;
}

/**
 * The figures fit seven months of the default payment: 7 × 3000 = 21,000, 7 × 387.45 = 2712.15 and
 * 7 × 156.16 = 1093.12. The three bands also add up to the earnings: 3913 + 3423 + 13,664 =
 * 21,000. Change them together.
 */
const NI_FIGURES = {
  grossEarningsForNICsInPd: 3000,
  grossEarningsForNICsYTD: 21_000,
  atLELYTD: 3913,
  LELtoPTYTD: 3423,
  PTtoUELYTD: 13_664,
  totalEmpNICInPd: 387.45,
  totalEmpNICYTD: 2712.15,
  empeeContribnsInPd: 156.16,
  empeeContribnsYTD: 1093.12,
};

/**
 * Every letter gets the same figures, so an employee with two blocks, such as "M" and "F", has
 * 42,000 of earnings to date between them.
 */
export function niBlock(niLetter: string) {
  return { niLetter, ...NI_FIGURES };
}

function idOf(number: number): string {
  // An ObjectId in text form has 24 hexadecimal digits, and decimal digits are valid ones. Number
  // 1 becomes 23 zeros and a 1.
  return String(number).padStart(24, "0");
}

/** By default, a monthly payment of £3,000 to an employee in Leeds. */
export function fpsPayment(
  payDate: string,
  number: number,
  { employee = {}, payroll = {}, payment = {} }: TestPayment = {},
): { employee: FpsEmployee; payroll: FpsPayroll } {
  // The same ID goes into the employee and into the payroll's `employee`, which joins the two. A
  // case that overrides `_id` in one has to override it in the other.
  const _id = idOf(number);
  // Read before the merge because the period is built from it: a case with only `payFreq: "W4"`
  // also gets a W4 period.
  const payFreq = payment.payFreq ?? "M1";
  // The changes are spread last, so they win, but each spread is shallow: a case that gives
  // `figuresToDate` must state all of it, `taxablePay` and `totalTax` included. Nothing is
  // recalculated from a change. The defaults agree with each other: 3000 − 390.40 tax − 156.16
  // National Insurance = 2453.44, and 7 × 390.40 = 2732.80 tax to date.
  return {
    employee: {
      _id,
      firstName: "Joan",
      lastName: `Baker ${String.fromCodePoint(65 + (number % 26))}`,
      gender: "female",
      dateOfBirth: new Date("1990-02-28"),
      nicNumber: `AB${String(number).padStart(6, "0")}C`,
      fullAddress: "12 High Street",
      city: "Leeds",
      postcode: "ls6 2ab",
      payrollId: `EMP-${number}`,
      ...employee,
    },
    payroll: {
      _id: idOf(number + 1_000_000),
      employee: _id,
      figuresToDate: { taxablePay: 21_000, totalTax: 2732.8 },
      niLetterBlocks: [niBlock("A")],
      ...payroll,
      payment: {
        paymentDate: payDate,
        payFreq,
        period: buildPeriodIdentity(payDate, payFreq),
        periodsCovered: 1,
        hoursWorked: "D",
        taxCode: "1257L",
        basisNonCumulative: false,
        niLiable: true,
        directorYtd: { method: "" },
        taxablePay: 3000,
        taxDeducted: 390.4,
        payAfterStatDedns: 2453.44,
        ...payment,
      },
    },
  };
}

/** By tax year: Northern Ireland's bereavement pay and Plan 5 from 2026-27, itemised benefits from 2027-28. */
function paymentsOfTheYear(payDate: string): TestPayment[] {
  // The UK tax year starts on 6 April, so a pay date of 2026-04-05 still has the start year 2025,
  // and the next day has 2026.
  const { startYear, label } = taxYearOf(payDate);
  const car = {
    carID: "AB12 CDE",
    carMake: "Škoda",
    carFirstRegd: "2024-03-01",
    carCO2: 30,
    carZeroEmissionsMileage: 41,
    carFuelType: "A",
    carPrice: 30_000,
    carAvailFrom: "2025-04-06",
    freeFuelProvided: "2025-04-06",
  };
  // The same `car` object is used here and in `benefits.cars` below, so the calculated benefit and
  // the itemised car can't drift apart.
  const bik = bikForPayroll({
    carRecords: [car],
    vanRecords: [{ vanID: "VAN1", availFrom: "2025-04-06" }],
    payDay: payDate,
    freq: "M1",
    periodNumber: 1,
    otherPeriod: 50,
    bik: config[label]?.bik,
  });
  // A failed calculation comes back as an object with `error`, not as an exception. Throwing here
  // keeps that object from ending up in the payment as its `bik`.
  if (bik && "error" in bik) throw new Error(bik.error);
  // There are two payments in every year, so the length of the run and the numbers in it don't
  // depend on the pay date.
  return [
    {
      payroll: { figuresToDate: { taxablePay: 1, totalTax: 0, benefitsTaxedViaPayrollYTD: 700 } },
      payment: { bik, benefitsTaxedViaPayroll: 100, benefits: { cars: [car] } },
    },
    startYear < 2026
      ? { payment: { spbpYTD: 194.32 } }
      : {
          payment: {
            spbpNIREYTD: 194.32,
            spbpNIRE: { miscarriage: "no", workplacePostcode: "BT1 5GS" },
            studentLoanRecovered: { planType: "05", amount: 82 },
          },
        },
  ];
}

/** One payment for each case, in the order of the run. */
const PAYMENTS: readonly TestPayment[] = [
  // A Scottish starter with a student loan and a postgraduate loan.
  {
    payroll: {
      starter: { startDate: "2025-10-01", startDec: "B", studentLoan: "yes", postgradLoan: "yes" },
      figuresToDate: { taxablePay: 3000, totalTax: 390.4, studentLoansTD: 47, postgradLoansTD: 75 },
    },
    payment: {
      taxCode: "S1257L",
      basisNonCumulative: true,
      studentLoanRecovered: { planType: "04", amount: 47 },
      postgradLoanRecovered: 75,
    },
  },
  // A Welsh leaver with a tax refund.
  {
    payroll: { leavingDetails: { dateOfLeaving: "2025-10-20" } },
    payment: { taxCode: "C1257L", taxDeducted: -120.4 },
  },
  { payment: { directorYtd: { method: "AN", apptWeek: 12 } } },
  { payment: { directorYtd: { method: "AL", apptWeek: null } } },
  // Every statutory payment that exists in all supported tax years.
  {
    employee: {
      partnerDetails: { nino: "ab654321d", forename: "Zoë", surname: "O’Neill" },
      partnerDetailsSent: false,
    },
    payment: { smpYTD: 841.41, sppYTD: 1, sapYTD: 2, shPPYTD: 841.41, spbpYTD: 3, sncpYTD: 4 },
  },
  // Pension contributions under both relief methods, and non-taxable pay.
  {
    payroll: {
      figuresToDate: {
        taxablePay: 20_000,
        totalTax: 2500,
        empeePenContribnsPaidYTD: 700,
        empeePenContribnsNotPaidYTD: 350,
      },
    },
    payment: {
      empeePenContribnsPaid: 100,
      empeePenContribnsNotPaid: 50,
      nonTaxOrNICPmt: 20,
      dednsFromNetPay: 30,
      itemsSubjectToClass1NIC: 40,
      onStrike: true,
      unpaidAbsence: true,
    },
  },
  // One person with both an employment and an occupational pension.
  { employee: { nicNumber: "AB000042C", payrollId: "WORK" } },
  {
    employee: { nicNumber: "AB000042C", payrollId: "PENSION" },
    payroll: {
      niLetterBlocks: [],
      starter: { startDate: "2025-10-01", occPension: { amount: 12_000.6, bereaved: true } },
    },
    payment: {
      occPenInd: true,
      niLiable: false,
      hoursWorked: "E",
      trivialCommutationPayments: [{ type: "A", amount: 1000, taxFreeAmount: 250 }],
      flexibleDrawdown: { type: "pensionDeathBenefit", taxablePayment: 0, nontaxablePayment: 500 },
    },
  },
  { payroll: { offPayrollWorker: true } },
  // A Freeport employee who had another NI letter earlier in the year.
  {
    payroll: { niLetterBlocks: [niBlock("M"), niBlock("F")], workplacePostcode: "TS1 1AA" },
    payment: { lateReason: "G", aggregatedEarnings: "yes" },
  },
  // Seconded from abroad, without a National Insurance number.
  {
    employee: {
      nicNumber: "unknown",
      passportNo: "P123 ",
      addressAbroad: true,
      city: "Abidjan",
      foreignCountry: "Côte  d'Ivoire",
    },
    payroll: { starter: { startDate: "2025-10-01", seconded: { stay: "inout", eea: true } } },
  },
  { payment: { payFreq: "IR" } },
  { employee: { irregularPayment: true }, payment: { payFreq: "IO" } },
  { payment: { payFreq: "W4" } },
  // A payroll ID that HMRC holds in an older form.
  {
    employee: {
      payrollId: "CA2",
      payrollIdHmrc: { id: "CA1", source: "fps", payeRef: "", at: "2025-09-01" },
    },
    payroll: { leavingDetails: { dateOfLeaving: "2025-09-20" } },
    payment: { pmtAfterLeaving: true, taxCode: "0T", basisNonCumulative: true },
  },
];

/**
 * Each result of `fpsSources` holds this same object, so a test that needs another company should
 * pass a copy in `changes` and not alter this one.
 */
const COMPANY = {
  companyType: "private_limited",
  registryType: "agent",
  payeReference1: "123",
  payeReference2: "a246",
  accountOfficeReference: "123PA00012345",
  utrNumber: "2234567890",
  companyEmail: "office@example.com",
  companyTelephone: "+44 113 496 0000",
} as const;

/**
 * Replaced only as a whole, through `agentInfo` in `changes`.
 */
const AGENT = {
  title: "Mr",
  firstName: "Ada",
  lastName: "Owner",
  email: "agent@example.com",
  payeAgentIdCode: "AG-1",
  agentName: "Owner & Co",
  companyFullAddress: "9 New Street, Floor 3",
  companyPostcode: "ls1 4ap",
} as const;

/** The input of `createFPSJSON` for these payments. */
export function fpsSources(
  payDate: string,
  payments: readonly TestPayment[],
  changes: Partial<FpsSources> = {},
): FpsSources {
  // Numbers start at 1: the third payment gets `EMP-3` and AB000003C unless its case says
  // otherwise. The same list and date give the same records again.
  const made = payments.map((payment, index) => fpsPayment(payDate, index + 1, payment));
  const payrolls = made.map(({ payroll }) => payroll);
  // `starterPayrollIds` comes from the payrolls made here, before `changes` applies. Whoever
  // passes other `payrolls` in `changes` must pass matching starter IDs too. Among the fixed
  // cases, the first, eighth and eleventh have a `starter`, so their payroll IDs are in the set.
  return {
    agentInfo: AGENT,
    company: COMPANY,
    companyDirector: { title: "Dr.", firstName: "Mary Ann", lastName: "Low", email: "" },
    payrolls,
    employees: made.map(({ employee }) => employee),
    starterPayrollIds: new Set(
      payrolls.flatMap(({ _id, starter }) => (starter ? [idText(_id)] : [])),
    ),
    ...changes,
  };
}

export function everyKindOfPayment(payDate: string): FpsSources {
  // The cases of the year come last, so the fifteen fixed ones keep their numbers, and these get
  // 16 and 17. The shared AB000042C of the person with two jobs thus meets no default number.
  // Dates written in the fixed cases, such as the start on 2025-10-01, don't move with `payDate`.
  return fpsSources(payDate, [...PAYMENTS, ...paymentsOfTheYear(payDate)]);
}
