/**
 * The staff of a joinery: between them they have every tax regime, the groups of National Insurance letters, each
 * student loan, the kinds of pension relief, benefits, and every statutory payment. The days are those of the tax year
 * that starts in `year`.
 */

export interface Person {
  /** The form of a new employee. */
  form: Readonly<Record<string, unknown>>;
  /** Forms saved after the employee is created, each with the last segment of its route. */
  records?: readonly (readonly [part: string, form: object])[];
  benefits?: readonly object[];
}

const ADDRESS = { fullAddress: "12 Mill Lane", city: "Leeds", postcode: "LS6 2AB" };

/** Paid every month for 30 hours a week or more, and moved here from other payroll software. */
const EMPLOYED = {
  ...ADDRESS,
  payrollType: "M1",
  hoursBand: "D",
  salaryType: "fixed",
  dateStarted: "2021-09-01",
  starter: { source: "existing" },
  taxCode: "1257L",
  nicCategory: "A",
  workplacePension: "opt-out",
};
const PENSION = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 };

function loan(studentLoanPlan: string) {
  return { studentLoan: "yes", studentLoanPlan };
}

/** The employees at the start of the tax year. */
export function staffOf(year: number): readonly Person[] {
  return [
    {
      // The director, whose National Insurance is worked out over the whole year.
      form: {
        ...EMPLOYED,
        payrollId: "1001",
        firstName: "Amara",
        lastName: "Okafor",
        gender: "female",
        dateOfBirth: "1979-03-14",
        nicNumber: "AB100101A",
        jobTitle: "Director",
        director: { code: "AN", appointedOn: "2021-09-01" },
        fixedSalary: 60_000,
        ...PENSION,
      },
      records: [
        [
          "car-benefits",
          {
            carBenefits: {
              carID: "AB24 CDE",
              carMake: "Skoda Octavia",
              carFirstRegd: "2024-03-01",
              carCO2: 120,
              carFuelType: "A",
              carPrice: 28_000,
              carAvailFrom: `${year}-04-06`,
              freeFuelProvided: `${year}-04-06`,
            },
          },
        ],
      ],
      benefits: [{ category: "medical_insurance", amount: 50, effectiveDate: `${year}-04-06` }],
    },
    {
      form: {
        ...EMPLOYED,
        payrollId: "1002",
        firstName: "Tom",
        lastName: "Bailey",
        gender: "male",
        dateOfBirth: "1991-07-02",
        nicNumber: "AB100102A",
        jobTitle: "Joiner",
        fixedSalary: 36_000,
        ...PENSION,
        ...loan("02"),
      },
    },
    {
      // Taxed in Scotland, and on maternity leave from May on.
      form: {
        ...EMPLOYED,
        payrollId: "1003",
        firstName: "Isla",
        lastName: "MacLeod",
        gender: "female",
        dateOfBirth: "1994-11-20",
        nicNumber: "AB100103A",
        jobTitle: "Estimator",
        fixedSalary: 33_000,
        taxCode: "S1257L",
        ...PENSION,
        ...loan("04"),
      },
      records: [
        [
          "statutory-maternity-pay",
          {
            statutoryMaternityPay: {
              status: true,
              startDate: `${year}-05-11`,
              totalWeeks: 39,
              relevantDate: `${year}-06-15`,
              manualAwe: 634.62,
            },
          },
        ],
      ],
    },
    {
      // Taxed in Wales; a veteran in his first civilian job; paternity leave in April.
      form: {
        ...EMPLOYED,
        payrollId: "1004",
        firstName: "Rhys",
        lastName: "Evans",
        gender: "male",
        dateOfBirth: "1990-02-08",
        nicNumber: "AB100104A",
        jobTitle: "Fitter",
        fixedSalary: 30_000,
        taxCode: "C1257L",
        nicCategory: "V",
        pgLoan: true,
        ...PENSION,
      },
      records: [
        [
          "statutory-paternity-pay",
          {
            statutoryPaternityPay: {
              status: true,
              startDate: `${year}-04-20`,
              totalWeeks: 2,
              relevantDate: `${year}-04-13`,
              manualAwe: 576.92,
            },
          },
        ],
      ],
    },
    {
      // Over State Pension age, with a pension that is taxed through a K code.
      form: {
        ...EMPLOYED,
        payrollId: "1005",
        firstName: "Margaret",
        lastName: "Firth",
        gender: "female",
        dateOfBirth: "1956-01-30",
        nicNumber: "AB100105A",
        jobTitle: "Bookkeeper",
        fixedSalary: 18_000,
        hoursBand: "B",
        taxCode: "K120",
        nicCategory: "C",
      },
      benefits: [{ category: "gym_membership", amount: 30, effectiveDate: `${year}-04-06` }],
    },
    {
      // Still has a married woman's reduced rate. Ill for a week in April.
      form: {
        ...EMPLOYED,
        payrollId: "1006",
        firstName: "Susan",
        lastName: "Clarke",
        gender: "female",
        dateOfBirth: "1961-01-15",
        nicNumber: "AB100106A",
        jobTitle: "Office manager",
        fixedSalary: 27_600,
        nicCategory: "B",
        ...PENSION,
        pensionReliefMethod: "relief_at_source",
      },
      records: [
        [
          "statutory-sick-pay",
          {
            statutorySickPay: {
              absences: [{ start: `${year}-04-13`, end: `${year}-04-17`, manualAwe: 530.77 }],
            },
          },
        ],
      ],
      benefits: [
        {
          category: "vouchers",
          amount: 240,
          paymentFrequency: "annual",
          effectiveDate: `${year}-04-06`,
        },
      ],
    },
    {
      // An apprentice under 25, paid by the hour, with money for tools. His child needs neonatal care in May.
      form: {
        ...EMPLOYED,
        payrollId: "1007",
        firstName: "Jack",
        lastName: "Turner",
        gender: "male",
        dateOfBirth: `${year - 23}-10-05`,
        nicNumber: "AB100107A",
        jobTitle: "Apprentice joiner",
        salaryType: "hourly",
        hourlyPrice: 13.1,
        hoursTotal: 150,
        dateStarted: `${year - 1}-09-01`,
        apprenticeStart: `${year - 1}-09-01`,
        nicCategory: "H",
      },
      records: [
        [
          "statutory-neonatal-care-pay",
          {
            statutoryNeonatalCarePay: {
              status: true,
              startDate: `${year}-05-18`,
              totalWeeks: 2,
              relevantDate: `${year}-05-04`,
              manualAwe: 453.46,
            },
          },
        ],
      ],
      benefits: [{ category: "tool_allowances", amount: 25, effectiveDate: `${year}-04-06` }],
    },
    {
      // Under 21, on a non-cumulative (month 1) tax code.
      form: {
        ...EMPLOYED,
        payrollId: "1008",
        firstName: "Ella",
        lastName: "Shaw",
        gender: "female",
        dateOfBirth: `${year - 19}-12-11`,
        nicNumber: "AB100108A",
        jobTitle: "Workshop assistant",
        salaryType: "hourly",
        hourlyPrice: 12.21,
        hoursTotal: 130,
        hoursBand: "C",
        dateStarted: `${year - 1}-09-01`,
        basisNonCumulative: true,
        nicCategory: "M",
      },
    },
    {
      // Pays full National Insurance in another job. Takes shared parental leave.
      form: {
        ...EMPLOYED,
        payrollId: "1009",
        firstName: "Omar",
        lastName: "Khan",
        gender: "male",
        dateOfBirth: "1988-06-25",
        nicNumber: "AB100109A",
        jobTitle: "Designer",
        fixedSalary: 29_400,
        hoursBand: "C",
        taxCode: "BR",
        nicCategory: "J",
        ...loan("01"),
      },
      records: [
        [
          "partner-details",
          {
            partnerDetails: { forename: "Leila", surname: "Khan", nino: "AB200109A" },
            sharedParentalPay: {
              status: true,
              startDate: `${year}-05-04`,
              totalWeeks: 4,
              relevantDate: `${year}-01-12`,
              manualAwe: 565.38,
            },
          },
        ],
      ],
    },
    {
      // Works in a freeport. Adopts a child in June.
      form: {
        ...EMPLOYED,
        payrollId: "1010",
        firstName: "Chloe",
        lastName: "Adams",
        gender: "female",
        dateOfBirth: "1986-08-17",
        nicNumber: "AB100110A",
        jobTitle: "Site manager",
        fixedSalary: 24_000,
        nicCategory: "F",
        workplacePostcode: "DN31 3SW",
        ...PENSION,
      },
      records: [
        [
          "statutory-adoption-pay",
          {
            statutoryAdoptionPay: {
              status: true,
              startDate: `${year}-06-08`,
              totalWeeks: 39,
              relevantDate: `${year}-04-01`,
              manualAwe: 461.54,
            },
          },
        ],
      ],
    },
    {
      // Works in an investment zone. Parental bereavement leave in May; leaves in June.
      form: {
        ...EMPLOYED,
        payrollId: "1011",
        firstName: "Daniel",
        lastName: "Price",
        gender: "male",
        dateOfBirth: "1984-04-09",
        nicNumber: "AB100111A",
        jobTitle: "Driver",
        fixedSalary: 31_200,
        nicCategory: "N",
        workplacePostcode: "S60 5WG",
        // Plan 5 is collected from April 2026 on.
        ...loan(year < 2026 ? "01" : "05"),
      },
      records: [
        ["company-vans", { vans: [{ vanID: "Transit", availFrom: `${year}-04-06` }] }],
        [
          "statutory-parental-bereavement-pay",
          {
            statutoryParentalBereavementPay: {
              status: true,
              startDate: `${year}-05-11`,
              totalWeeks: 2,
              relevantDate: `${year}-05-09`,
              manualAwe: 600,
            },
          },
        ],
      ],
    },
  ];
}

