/*
 * Runs bikForPayroll on made-up payments of 2027-28 and compares the resulting summaries, and the
 * FPS group that fpsBenefitsV2 builds from them, with figures worked out by hand. The helper pay
 * makes one payment and throws if it is refused, while payMonths feeds each summary into the next
 * payment, so that year-to-date amounts, catch-ups and amendments build up as in a real year.
 * Tests of refusals call bikForPayroll without that helper, to see the error itself. The records
 * at the top are shared, so tests change them by spreading them into new objects.
 */
import type { BikSummary } from "@quorvex/contracts/benefitInKind";
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { payCar } from "../../test/payFacts.ts";
import { addDays } from "../calendar/days.ts";
import { periodNumber } from "../calendar/payPeriods.ts";
import { taxMonthStart } from "../calendar/taxCalendar.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { type BikPayment, bikForPayroll, class1A } from "./bikForPayroll.ts";
import { fpsBenefitsV2 } from "./fpsBenefits.ts";
import type { MedicalRecord } from "./medicalCover.ts";

const { bik } = getConfig("27-28", config);
// Stops the run at once if the rates are gone, and narrows the type for class1A, which doesn't
// take null.
if (!bik) throw new Error("2027-28 has no benefit rates");

/**
 * Over the full year this car is worth 9,000, or 750 a month. The fuel below adds 8,760 (730 a
 * month), the van 4,170 (347.50) and the policy 1,200 (100). Most expected figures start from
 * these.
 */
const car = payCar();
const fuel: CompanyCar = { freeFuelProvided: "2027-04-06" };
const van: CompanyVan = { status: true, vanID: "VAN 1", availFrom: "2027-04-06" };
const policy: MedicalRecord = {
  category: "medical_insurance",
  amount: 100,
  paymentFrequency: "monthly",
  effectiveDate: "2027-04-06",
  endDate: null,
  includeInPayroll: true,
};

/**
 * The helper pay fills in the three omitted fields; the frequency can still be given, as the
 * irregular payments do.
 */
type Payment = Omit<Partial<BikPayment>, "payDay" | "prior" | "bik">;

/** The payday of a tax month of 2027-28. */
const payDayOf = (month: number): Day => addDays(taxMonthStart(2027, month), 21);

/**
 * Without a summary before it, the payment starts with nothing taxed to date, whatever its month.
 */
function pay(month: number, payment: Payment, before?: BikSummary | null): BikSummary {
  const payDay = payDayOf(month);
  const number = periodNumber(payDay, "M1");
  const prior = before ? { payment: { bik: before } } : null;
  // The payment is spread after these values, so its own freq replaces the monthly one. The period
  // number stays that of the tax month.
  const place = { payDay, freq: "M1", periodNumber: number, prior, bik } as const;
  const summary = bikForPayroll({ ...place, ...payment });
  if (summary === null || "error" in summary) throw new Error(JSON.stringify(summary));
  return summary;
}

/** Monthly payments from April on, each continuing the one before. */
function payMonths(payments: readonly Payment[]): BikSummary[] {
  const summaries: BikSummary[] = [];
  for (const payment of payments) {
    // The number of summaries so far gives the tax month, so the first payment is April's and has
    // no summary before it.
    summaries.push(pay(summaries.length + 1, payment, summaries.at(-1)));
  }
  return summaries;
}

const months = (count: number, payment: Payment): Payment[] =>
  Array.from({ length: count }, () => payment);

test("Class 1A is rounded as NICs are, up and down alike", () => {
  // At 15%, 11.54 gives 1.731, so 1.73, and 15.11 gives 2.2665, so 2.27 whichever way the money
  // goes.
  expect([50, 11.54, -15.11, 0].map((amount) => class1A(amount, bik))).toEqual([
    7.5, 1.73, -2.27, 0,
  ]);
});

