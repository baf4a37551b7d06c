/**
 * The companies that report a tax year's benefits after its end, by form P11D(b), and pay Class 1A National Insurance on
 * them.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { daysAvailable, earlierDay, recordDay } from "@quorvex/rules/benefits/benefitYear";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { nearestConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import type { Types } from "mongoose";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";
import { type Picked, pick } from "../../../platform/database/pick.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { EmployeeBenefits } from "../../../records/workforce/employeeBenefits.ts";
import { Employees } from "../../../records/workforce/employees.ts";

type Id = Types.ObjectId;

/**
 * `Holder` is derived from this list and the query reads nothing else, so a field that
 * `hadBenefit` comes to need has to be added here.
 */
const HOLDER_FIELDS = [
  "companyId",
  "leavingDetails",
  "companyVans.availFrom",
  "companyVans.availTo",
  "benefits.cars.carAvailFrom",
  "benefits.cars.carAvailTo",
] as const;
type Holder = Picked<Employee, (typeof HOLDER_FIELDS)[number]>;

/** One-offs that weren't taxed by a payment. That payment has unticked them. */
async function untaxedOneOffs(filter: object): Promise<Id[]> {
  const oneOffs = await EmployeeBenefits.find({ ...filter, paymentFrequency: "one-time" })
    .select("company employee")
    .lean();
  // Most of the cost is in the payrolls, so they aren't queried when there is nothing to look up.
  if (oneOffs.length === 0) return [];
  const ids = oneOffs.map(({ _id }) => _id);
  // Company and employee narrow the search; the ids in `undo` decide whether a payment took the
  // one-off.
  const payrolls = await pick(Payrolls, ["undo.oneTimeBenefitIds"])
    .find({
      company: { $in: oneOffs.map(({ company }) => company) },
      employee: { $in: oneOffs.map(({ employee }) => employee) },
      "undo.oneTimeBenefitIds": { $in: ids },
    })
    // Otherwise the database may read everybody's payments.
    .sort({ company: 1, employee: 1 });
  // Ids are compared as text, because a Set compares ObjectIds by identity and would never find an
  // equal one.
  const taxed = new Set(payrolls.flatMap(({ undo }) => undo?.oneTimeBenefitIds ?? []).map(String));
  return oneOffs.filter(({ _id }) => !taxed.has(String(_id))).map(({ company }) => company);
}

/** True if the employee was still there in the tax year, with a benefit from before or a vehicle. */
function hadBenefit(
  { leavingDetails, benefits, companyVans = [] }: Holder,
  year: number,
  { isFromBefore, countsVehicles }: { isFromBefore: boolean; countsVehicles: boolean },
): boolean {
  const leavingDay = leavingDayOf({ leavingDetails });
  // The vehicle ends on its return or the leaving day, whichever is earlier. A car from 2024-05-01
  // whose driver left on 2026-09-30 has days in 2026-27 and none in 2027-28.
  const isInYear = (from: unknown, to: unknown) =>
    daysAvailable(recordDay(from), earlierDay(recordDay(to), leavingDay), year) > 0;
  // The query for holders has already checked the benefit's own dates, so only the leaving day can
  // still rule the year out.
  if (isFromBefore && isInYear(null, null)) return true;
  if (!countsVehicles) return false;
  return (
    (benefits?.cars ?? []).some((car) => isInYear(car.carAvailFrom, car.carAvailTo)) ||
    companyVans.some((van) => isInYear(van.availFrom, van.availTo))
  );
}

/**
 * Joins three sources: benefits begun in the year, one-offs that no payment taxed, and people with
 * an older benefit or a vehicle. A company found in several of them is in the set once.
 */
export async function companiesWithBenefits(
  companyIds: readonly Id[],
  year: number,
): Promise<Set<string>> {
  const company = { $in: [...companyIds] };
  // From 2027-28 on, Class 1A on payrolled benefits is reported and paid with every payroll.
  const isMandatory = nearestConfig(year, currentRates()).bik?.mandatory === true;
  // `$ne: true` also matches records without the field, so an unset `includeInPayroll` counts as
  // not payrolled.
  const inKind = {
    company,
    paidToEmployee: { $ne: true },
    ...(isMandatory && { includeInPayroll: { $ne: true } }),
  };
  // `isActive` isn't asked here: a benefit deleted later still counts for the year in which it
  // began.
  const begun = { ...inKind, taxYear: year };
  // Once payrolling is mandatory, one-offs leave the first query and go through `untaxedOneOffs`.
  // Older benefits must be active, recurring and not ended before the year: for 2026 an `endDate`
  // of 2026-04-05 is out and 2026-04-06 is in.
  const [begunAt, oneOffsAt, holders] = await Promise.all([
    EmployeeBenefits.distinct("company", {
      ...begun,
      ...(isMandatory && { paymentFrequency: { $ne: "one-time" } }),
    }),
    isMandatory ? untaxedOneOffs(begun) : [],
    EmployeeBenefits.distinct("employee", {
      ...inKind,
      taxYear: { $lt: year },
      isActive: { $ne: false },
      paymentFrequency: { $ne: "one-time" },
      $or: [{ endDate: null }, { endDate: { $gte: new Date(taxYearFromStart(year).start) } }],
    }),
  ]);
  const isHolder = new Set(holders.map(String));
  // An element at index 0 exists only if the list isn't empty.
  const vehicles = [
    { "benefits.cars.0": { $exists: true } },
    { "companyVans.0": { $exists: true } },
  ];
  // The holders are read again as employees because their leaving day and company are needed.
  const employees = await pick(Employees, HOLDER_FIELDS).find({
    companyId: company,
    deletedAt: null,
    $or: [{ _id: { $in: holders } }, ...(isMandatory ? [] : vehicles)],
  });
  const withBenefit = employees.filter((employee) => {
    const isFromBefore = isHolder.has(String(employee._id));
    return hadBenefit(employee, year, { isFromBefore, countsVehicles: !isMandatory });
  });
  return new Set(
    [...begunAt, ...oneOffsAt, ...withBenefit.map(({ companyId }) => companyId)].map(String),
  );
}
