/** An employee for each thing that an FPS can report, paid on two paydays of a tax year. */
import type { Employee, FlexiblePaymentType } from "@quorvex/contracts/employee";
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { WizardEntry } from "./payRunWizard.ts";

/**
 * Returns a table of named situations as plain data; nothing is stored or paid here. Small
 * builders inside `paySituations` make the recurring shapes, and nearly all their dates are formed
 * from `year`, so the same table can be made for several tax years. A situation unfolds in order:
 * the employee's record and benefits, the first payday, the changes in `since`, then the second
 * payday. The dates in the builders are chosen around those two paydays, so moving a payday
 * changes what many situations mean.
 */
type Benefit = Pick<
  EmployeeBenefit,
  "category" | "amount" | "paymentFrequency" | "recurrenceType" | "paidToEmployee"
> & { effectiveDate: Date };

/**
 * Every part is optional. An empty object, as in "nothing special", is an ordinary employee with
 * the default payments.
 */
export interface Situation {
  /**
   * The employee's fields as they stand at the first payday. In "from letter M to letter A" the
   * record has the letter M and a young person's date of birth, and `since` then replaces both.
   */
  record?: Partial<Employee>;
  /**
   * Kept apart from the record because these have a contract type of their own. Company cars and
   * vans aren't among them: they are fields of the employee and go in `record`.
   */
  benefits?: readonly Benefit[];
  /** What the office enters after the first payday. */
  since?: Partial<Employee>;
  /** The payments of the two paydays, by default £3,000 each, and an extra one on the second; null for none. */
  paid?: readonly (WizardEntry | null)[];
}

/**
 * For 2026 these are 30 October and 31 December 2026, in the tax months that begin on 6 October
 * and 6 December. The month between them has no payday, which leaves room for "two months at once"
 * to cover two periods with its second payment. `as const` keeps the result a pair, so both days
 * can be read without a check for undefined.
 */
export const paydaysOf = (year: number) => [`${year}-10-30`, `${year}-12-31`] as const;

/** Average weekly earnings of £600. */
const AWE = {
  num: 60_000,
  den: 1,
  pounds: 600,
  method: "manual",
  eligible: true,
  relevantStart: null,
  relevantEnd: null,
  earningsPence: null,
} as const;