describe("a payment's summary", () => {
  test("is null before payrolling is mandatory, and all zero without benefits", () => {
    const earlier = getConfig("26-27", config).bik;
    const payment = { payDay: "2026-04-27", freq: "M1", periodNumber: 1 } as const;
    // The car has a value, so the null comes from the year and not from a lack of benefits.
    expect(bikForPayroll({ ...payment, carRecords: [car], bik: earlier })).toBeNull();
    const nothing = pay(1, {});
    expect(nothing.total).toEqual({ period: 0, ytd: 0 });
    expect(nothing.class1A).toEqual({ period: 0, ytd: 0 });
    // A summary of zeros still exists for the next payment to continue from, but the FPS gets no
    // group.
    expect(fpsBenefitsV2(nothing)).toBeNull();
  });

  test("excludes the other benefits from its taxable amount, but charges Class 1A on them", () => {
    const all = {
      carRecords: [{ ...car, ...fuel }],
      vanRecords: [van],
      medicalRecords: [policy],
      otherPeriod: 50,
    };
    // The three sums are taken out by name, and what is left are the groups and Class 1A.
    const { carsVansPeriod, taxablePeriod, total, ...summary } = pay(1, all);
    expect(summary.cars).toMatchObject({ annual: 9_000, period: 750 });
    expect(summary.carFuel).toMatchObject({ annual: 8_760, period: 730 });
    expect(summary.vans).toMatchObject({ annual: 4_170, period: 347.5, count: 1 });
    expect(summary.medical).toMatchObject({ period: 100, costToEmployer: 1_200 });
    // 750 + 730 + 347.50 is 1,827.50; the policy's 100 makes 1,927.50 and the other 50 makes
    // 1,977.50.
    expect([carsVansPeriod, taxablePeriod, total.period]).toEqual([1_827.5, 1_927.5, 1_977.5]);
    // 15% of 1,977.50 is 296.625, and the half penny is dropped.
    expect(summary.class1A.period).toBe(296.62);
  });

  test("no Class 1A is due on vouchers", () => {
    // Vouchers are part of the other benefits and of the total, and are taken off again before
    // Class 1A is worked out: 50 - 50 leaves 0.
    const { other, total, class1A: due } = pay(1, { voucherPeriod: 50 });
    expect(other).toMatchObject({ period: 50, ytd: 50, vouchers: 50 });
    expect([total.period, due.period]).toEqual([50, 0]);
  });

  test("a new tax year starts from nothing", () => {
    // Just the year is changed. A summary whose taxYearStart differs from the payday's year is
    // ignored, so its amounts don't count as taxed already.
    const lastYear = { ...pay(12, { carRecords: [car] }), taxYearStart: 2026 };
    expect(pay(1, { carRecords: [car] }, lastYear).cars.ytd).toBe(750);
  });
});

