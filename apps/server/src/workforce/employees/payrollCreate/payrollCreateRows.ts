/**
 * Loads the facts for calculating payments, for any number of employees in a fixed number of queries. The
 * wizard gets these rows, and the server builds them again to verify a pay run.
 */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { LeaverInfo } from "@quorvex/contracts/leaverInfo";
import type { NinoElsewhere, NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { isUnpayrolledMedical } from "@quorvex/rules/benefits/medicalCover";
import { withRejectedOneOffs } from "@quorvex/rules/benefits/oneOffs";
import { payrolledByRecord } from "@quorvex/rules/benefits/payrolledByRecord";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { openingNicLetters } from "@quorvex/rules/employment/openingYtd";
import { blocksOf, lettersOf } from "@quorvex/rules/ni/letterBlocks";
import { withoutRejectedLinks } from "@quorvex/rules/pensions/pensionPayments";
import { reliefMethodFor } from "@quorvex/rules/pensions/pensionRelief";
import { hoursBandFor } from "@quorvex/rules/rti/hoursBand";
import { idText } from "@quorvex/rules/rti/fieldText";
import { needsWorkplacePostcode } from "@quorvex/rules/rti/postcode";
import { ratesFromConfigs } from "@quorvex/rules/statutory/statutoryRates";
import type { Types } from "mongoose";
import { associatedPayrolls } from "../../niAssociation/associatedPayrolls.ts";
import { ninoElsewhere } from "../../niAssociation/ninoElsewhere.ts";
import { withEndedSickness } from "../../payrollHistory/endedSickness.ts";
import { getRecentPayrolls, historyStart } from "../../payrollHistory/recentPayrolls.ts";
import { type RejectedPayroll, rejectedPayrolls } from "../../payrollHistory/rejectedPayrolls.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { logFor } from "../../../platform/log.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { EmployeeBenefits } from "../../../records/workforce/employeeBenefits.ts";
import { type ClientEmployee, employeeToClient, type StoredEmployee } from "../employeeToClient.ts";
import { attachLeaverInfo } from "../lists/attachLeaverInfo.ts";
import { lastPeriodOf } from "../lists/lastPeriod.ts";
import { withFinalEarnings } from "../statutory/pendingEarnings.ts";
import { type FirstRunOf, noEarlierPay } from "./noEarlierPay.ts";

const log = logFor("payroll-create");

/**
 * A caller that works in chunks passes the same `rates`, `today` and `firstRunOf` with each of
 * them, so that the rows of one response agree.
 */
export interface RowsQuery {
  company: Company;
  employees: readonly StoredEmployee[];
  /** Read once for the run and passed to all its steps. */
  rates: TaxYearRates;
  today: Day;
  /** Only the account owner is told at which other companies a person works. */
  withCompanyNames: boolean;
  /**
   * Passed in, not created here, so that its answers can serve several calls.
   */
  firstRunOf: FirstRunOf;
}

/**
 * The same for all rows of a call, and therefore calculated once.
 */
type SharedFacts = Pick<PayrollCreateRow, "statutoryRates" | "arrearsTaxBands">;

/**
 * What has been looked up for one employee. Undefined means that nothing was found, and the field
 * is then left out of the row.
 */
interface RowFacts {
  company: Company;
  shared: SharedFacts;
  today: Day;
  recent: RecentPayroll[];
  benefits: EmployeeBenefit[];
  niLinked: NiPeers | undefined;
  /**
   * Also undefined when the lookup failed, since this part is optional.
   */
  elsewhere: NinoElsewhere | undefined;
  noEarlierPayIn: readonly number[] | undefined;
}

/**
 * Payrolled benefits, vouchers that aren't payrolled but still bear Class 1 NICs, and medical cover that may have to be
 * payrolled.
 */
async function benefitsOf(
  employeeIds: readonly Types.ObjectId[],
  rejected: readonly RejectedPayroll[],
): Promise<Map<string, EmployeeBenefit[]>> {
  // A one-off benefit may no longer be marked as payrolled after its run. If that run was
  // rejected, its ids are the way to find the benefit again.
  const usedByRejected = rejected
    .flatMap(({ undo }) => undo?.oneTimeBenefitIds ?? [])
    .map((id) => idText(id));
  // `$ne` also matches records that don't have the field, which a comparison with the opposite
  // value would leave out.
  const notPayrolled = {
    category: { $in: ["vouchers", "medical_insurance"] as const },
    includeInPayroll: { $ne: true },
    isActive: { $ne: false },
    paidToEmployee: { $ne: true },
  };
  const records = await EmployeeBenefits.find({
    employee: { $in: employeeIds },
    $or: [
      { includeInPayroll: true, isActive: true },
      { _id: { $in: usedByRejected }, isActive: true },
      notPayrolled,
    ],
  })
    .select("-__v")
    .sort({ effectiveDate: -1 })
    .lean();
  // Grouping keeps the order of the query, so each employee's benefits stay sorted with the latest
  // effective date first.
  return groupBy<EmployeeBenefit>(records, ({ employee }) => idText(employee));
}

/** For optional data: logs a failure and returns an empty map. */
async function orNone<T>(read: Promise<Map<string, T>>): Promise<Map<string, T>> {
  try {
    // The `await` is needed: if the promise were returned as it is, its failure would pass by the
    // `catch` and reach the caller.
    return await read;
  } catch (error) {
    log.error("given without a part:", error);
    return new Map();
  }
}

function sharedFacts(rates: TaxYearRates): SharedFacts {
  // Keyed by the label of the tax year, such as "25-26", so that arrears can be taxed with the
  // bands of the year they belong to.
  const bands = Object.entries(rates).map(([label, { taxBands }]) => [label, taxBands] as const);
  return {
    statutoryRates: ratesFromConfigs(rates),
    arrearsTaxBands: Object.fromEntries(bands),
  };
}

/** Every letter that the FPS of this tax year reports for the employee. */
function lettersOfYear(
  { nicCategory, openingYtd }: ClientEmployee,
  recent: readonly RecentPayroll[],
  startYear: number,
): string[] {
  // Relies on `recent` being sorted with the oldest first. A payroll of the previous tax year is
  // passed over, even if it is the last one.
  const latest = recent.findLast(
    ({ paymentDate }) => taxYearOf(paymentDate).startYear === startYear,
  );
  // Opening figures of another year add no letters: those of 2025 don't count on a day in 2026-27.
  const opening = openingYtd?.taxYearStart === startYear ? openingNicLetters(openingYtd) : [];
  return [
    nicCategory ?? "",
    ...lettersOf(blocksOf(latest)),
    ...opening.map(({ letter }) => letter),
  ];
}

/**
 * The employee's fields are spread first, so the derived ones replace those of the same name. The
 * record's `benefits` object thus gives way to the list of benefits, after its cars have moved to
 * `companyCars`.
 */
function rowOf(
  employee: ClientEmployee & Partial<LeaverInfo>,
  { company, shared, today, recent, benefits, niLinked, elsewhere, noEarlierPayIn }: RowFacts,
): PayrollCreateRow {
  // The tax year is that of today, not of the latest payment. In a new tax year, the sums per
  // benefit start from nothing although there are recent payrolls.
  const { startYear } = taxYearOf(today);
  // Undefined for an employee without recent payrolls; `lastPayroll` is then left out.
  const latest = recent.at(-1);
  // Each benefit ends up in exactly one of two lists, as both filters use the same test. Mixed
  // into `benefits`, this cover would look like one that the run has to deal with.
  const unpayrolledMedical = benefits.filter(isUnpayrolledMedical);
  return {
    ...employee,
    ...shared,
    lastPeriod: lastPeriodOf(employee.payrollType, latest),
    recentPayrolls: recent,
    historyFrom: historyStart(today),
    ...(latest && {
      lastPayroll: {
        paymentDate: latest.paymentDate,
        period: latest.period,
        figuresToDate: latest.figuresToDate,
      },
    }),
    pensionReliefEffective: reliefMethodFor(employee, company),
    hoursBandEffective: hoursBandFor(employee)?.band ?? null,
    workplacePostcodeNeeded: needsWorkplacePostcode(lettersOfYear(employee, recent, startYear)),
    companyCars: employee.benefits?.cars ?? [],
    companyVans: employee.companyVans ?? [],
    benefits: benefits.filter((benefit) => !isUnpayrolledMedical(benefit)),
    ...(unpayrolledMedical.length > 0 && { unpayrolledMedical }),
    benefitPayroll: payrolledByRecord(recent, startYear),
    ...(niLinked && { niLinked }),
    ...(elsewhere && { niElsewhere: elsewhere }),
    ...(noEarlierPayIn && { noEarlierPayIn }),
  };
}

/** Frees the pension payments of a rejected run for the run that replaces it. */
function withFreePensionPayments(
  employee: ClientEmployee,
  rejectedIds: ReadonlySet<string>,
): ClientEmployee {
  const { trivialCommutationPayments: lumpSums, flexiblePensionPayments: flexible } = employee;
  // Works on a copy, so the links in the database remain. If the rejected run is accepted after
  // all, its payments are taken again with the next request. A list that the employee doesn't have
  // isn't added.
  return {
    ...employee,
    ...(lumpSums && {
      trivialCommutationPayments: withoutRejectedLinks(lumpSums, rejectedIds),
    }),
    ...(flexible && { flexiblePensionPayments: withoutRejectedLinks(flexible, rejectedIds) }),
  };
}

/** One row per employee, in order. Side effect: stores leave earnings whose relevant period has ended. */
export async function payrollCreateRows(query: RowsQuery): Promise<PayrollCreateRow[]> {
  const { company, rates, today, withCompanyNames } = query;
  const rejected = await rejectedPayrolls(company._id);
  // As text, because ids from the database are objects, and a set would compare them by identity.
  const rejectedIds = new Set(rejected.map(({ _id }) => String(_id)));
  const withOneOffs = rejected.filter(({ undo }) => undo?.oneTimeBenefitIds?.length);
  // Comes before the lookups and `withFinalEarnings`, so that these steps work with the employees
  // in the form that the rows will have.
  const employees = query.employees.map((employee) =>
    withFreePensionPayments(employeeToClient(employee), rejectedIds),
  );
  const ids = employees.map(({ _id }) => _id);
  const shared = sharedFacts(rates);
  // The reads don't depend on each other and run at the same time. If one of the first three
  // fails, the call fails; only the lookup of jobs elsewhere may come back empty.
  const [recent, benefits, peers, elsewhere] = await Promise.all([
    getRecentPayrolls(company._id, ids, today),
    // Not optional: without the benefits, the pay would be under-taxed.
    benefitsOf(ids, rejected),
    associatedPayrolls(company, employees, today),
    orNone(ninoElsewhere(company, employees, withCompanyNames)),
  ]);
  const facts = { recent, rates: shared.statutoryRates, today };
  // Needs the history from the reads above, and so can't be one of them.
  const unpaidBefore = await noEarlierPay(query.firstRunOf, employees, recent, today);
  // From here on the employees have the leave earnings that were just stored, so the rows show the
  // same as the database.
  const current = await withFinalEarnings(company._id, employees, facts);
  // The leaver information is attached first, and the sickness is then ended on the result. An
  // open sickness gets its last day in the row, while the record keeps it open.
  const listed = await withEndedSickness(
    company._id,
    await attachLeaverInfo(company._id, current),
    today,
  );
  // The lookups are maps by the id as text, so an employee without an entry gets an empty list or
  // undefined, and still has a row.
  return listed.map((employee) => {
    const id = String(employee._id);
    return rowOf(employee, {
      company,
      shared,
      today,
      recent: recent.get(id) ?? [],
      benefits: withRejectedOneOffs(benefits.get(id) ?? [], withOneOffs, recent.get(id) ?? []),
      niLinked: peers.get(id),
      elsewhere: elsewhere.get(id),
      noEarlierPayIn: unpaidBefore.get(id),
    });
  });
}