/** Starts in May, with a P45 from the previous employer. */
export function starterOf(year: number): Person {
  return {
    form: {
      ...EMPLOYED,
      payrollIdMode: "auto",
      firstName: "Priya",
      lastName: "Nair",
      gender: "female",
      dateOfBirth: "1997-09-03",
      nicNumber: "AB100112A",
      jobTitle: "Joiner",
      fixedSalary: 31_800,
      dateStarted: `${year}-05-11`,
      starter: {
        source: "p45",
        p45: {
          leavingDate: `${year}-04-30`,
          taxCode: "1257L",
          payToDate: 2_400,
          taxToDate: 270.2,
          studentLoanContinue: true,
        },
      },
      ...PENSION,
      ...loan("02"),
    },
  };
}

/** The employee who leaves in June, and the leaver form. */
export function leaverOf(year: number) {
  return {
    payrollId: "1011",
    form: { dateOfLeaving: `${year}-06-19`, reasonForLeaving: "RES" },
  };
}

/** Works for the bureau itself. Only an accounting manager can become a team member. */
export const BUREAU_CLERK: Person = {
  form: {
    ...EMPLOYED,
    payrollId: "2001",
    firstName: "Nadia",
    lastName: "Shah",
    gender: "female",
    dateOfBirth: "1992-06-18",
    nicNumber: "AB100201A",
    jobTitle: "Payroll clerk",
    role: "accountingManager",
    fixedSalary: 29_400,
  },
};