describe("through the year", () => {
  test("a price increase is caught up in later payments and reported once", () => {
    const dearer = { ...car, carPrice: 36_000 };
    const year = payMonths([
      ...months(3, { carRecords: [car] }),
      ...months(9, { carRecords: [dearer] }),
    ]);
    // Three payments of 750 leave 10,800 - 2,250 = 8,550 for the nine that remain, which is 950
    // each.
    expect(year[3]?.cars).toMatchObject({ annual: 10_800, period: 950 });
    // Index 3 is July, the first payment with the new price. The next line makes sure that no
    // later month repeats the amendment.
    expect(year.map(({ cars }) => cars.list[0]?.amendment).indexOf(true)).toBe(3);
    expect(year.filter(({ cars }) => cars.list[0]?.amendment)).toHaveLength(1);
    expect(year.at(-1)?.cars.ytd).toBe(10_800);
  });

  test("an extra payment in a paid period adds nothing", () => {
    const [, may] = payMonths(months(2, { carRecords: [car], otherPeriod: 20 }));
    // The same benefits are passed in again, so the zeros come from extraRow and not from empty
    // input.
    const extra = pay(2, { carRecords: [car], otherPeriod: 20, extraRow: true }, may);
    expect(extra.total).toEqual({ period: 0, ytd: may?.total.ytd });
    // The year-to-date figures are still sent. Class 1A is 15% of 770 in both months, 115.50
    // twice.
    expect(fpsBenefitsV2(extra)).toEqual({
      cars: { list: [], cashEquivYTD: 1_500 },
      other: { ytd: 40 },
      class1A: { ytd: 231 },
    });
  });

  test("a leaver's final payroll takes the rest up to the leaving day", () => {
    const leaver = { carRecords: [{ ...car, ...fuel }], final: true, leavingDay: "2027-06-30" };
    const june = payMonths([...months(2, { carRecords: [{ ...car, ...fuel }] }), leaver]).at(-1);
    // 6 April to 30 June is 86 of the year's 366 days: 9,000 × 86 / 366 is 2,114.75, cut to whole
    // pounds. The fuel's 2,058.36 becomes 2,058 in the same way.
    expect(june?.cars).toMatchObject({ annual: 2_114, ytd: 2_114 });
    expect(june?.carFuel.ytd).toBe(2_058);
    // The leaving day becomes the end of both the car and its fuel. As the car was listed without
    // an end before, that is an amendment.
    expect(june?.cars.list[0]).toMatchObject({
      availTo: "2027-06-30",
      freeFuel: { withdrawn: "2027-06-30" },
      amendment: true,
    });
  });

  test("a starter's vehicles and cover count from the first day of the job, premiums whole", () => {
    // A yearly premium is a cost already paid, so it keeps its 600 below where the monthly policy
    // counts from the start of the job.
    const premium: MedicalRecord = { ...policy, amount: 600, paymentFrequency: "annual" };
    const entered = {
      carRecords: [{ ...car, ...fuel }],
      vanRecords: [{ ...van, fuelProvided: "2027-04-06" }],
      medicalRecords: [policy],
    };
    const started = { ...entered, employmentStart: "2027-10-06" };
    const october = pay(7, started);
    // The half of the year that is left, in six payments.
    expect(october).toMatchObject({
      cars: {
        annual: 4_500,
        period: 750,
        list: [{ availFrom: "2027-10-06", freeFuel: { provided: "2027-10-06" } }],
      },
      carFuel: { annual: 4_380, period: 730 },
      vans: { annual: 2_085, period: 347.5 },
      vanFuel: { annual: 399, period: 66.5 },
      medical: { annual: 600, period: 100 },
    });
    expect(pay(7, { ...started, medicalRecords: [premium] }).medical.annual).toBe(600);
    // A job that began before the tax year changes nothing, because the first day counts only when
    // it is after 6 April.
    expect(pay(7, { ...entered, employmentStart: "2020-01-06" })).toEqual(pay(7, entered));
    // A first day that is corrected later gives back what was taxed for the days before it.
    const corrected = pay(2, { ...entered, employmentStart: "2027-05-06" }, pay(1, entered));
    // From 6 May, 336 of 366 days are left: 8,262 for the year. April took 750, so 7,512 is spread
    // over eleven payments, and 682.909 is cut to 682.90.
    expect(corrected.cars).toMatchObject({ annual: 8_262, period: 682.9, ytd: 1_432.9 });
    // A car that was given back before the job began isn't the employee's.
    const earlier = { ...car, status: false, carAvailTo: "2027-09-30" };
    expect(pay(7, { ...started, carRecords: [earlier] }).cars).toMatchObject({
      annual: 0,
      list: [],
    });
  });

  test("an over-payrolled car that ended is corrected to its value by the end of the year", () => {
    const ended = { carRecords: [{ ...car, status: false, carAvailTo: "2027-06-30" }] };
    // Three payments have taxed 2,250, but the car is worth 2,114 once its end is known. The
    // surplus of 136 goes back over nine payments, at 15.11 each.
    const year = payMonths([...months(3, { carRecords: [car] }), ...months(9, ended)]);
    const july = year[3] && fpsBenefitsV2(year[3]);
    expect(july).toMatchObject({
      cars: {
        list: [{ id: "CAR01", amendment: "yes", availTo: "2027-06-30", cashEquiv: 2_114 }],
        cashEquiv: -15.11,
        cashEquivYTD: 2_234.89,
      },
      class1A: { period: -2.27 },
      periodTotal: -15.11,
    });
    const august = year[4] && fpsBenefitsV2(year[4]);
    // The end date was reported in July, so August lists the car without an amendment while the
    // refund goes on.
    expect(august?.cars).toMatchObject({ list: [{ amendment: "no" }], cashEquiv: -15.11 });
    // Eight refunds of 15.11 make 120.88, and the last payment gives back the 15.12 that is left
    // of the 136.
    expect(year.at(-1)?.cars).toMatchObject({ period: -15.12, ytd: 2_114 });
  });

  test("a removed car is still listed with its amount, even after payments with no share", () => {
    const [april] = payMonths([{ carRecords: [car] }]);
    // This payment has no car records and no share. The car must survive it in the summary, or May
    // couldn't list it.
    const extra = pay(1, { extraRow: true }, april);
    const may = pay(2, {}, extra);
    // April's 750 goes back over eleven payments, 68.18 in May.
    expect(may.cars).toMatchObject({ period: -68.18, list: [{ id: "CAR01", amendment: false }] });
    expect(fpsBenefitsV2(may)?.cars?.list).toHaveLength(1);
    const march = pay(12, {}, may);
    // Skipping to the last period returns the remaining 681.82 at once. The mark reportedInYear
    // keeps the group on the FPS although its total is now zero.
    expect(march.cars).toMatchObject({ period: -681.82, ytd: 0, reportedInYear: true });
    expect(march.class1A.ytd).toBe(0);
    expect(fpsBenefitsV2(march)?.cars).toMatchObject({ cashEquivYTD: 0, cashEquiv: -681.82 });
  });

  // The last column maps a tax month to its expected share. The premium that starts on 1 July
  // misses June's payday on the 27th, so nine payments share 1,200. Shares are cut to the penny,
  // and by month 10 the lost fractions have added up: 400.02 over three is 133.34.
  test.each<[string, Partial<MedicalRecord>, Record<number, number>]>([
    ["a monthly policy", {}, { 1: 100, 12: 100 }],
    ["a policy from October", { effectiveDate: "2027-10-06" }, { 6: 0, 7: 100, 12: 100 }],
    [
      "a yearly premium from July",
      { amount: 1_200, paymentFrequency: "annual", effectiveDate: "2027-07-01" },
      { 3: 0, 4: 133.33, 9: 133.33, 10: 133.34, 12: 133.34 },
    ],
  ])("%s", (_name, change, shares) => {
    const year = payMonths(months(12, { medicalRecords: [{ ...policy, ...change }] }));
    // Object.entries gives the months as text, and month 1 is at index 0.
    for (const [month, share] of Object.entries(shares)) {
      expect(year[Number(month) - 1]?.medical.period).toBe(share);
    }
  });
});

