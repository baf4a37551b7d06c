/*
 * Checks which companies `companiesWithBenefits` finds for the tax years that start in 2026 and
 * 2027, and how many payrolls it reads for that. A table row describes one employee as a `Client`,
 * which `makeClient` saves in a new company. The database isn't cleared between cases; they stay
 * apart because each asks about its own company's id.
 */
import type { CompanyCar, CompanyVan } from "@quorvex/contracts/employee";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { queriesDuring } from "../../../../test/documentsRead.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { EmployeeBenefits } from "../../../records/workforce/employeeBenefits.ts";
import { companiesWithBenefits } from "./benefitCompanies.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

interface Client {
  benefit?: object;
  car?: CompanyCar;
  van?: CompanyVan;
  leftOn?: string;
  /** A payment took the one-off. */
  isTaken?: boolean;
}

async function makeClient({ benefit, car, van, leftOn, isTaken }: Client) {
  const company = await makeCompany({ agentId: new Types.ObjectId() });
  const employee = await makeEmployee(company, {
    ...(car && { benefits: { cars: [car] } }),
    ...(van && { companyVans: [van] }),
    ...(leftOn && {
      status: "inactive",
      leavingDetails: { status: true, dateOfLeaving: new Date(leftOn) },
    }),
  });
  // Rows with a vehicle or with nothing end here, so `isTaken` has an effect only together with a
  // benefit.
  if (!benefit) return company;
  // The defaults are an ongoing monthly benefit in kind, and `benefit` comes last so that a row
  // can override them. No tax year is given, though the queries filter by it: the model has to
  // supply it.
  const record = await EmployeeBenefits.create({
    employee: employee._id,
    company: company._id,
    createdBy: new Types.ObjectId(),
    category: "gym_membership",
    amount: 50,
    paymentFrequency: "monthly",
    recurrenceType: "ongoing",
    paidToEmployee: false,
    ...benefit,
  });
  // A payment that taxed a one-off lists it in its `undo`, which is where `companiesWithBenefits`
  // looks for it.
  const undo = { oneTimeBenefitIds: [record._id] };
  if (isTaken) await makePayRun(company, { payDate: "2027-05-28", payrolls: [{ employee, undo }] });
  return company;
}

/**
 * Returns a part of a `Client`, so a row can spread it and add `leftOn` or `isTaken`.
 */
const since = (effectiveDate: string, change: Client["benefit"] = {}) => ({
  benefit: { effectiveDate: new Date(effectiveDate), ...change },
});
/**
 * For 2027-28 a benefit counts only with this change; without it the first row's benefit becomes
 * the second row's, true and then false.
 */
const unticked = { includeInPayroll: false };
const once = { paymentFrequency: "one-time", recurrenceType: "one_time" };
/**
 * A tax year ends on 5 April, so one day's difference in `endDate` decides between the two rows
 * that use this.
 */
const fixed = (endDate: string) => ({ recurrenceType: "fixed_term", endDate: new Date(endDate) });

// The booleans are the results for 2026-27 and 2027-28. The deleted benefit still counts for the
// year in which it began, but isn't carried into the next.
test.each<[string, Client, in2026: boolean, in2027: boolean]>([
  ["a benefit from an earlier year", since("2024-05-01", unticked), true, true],
  ["a payrolled one", since("2024-05-01"), true, false],
  ["one that ended with the year before", since("2024-05-01", fixed("2026-04-05")), false, false],
  [
    "one that ended in the year",
    since("2024-05-01", { ...unticked, ...fixed("2026-04-06") }),
    true,
    false,
  ],
  ["money", since("2026-05-01", { ...unticked, paidToEmployee: true }), false, false],
  ["one that was deleted", since("2026-05-01", { ...unticked, isActive: false }), true, false],
  ["a one-off", since("2027-05-01", { ...unticked, ...once }), false, true],
  [
    "a one-off that a payment has taxed",
    { ...since("2027-05-01", { ...unticked, ...once }), isTaken: true },
    false,
    false,
  ],
  [
    "somebody who left before",
    { ...since("2024-05-01", unticked), leftOn: "2026-03-31" },
    false,
    false,
  ],
  ["a car", { car: { carAvailFrom: "2024-05-01" } }, true, false],
  [
    "the car of somebody who left in the year",
    { car: { carAvailFrom: "2024-05-01" }, leftOn: "2026-09-30" },
    true,
    false,
  ],
  [
    "a car that was returned before",
    { car: { carAvailFrom: "2024-05-01", carAvailTo: "2026-03-31" } },
    false,
    false,
  ],
  ["a van", { van: { availFrom: "2026-05-01" } }, true, false],
  ["nothing", {}, false, false],
])("a company reports benefits for 2026-27 and 2027-28: %s", async (_name, given, ...expected) => {
  const { _id } = await makeClient(given);
  const years = await Promise.all([2026, 2027].map((year) => companiesWithBenefits([_id], year)));
  expect(years.map((found) => found.has(String(_id)))).toEqual(expected);
});

test("only the payments of people with a one-off are read", async () => {
  const { _id } = await makeClient({
    ...since("2027-05-01", { ...unticked, ...once }),
    isTaken: true,
  });
  const company = await makeCompany({ agentId: new Types.ObjectId() });
  const payrolls = await Promise.all(
    Array.from({ length: 20 }, async () => ({ employee: await makeEmployee(company) })),
  );
  // These twenty payrolls belong to another company and have the same pay date as the client's
  // one.
  await makePayRun(company, { payDate: "2027-05-28", payrolls });
  const queries = await queriesDuring(() => companiesWithBenefits([_id], 2027));
  const read = queries.filter(({ ns }) => ns.endsWith(".payrolls"));
  // One query may touch the payrolls, and it may examine one document. A scan of the collection
  // would examine at least 21.
  expect(read).toMatchObject([{ docsExamined: 1 }]);
});