/** The situations of the tax year that starts in this one. */
export function paySituations(year: number): Readonly<Record<string, Situation>> {
  // Wraps employee fields as a whole situation. Where a situation needs more than a record, the
  // result is spread, or its `.record` is taken out and extended, as "salary sacrifice" does.
  const record = (fields: Partial<Employee>): Situation => ({ record: fields });
  // Sets the letter together with the date of birth and workplace that go with it. A new letter
  // needs a fitting date from `BORN`, since the three values are independent arguments and nothing
  // here compares them.
  const letter = (nicCategory: string, born = "1990-02-28", workplacePostcode = "") =>
    record({ nicCategory, dateOfBirth: new Date(born), workplacePostcode });
  // The start on 12 October is after the tax year began and 18 days before the first payday, so
  // that payday is the starter's first. `more` is spread last and can replace the date or the
  // starter type.
  const starter = (starterType: Employee["starterType"], more: Partial<Employee> = {}) =>
    record({ dateStarted: `${year}-10-12`, starterType, ...more });
  // Two weeks from 12 October end on 25 October, before the first payday, so the whole leave lies
  // behind it. With `totalWeeks: 39` the leave lasts until July of the next year and spans both
  // paydays. `more` comes last so that a caller can change the length or add fields of one kind of
  // leave.
  const leave = (more: object = {}) => ({
    status: true,
    startDate: `${year}-10-12`,
    totalWeeks: 2,
    relevantDate: `${year}-10-10`,
    awe: AWE,
    ...more,
  });
  // Returns bare employee fields and not a situation, because it is used in `record` as well as in
  // `since`. Leaving on 16 October comes before the first payday, so a second payment has to be
  // null or marked as made after leaving. The 10 January date is past both paydays and is entered
  // between them.
  const left = (day: string): Partial<Employee> => ({
    leavingDetails: { status: true, dateOfLeaving: new Date(day), reasonForLeaving: "RES" },
  });
  // The salary is zero and there is no second payment, so the pension payment in the record is the
  // only money in the situation. The taxable and the untaxed part are separate amounts and don't
  // include each other: 3,000.55 and 1,000 make 4,000.55 together.
  const flexible = (
    type: FlexiblePaymentType,
    taxablePayment: number,
    nontaxablePayment: number,
  ): Situation => ({
    record: {
      pensionPayee: true,
      flexiblePensionPayments: [{ status: true, type, taxablePayment, nontaxablePayment }],
    },
    paid: [{ salary: 0 }, null],
  });
  // Plans are two-character texts such as "02", not numbers; the leading zero is part of the
  // value.
  const loan = (studentLoanPlan: string) => record({ studentLoan: "yes", studentLoanPlan });
  // Both relief methods use the same 5 and 3 per cent, so the two pension situations differ in
  // nothing but the method. "Salary sacrifice" starts from the net pay record and adds its own
  // flag.
  const pension = (pensionReliefMethod: Employee["pensionReliefMethod"]) =>
    record({ workplacePension: "opt-in", pensionReliefMethod, employeeRate: 5, employerRate: 3 });
  // The two young people's dates move with the year, because fixed ones would grow out of their
  // age group. For 2026, `under25` is born on 1 December 2003 and is 22 on the first payday and 23
  // on the second; `under21` is born on 1 December 2007 and is 18, then 19. Both have a birthday
  // between the paydays without reaching the age in their name. The other dates are fixed: the
  // adult is 36 and the pensioner 76 on the paydays of 2026.
  const BORN = {
    reducedRate: "1961-04-05",
    pensioner: "1950-03-01",
    adult: "1990-02-28",
    under25: `${year - 23}-12-01`,
    under21: `${year - 19}-12-01`,
  };
  // Starts on 6 April, the first day of the tax year, so the benefit is already running at the
  // first payday. The category is left for each use to add. "Money for tools" also sets
  // `paidToEmployee` after the spread; placed before it, the false from here would win.
  const monthly = {
    amount: 50.25,
    paymentFrequency: "monthly",
    recurrenceType: "ongoing",
    paidToEmployee: false,
    effectiveDate: new Date(`${year}-04-06`),
  } as const;
  // One benefit for each situation, so that a difference in the report can be traced to its
  // category.
  const benefit = (category: EmployeeBenefit["category"]): Situation => ({
    benefits: [{ ...monthly, category }],
  });
  // Available from the first day of the tax year and, as it stands here, without an end. "A car
  // that is returned" repeats it in `since` with an end on 10 November, which lies between the
  // paydays: the first payment knows nothing of the return, and the second comes after it. The
  // whole car is spread again there because the list in `since` holds complete cars, not changes
  // to them.
  const car = {
    status: true,
    carID: "AB12 CDE",
    carMake: "Škoda Octavia",
    carFirstRegd: "2024-03-01",
    carCO2: 30,
    carZeroEmissionsMileage: 41,
    carFuelType: "A",
    carPrice: 30_000,
    carAvailFrom: `${year}-04-06`,
    freeFuelProvided: `${year}-04-06`,
  };
  // Takes month and day only, and puts the year in front: for 2026, "10-19" and "10-25" become 19
  // to 25 October 2026, seven days that end before the first payday. Both dates get the same year,
  // so a period that runs into January can't be written this way.
  const covering = (from: string, to: string): WizardEntry => ({
    irregularPeriod: { from: `${year}-${from}`, to: `${year}-${to}` },
  });

  // Pay follows the length of the period: 500 a week and 1,000 a fortnight, then 9,000, 18,000 and
  // 36,000 for three, six and twelve months at 3,000. The longer ones have null for the second
  // payday, since 31 December is still in the quarter that began on 6 October. Situations behind a
  // check on `year` vanish in earlier years, because spreading false adds nothing: 2025 has no
  // loan plan 5, 2026 has it, and the scheme's surplus appears from 2027. Names are keys, so a
  // repeated one would replace the earlier situation.
  return {
    "nothing special": {},

    weekly: { record: { payrollType: "W1" }, paid: [{ salary: 500 }, { salary: 500 }] },
    fortnightly: { record: { payrollType: "W2" }, paid: [{ salary: 1_000 }, { salary: 1_000 }] },
    "every four weeks": record({ payrollType: "W4" }),
    quarterly: { record: { payrollType: "M3" }, paid: [{ salary: 9_000 }, null] },
    "twice a year": { record: { payrollType: "M6" }, paid: [{ salary: 18_000 }, null] },
    "once a year": { record: { payrollType: "MA" }, paid: [{ salary: 36_000 }, null] },
    "when there is work": {
      record: { payrollType: "IR" },
      paid: [covering("10-19", "10-25"), covering("12-14", "12-20")],
    },
    once: { record: { payrollType: "IO" }, paid: [covering("10-19", "10-25"), null] },
    "two months at once": { paid: [{}, { salary: 6_000, periodsCovered: 2 }] },
    "a bonus after the month's pay": {
      paid: [{}, {}, { supplementary: true, salary: 0, additionalFields: { bonus: 500.5 } }],
    },

    "a starter on statement A": starter({ source: "checklist", declaration: "A", letter: "A" }),
    "a starter on statement B with loans": starter(
      { source: "checklist", declaration: "B", letter: "B" },
      { studentLoan: "yes", studentLoanPlan: "01", pgLoan: true, basisNonCumulative: true },
    ),
    "a starter on statement C": starter(
      { source: "checklist", declaration: "C", letter: "C" },
      { taxCode: "BR" },
    ),
    "a starter with a P45": starter(
      { source: "p45", letter: "B" },
      {
        previousEmployment: {
          leavingDate: `${year}-10-02`,
          taxCode: "1257L",
          payToDate: 12_000,
          taxToDate: 1_100.4,
        },
      },
    ),
    "seconded for a year": starter({
      source: "seconded",
      seconded: { stay: "183plus", eea: true },
    }),
    "seconded for a month": starter({ source: "seconded", seconded: { stay: "lt183" } }),
    "seconded now and then": starter({ source: "seconded", seconded: { stay: "inout" } }),
    "a new pensioner": {
      ...starter(
        { source: "pension", pensionBasis: "none" },
        { pensionPayee: true, occPension: { amount: 12_000.6, bereaved: true } },
      ),
      paid: [{ salary: 1_000.05 }, { salary: 1_000.05 }],
    },
    "a leaver": { record: left(`${year}-10-16`), paid: [{}, null] },
    "a leaver who is owed holiday pay": {
      record: left(`${year}-10-16`),
      paid: [{}, { paymentAfterLeaving: { type: "regular" }, salary: 200 }],
    },
    "maternity pay after leaving": {
      record: { ...left(`${year}-10-16`), statutoryMaternityPay: leave({ totalWeeks: 39 }) },
      paid: [{}, { paymentAfterLeaving: { type: "regular" }, salary: 0 }],
    },
    "leaving after the payday": { since: left(`${year + 1}-01-10`) },

    "a director, annual method": record({ jobTitle: "Director", director: { code: "AN" } }),
    "a director, alternative method": record({ jobTitle: "Director", director: { code: "AL" } }),
    "a director since August": record({
      jobTitle: "Director",
      director: { code: "AN", appointedOn: `${year}-08-20` },
    }),

    "letter B": letter("B", BORN.reducedRate),
    "letter C": letter("C", BORN.pensioner),
    "letter D": letter("D", BORN.adult, "TS6 6UD"),
    "letter E": letter("E", BORN.reducedRate, "TS6 6UD"),
    "letter F": letter("F", BORN.adult, "TS6 6UD"),
    "letter H": {
      record: { ...letter("H", BORN.under25).record, apprenticeStart: `${year}-09-01` },
    },
    "letter I": letter("I", BORN.reducedRate, "TS6 6UD"),
    "letter J": letter("J", BORN.adult),
    "letter K": letter("K", BORN.pensioner, "S60 5WG"),
    "letter L": letter("L", BORN.adult, "TS6 6UD"),
    "letter M": letter("M", BORN.under21),
    "letter N": letter("N", BORN.adult, "S60 5WG"),
    "letter S": letter("S", BORN.pensioner, "TS6 6UD"),
    "letter V": letter("V", BORN.adult),
    "no National Insurance": record({ niLiable: false }),
    "letter Z": letter("Z", BORN.under21),
    "from letter M to letter A": {
      ...letter("M", BORN.under21),
      since: { nicCategory: "A", dateOfBirth: new Date(BORN.adult) },
    },

    "student loan plan 2": loan("02"),
    "student loan plan 4": loan("04"),
    ...(year >= 2026 && { "student loan plan 5": loan("05") }),
    "a postgraduate loan": record({ pgLoan: true }),

    Scotland: record({ taxCode: "S1257L" }),
    "Scotland's highest rate": record({ taxCode: "SD3" }),
    Wales: record({ taxCode: "C1257L", basisNonCumulative: true }),
    "a K code": record({ taxCode: "K475" }),
    "a Scottish K code": record({ taxCode: "SK20" }),
    "no tax": record({ taxCode: "NT" }),
    "the emergency code": record({ taxCode: "0T", basisNonCumulative: true }),
    "marriage allowance": record({ taxCode: "1383M" }),
    "a tax refund": { paid: [{ salary: 9_000 }, { salary: 100 }] },

    "maternity pay": record({ statutoryMaternityPay: leave({ totalWeeks: 39 }) }),
    "adoption pay": record({ statutoryAdoptionPay: leave({ totalWeeks: 39 }) }),
    "paternity pay": record({ gender: "male", statutoryPaternityPay: leave() }),
    "shared parental pay": record({
      sharedParentalPay: leave(),
      partnerDetails: { forename: "Zoë", surname: "O’Neill-Łukasiewicz", nino: "AB654321D" },
    }),
    "shared parental pay with initials": record({
      sharedParentalPay: leave(),
      partnerDetails: { initials: "J B", surname: "Low" },
    }),
    "bereavement pay": record({ statutoryParentalBereavementPay: leave() }),
    ...(year >= 2026 && {
      "bereavement pay in Northern Ireland": record({
        statutoryParentalBereavementPay: leave({
          northernIreland: true,
          miscarriage: true,
          workplacePostcodeNI: "BT1 5GS",
        }),
      }),
    }),
    "neonatal care pay": record({ statutoryNeonatalCarePay: leave() }),
    "sick pay": record({
      statutorySickPay: {
        qualifyingDays: [1, 2, 3, 4, 5],
        absences: [{ start: `${year}-10-12`, end: `${year}-10-20`, awe: AWE }],
      },
    }),

    "a company car with fuel": record({ benefits: { cars: [car] } }),
    "a car that is returned": {
      record: { benefits: { cars: [car] } },
      since: { benefits: { cars: [{ ...car, carAvailTo: `${year}-11-10` }] } },
    },
    "a car with accessories and contributions": record({
      benefits: {
        cars: [
          {
            ...car,
            carPriceOfAccs: 500,
            carCapitalContribution: 1_000,
            carPrivateUseContribution: 120,
          },
        ],
      },
    }),
    "medical cover": benefit("medical_insurance"),
    "a gym membership": benefit("gym_membership"),
    vouchers: benefit("vouchers"),
    "money for tools": {
      benefits: [{ ...monthly, category: "tool_allowances", paidToEmployee: true }],
    },
    "a van": record({ companyVans: [{ status: true, vanID: "VAN1", availFrom: `${year}-04-06` }] }),

    "a net pay pension": pension("net_pay"),
    "relief at source": pension("relief_at_source"),
    "salary sacrifice": record({
      ...pension("net_pay").record,
      salarySacrifice: { pension: true },
    }),
    "a trivial commutation lump sum": {
      record: {
        pensionPayee: true,
        trivialCommutationPayments: [
          {
            status: true,
            type: "A",
            amount: 4_000,
            pensionStatus: "uncrystallised",
            taxFreeAmount: 1_000,
          },
          { status: true, type: "B", amount: 900, pensionStatus: "crystallised", taxFreeAmount: 0 },
        ],
      },
      paid: [{ salary: 0 }, null],
    },
    "flexibly accessed pension": flexible("flexiblyAccessingPensionRights", 3_000.55, 1_000),
    "a death benefit": flexible("pensionDeathBenefit", 0, 500),
    "serious ill health": flexible("seriousIllHealthLumpSum", 0, 20_000),
    "an excess lump sum": flexible("pensionCommencementExcessLumpSum", 8_000, 0),
    "a stand-alone lump sum": flexible("standAloneLumpSum", 100, 8_000),
    ...(year >= 2027 && { "a scheme's surplus": flexible("definedBenefitSurplus", 700, 0) }),

    "an off-payroll worker": record({ offPayrollWorker: true }),
    "on strike": { paid: [{ onStrike: true }, {}] },
    "mileage, a loan and a gift to charity": {
      paid: [
        {
          adjustments: {
            nonTaxOrNIC: [{ label: "Mileage", amount: 45.5 }],
            fromNetPay: [{ label: "Season ticket loan", amount: 100 }],
            payrollGiving: 20,
          },
        },
        {},
      ],
    },
    "paid late": { paid: [{ lateReason: "G" }, {}] },
    "nothing earned": { paid: [{ salary: 0 }, {}] },
    "a million": { paid: [{ salary: 1_000_000.01 }, {}] },
    "irregular work": record({ irregularPayment: true }),
    "aggregated earnings": record({ aggregatedEarnings: true }),
    "somebody's estate": record({ paymentToANonIndividual: true, dateOfBirth: null }),

    "a job beside a pension": record({ nicNumber: "AB900001C" }),
    "the pension beside that job": {
      record: { nicNumber: "AB900001C", pensionPayee: true },
      paid: [{ salary: 700 }, { salary: 700 }],
    },

    "an address abroad": record({
      addressAbroad: true,
      fullAddress: "4 Rue de l’Église",
      city: "75001 Paris",
      foreignCountry: "Côte d’Ivoire",
      postcode: "",
    }),
    "no NI number": record({ nicNumber: "unknown", passportNo: "P123456" }),
    "a name with accents and a title": record({
      title: "Dr.",
      firstName: "Zoë-Łucja",
      middleName: "Ní",
      lastName: "D’Árcy",
    }),
    "names and lines of 35 letters": record({
      firstName: "M".repeat(35),
      lastName: "F".repeat(35),
      fullAddress: `${"L".repeat(35)}, ${"L".repeat(35)}, ${"L".repeat(35)}`,
      city: "L".repeat(35),
    }),
    "a new payroll ID": record({
      payrollId: "NEW/1 (b)",
      payrollIdHmrc: { id: "OLD 1", source: "fps", payeRef: "", at: new Date(`${year}-09-01`) },
    }),
  };
}