// The yearly premium is due in full, so 900 remains after three payments. The monthly policy stops
// on the leaving day: 111 of 366 days of 1,200 is 363.93, which leaves 63.93.
test.each([
  ["annual", 1_200, 900],
  ["monthly", 100, 63.93],
] as const)("a leaver's %s policy", (paymentFrequency, amount, lastShare) => {
  const medicalRecords = [{ ...policy, paymentFrequency, amount }];
  const leaver = { medicalRecords, final: true, leavingDay: "2027-07-25" };
  const july = payMonths([...months(3, { medicalRecords }), leaver]).at(-1);
  expect(july?.medical).toMatchObject({ period: lastShare, ytd: 300 + lastShare });
});

test("two cars in turn have no more than a year of fuel", () => {
  const first = { ...car, ...fuel, status: false, carAvailTo: "2027-06-30" };
  const second = { ...car, ...fuel, carID: "CAR02", carAvailFrom: "2027-07-01" };
  // The cars have 86 and 280 days. Their fuel is cut to whole pounds separately, 2,058 + 6,701, so
  // the sum is one pound below the full 8,760.
  expect(pay(4, { carRecords: [first, second] }).carFuel.annual).toBe(8_759);
});

test("an irregular payment takes the days since the last payday", () => {
  // May's payday is the 27th, so the payment covers 1 to 27 May.
  const irregular = { carRecords: [car], freq: "IR", lastPayDay: "2027-04-30" } as const;
  // 27 of 366 days
  expect(pay(2, irregular).cars.period).toBe(663.93);
});

test("irregular payments tax the whole value of benefits that last only part of the year", () => {
  const winter = { carAvailFrom: "2027-10-06", carAvailTo: "2028-01-31" };
  const carRecords = [{ ...car, ...fuel, ...winter }];
  const medicalRecords = [
    { ...policy, effectiveDate: winter.carAvailFrom, endDate: winter.carAvailTo },
  ];
  const irregular = { carRecords, medicalRecords, freq: "IR" } as const;
  // The payday of the month before is passed as the last one, so no day is taxed twice or left
  // out. The eleventh payday is 27 February, after the benefits ended on 31 January, so that
  // payment takes the whole balance.
  const year = payMonths(
    Array.from({ length: 11 }, (_, month) => ({ ...irregular, lastPayDay: payDayOf(month) })),
  );
  // 22 of the car's 118 days.
  expect(year[6]?.cars).toMatchObject({ annual: 2_901, period: 540.86 });
  // Whatever the shares were rounded to, the year-to-date amount must end up equal to the yearly
  // value.
  for (const group of ["cars", "carFuel", "medical"] as const) {
    expect(year.at(-1)?.[group].ytd).toBe(year.at(-1)?.[group].annual);
  }
});

describe("what the FPS needs of a vehicle", () => {
  // Returns the result as it is, because pay would throw on the errors that are expected here.
  const problemWith = (payment: Payment): unknown =>
    bikForPayroll({ payDay: payDayOf(1), freq: "M1", periodNumber: 1, bik, ...payment });

  // A single change is made to a complete car, so the reason can't come from another item. Without
  // a start date the car still counts as available in the year.
  test.each<[string, CompanyCar]>([
    ["make", { carMake: "???" }],
    ["firstRegd", { carFirstRegd: null }],
    ["id", { carID: " " }],
    ["price", { carPrice: 0 }],
    ["co2", { carCO2: 120.5 }],
    ["availFrom", { carAvailFrom: null }],
    ["availTo", { status: false }],
  ])("a car without %s is refused", (reason, change) => {
    expect(problemWith({ carRecords: [{ ...car, ...change }] })).toMatchObject({
      error: "BIK_CAR_INCOMPLETE",
      reason,
    });
  });

  test("cars outside the tax year are not looked at", () => {
    // This car has nothing but its dates, which would be refused if it were available in the year.
    const gone = { carAvailFrom: "2024-05-01", carAvailTo: "2025-01-31" };
    expect(problemWith({ carRecords: [gone] })).toMatchObject({ cars: { list: [] } });
    // The car arrives after the payday of 27 April, so it is checked but has no value and isn't
    // listed yet.
    const later = { ...car, carAvailFrom: "2027-06-01" };
    expect(problemWith({ carRecords: [later] })).toMatchObject({ cars: { annual: 0, list: [] } });
  });

  test("old cars, too many of them and a van without an end are refused", () => {
    // The CO2 figure is left out to show that an old car is refused for its age and not as
    // incomplete.
    const old = { ...car, carFirstRegd: "1997-12-31", carCO2: undefined };
    expect(problemWith({ carRecords: [old] })).toEqual({
      error: "BIK_CAR_UNSUPPORTED",
      car: "CAR01",
    });
    // The IDs differ and the cars are complete, so the number of cars is the one thing wrong.
    const many = Array.from({ length: 16 }, (_, index) => ({ ...car, carID: `CAR${index}` }));
    expect(problemWith({ carRecords: many })).toEqual({ error: "BIK_CARS_TOO_MANY", count: 16 });
    expect(problemWith({ vanRecords: [{ ...van, status: false }] })).toEqual({
      error: "BIK_VAN_INCOMPLETE",
      reason: "availTo",
      car: "VAN 1",
    });
  });
});

test("a total from previous software is refused without an estimate of its parts", () => {
  const prior = { opening: true, figuresToDate: { benefitsTaxedViaPayrollYTD: 600 } };
  const payment = { payDay: payDayOf(6), freq: "M1", periodNumber: 6, bik, prior } as const;
  expect(bikForPayroll(payment)).toEqual({ error: "BIK_OPENING_UNKNOWN" });
  // An opening of null gets through where a missing one doesn't: the check looks for undefined.
  expect(bikForPayroll({ ...payment, opening: null })).toMatchObject({ taxYearStart: 2027 });
});

describe("the Benefits group of the FPS", () => {
  const reported = (payment: Payment) => fpsBenefitsV2(pay(1, payment));

  test("describes a car as HMRC's schema has it", () => {
    const details = {
      ...fuel,
      carMake: "Citroën C4",
      carCO2: 30,
      carZeroEmissionsMileage: 40,
      carPriceOfAccs: 1_000,
      carCapitalContribution: 6_000,
      carAvailFrom: "2026-01-10",
    };
    // The capital contribution counts up to 5,000, so the price is 30,000 + 1,000 - 5,000 =
    // 26,000. At 11% that is 2,860. The start date is moved up to the first day of the tax year,
    // and the make loses its accent.
    expect(reported({ carRecords: [{ ...car, ...details }] })?.cars?.list).toEqual([
      {
        make: "Citroen C4",
        firstRegd: "2025-03-01",
        co2: 30,
        zeroEmissionsMileage: 40,
        fuel: "A",
        id: "CAR01",
        amendment: "no",
        price: 26_000,
        priceOfAccs: 1_000,
        capContribn: 5_000,
        availFrom: "2027-04-06",
        cashEquiv: 2_860,
        freeFuel: { provided: "2027-04-06", cashEquiv: 3_212 },
      },
    ]);
  });

  test("a car of which only the fuel is taxed", () => {
    // The contribution equals the car's yearly value of 9,000 and brings it to zero. It doesn't
    // reduce the fuel, so the car must still be listed to carry the 730 a month.
    const paidFor = { ...car, ...fuel, carPrivateUseContribution: 9_000 };
    expect(reported({ carRecords: [paidFor] })).toMatchObject({
      cars: {
        list: [{ cashEquiv: 0, freeFuel: { cashEquiv: 8_760 } }],
        cashEquiv: 0,
        cashEquivYTD: 0,
        cashEquivFuel: 730,
        cashEquivFuelYTD: 730,
      },
      class1A: { period: 109.5 },
      periodTotal: 730,
    });
    // With the fuel gone too, nothing is taxable and the whole group is left out.
    expect(reported({ carRecords: [{ ...paidFor, freeFuelProvided: null }] })).toBeNull();
  });

  test("the charging of an electric car is not reported as fuel", () => {
    const cars = reported({ carRecords: [{ ...car, ...fuel, carCO2: 0 }] })?.cars;
    // 125 a month is the car alone; the fuel date in the record adds nothing.
    expect(cars).toMatchObject({ cashEquiv: 125, cashEquivYTD: 125 });
    expect(cars).not.toHaveProperty("cashEquivFuel");
    expect(cars?.list[0]).not.toHaveProperty("freeFuel");
  });

  test("vans, medical cover and other benefits", () => {
    expect(reported({ vanRecords: [{ ...van, zeroEmission: true }] })).toBeNull();
    // Paying the van's full 4,170 leaves its fuel to be taxed, 66.50 a month.
    const paidFor = { ...van, fuelProvided: "2027-04-06", privateUseContribution: 4_170 };
    const group = reported({ vanRecords: [paidFor], medicalRecords: [policy], otherPeriod: 50 });
    // 66.50 + 100 + 50 is 216.50, and 15% of it is 32.475, cut to 32.47.
    expect(group).toEqual({
      vans: { cashEquivYTD: 0, cashEquivFuel: 66.5, cashEquivFuelYTD: 66.5 },
      privateMedical: { costToEmployer: 1_200, cashEquiv: 100, cashEquivYTD: 100 },
      other: { period: 50, ytd: 50 },
      class1A: { period: 32.47, ytd: 32.47 },
      periodTotal: 216.5,
    });
  });

  test("other benefits that were reversed are still reported until the year ends", () => {
    // May takes back April's 50, so the total is zero from then on. June has no amount of its own
    // and sends just the year-to-date zero, which replaces the 50 reported in April.
    const [, may, june] = payMonths([{ otherPeriod: 50 }, { otherPeriod: -50 }, {}]);
    expect(may && fpsBenefitsV2(may)?.other).toEqual({ period: -50, ytd: 0 });
    expect(june && fpsBenefitsV2(june)?.other).toEqual({ ytd: 0 });
  });
});
