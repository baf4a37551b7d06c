/**
 * One person's other payments at a company and at those in association with it, for all its employees at once. Somebody
 * who left and was taken on again has two records at the company itself.
 */
import type { LinkedEmployment, LinkedPayment, NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import { getRecentPayrolls, historyStart } from "../payrollHistory/recentPayrolls.ts";
import { clock } from "../../platform/clock.ts";
import { pick } from "../../platform/database/pick.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { associatedCompanies, type LinkableCompany } from "./associatedCompanies.ts";
import { basisKey, isAggregated, recordOf, rowOf } from "./linkedRows.ts";
import { keyedPeople, type Person, personKey } from "./personKey.ts";

const NOBODY: ReadonlyMap<string, StoredRecord[]> = new Map();

const employeeRecords = pick(Employees, [
  "companyId",
  "status",
  "nicNumber",
  "payrollType",
  "dateStarted",
  "leavingDetails",
  "jobTitle",
  "director",
  "openingYtd.taxYearStart",
]);
type StoredRecord = Awaited<ReturnType<typeof employeeRecords.find>>[number];

/** Stored NI numbers vary in case and spacing, so they are compared here and not in the query. */
async function recordsByPerson(
  companyIds: readonly Types.ObjectId[],
  keys: ReadonlySet<string>,
): Promise<Map<string, StoredRecord[]>> {
  const records = await employeeRecords
    .find({
      companyId: { $in: companyIds },
      nicNumber: { $gt: "" },
      pensionPayee: { $ne: true },
      // Excludes records where aggregation was judged not reasonably practicable (NIM10009).
      niAggregationOff: null,
    })
    .sort({ _id: 1 });
  const persons = groupBy(records, (record) => personKey(record) ?? "");
  return new Map([...persons].filter(([key]) => keys.has(key)));
}

/** The people with more than one record at the company. Most companies have none, so this reads NI numbers alone. */
async function peopleWithTwoRecords(
  companyId: Types.ObjectId,
  keys: ReadonlySet<string>,
): Promise<Set<string>> {
  const people = await pick(Employees, ["nicNumber"]).find({ companyId, nicNumber: { $gt: "" } });
  const records = groupBy(people, (person) => personKey(person) ?? "");
  return new Set(
    [...records].flatMap(([key, own]) => (own.length > 1 && keys.has(key) ? key : [])),
  );
}

/** The recent payrolls of records at several companies, by record. */
async function payrollsOf(
  records: readonly StoredRecord[],
  today: Day,
): Promise<Map<string, RecentPayroll[]>> {
  const perCompany = groupBy(records, ({ companyId }) => idText(companyId));
  const found = await Promise.all(
    [...perCompany].map(([companyId, own]) => {
      const ids = own.map(({ _id }) => _id);
      return getRecentPayrolls(companyId, ids, today);
    }),
  );
  return new Map(found.flatMap((payrolls) => [...payrolls]));
}

/** Somebody inactive without a leaving date was removed: that was no employment, though its pay still counts. */
function isEmployment({ status, leavingDetails }: StoredRecord): boolean {
  const { status: hasLeft, dateOfLeaving } = leavingDetails ?? {};
  return status === "active" || (hasLeft === true && Boolean(dateOfLeaving));
}

function inOrder(a: LinkedPayment, b: LinkedPayment): number {
  const [dayA, dayB] = [String(a.paymentDate), String(b.paymentDate)];
  if (dayA !== dayB) return dayA < dayB ? -1 : 1;
  return Number(a.createdAt) - Number(b.createdAt);
}

function peersOf(
  company: LinkableCompany,
  records: readonly StoredRecord[],
  payrolls: ReadonlyMap<string, readonly RecentPayroll[]>,
): { records: LinkedEmployment[]; rows: LinkedPayment[] } {
  const employments = records.filter(isEmployment);
  const markOf = ({ companyId }: StoredRecord) =>
    isSameId(companyId, company._id) ? { isSameCompany: true } : {};
  const rows = records.flatMap((record) => {
    const place = { rec: employments.indexOf(record), ...markOf(record) };
    const own = payrolls.get(String(record._id)) ?? [];
    return own.filter(isAggregated).map((payroll) => ({ ...rowOf(payroll), ...place }));
  });
  return {
    records: employments.map((record) => ({ ...recordOf(record), ...markOf(record) })),
    rows: rows.toSorted(inOrder),
  };
}

/**
 * A refund due from a linked company's payment is settled once a payment here is calculated from that
 * payment. Returns the keys of such linked payments, combined with the employee.
 */
async function settledRefunds(
  { _id }: LinkableCompany,
  peers: ReadonlyMap<string, NiPeers>,
): Promise<Set<string>> {
  const waiting = [...peers].flatMap(([id, { rows }]) =>
    rows.filter(({ refundDue }) => refundDue).map((row) => [id, basisKey(row.payrollId)] as const),
  );
  const pairs = await findPayrollsWithBatch({
    companyId: _id,
    employeeIds: waiting.map(([id]) => id),
    select: ["payment.niAggregation"],
    filter: { "payment.niAggregation.payrollIds": { $in: waiting.map(([, key]) => key) } },
  });
  return new Set(
    pairs.flatMap(({ payroll: { employee, payment } }) =>
      (payment.niAggregation?.payrollIds ?? []).map((key) => `${String(employee)} ${key}`),
    ),
  );
}

function withoutSettled(id: string, { records, rows }: NiPeers, settled: ReadonlySet<string>) {
  return {
    records,
    rows: rows.map((row) => {
      if (!settled.has(`${id} ${basisKey(row.payrollId)}`)) return row;
      const { refundDue: _settled, ...rest } = row;
      return rest;
    }),
  };
}

/** A record of this company, unless the person left before the history that payments are worked out from. */
function isOtherRecord(
  record: StoredRecord,
  company: LinkableCompany,
  { _id }: Person,
  today: Day,
): boolean {
  if (!isSameId(record.companyId, company._id)) return true;
  const leftOn = leavingDayOf(record);
  return !isSameId(record._id, _id) && (leftOn === null || leftOn >= historyStart(today));
}

/**
 * Each employee's linked payments and employments for NI aggregation, by employee id. Employees without another record
 * here or at a linked company have no entry.
 */
export async function associatedPayrolls(
  company: LinkableCompany,
  employees: readonly Person[],
  today: Day = clock.today(),
): Promise<Map<string, NiPeers>> {
  const people = keyedPeople(employees);
  if (people.length === 0) return new Map();
  const keys = new Set(people.map(([key]) => key));
  const [linked, twice] = await Promise.all([
    associatedCompanies(company),
    peopleWithTwoRecords(company._id, keys),
  ]);
  const [atLinked, here] = await Promise.all([
    linked.length > 0
      ? recordsByPerson(
          linked.map(({ _id }) => _id),
          keys,
        )
      : NOBODY,
    twice.size > 0 ? recordsByPerson([company._id], twice) : NOBODY,
  ]);
  const others = people.flatMap(([key, person]) => {
    const records = [...(here.get(key) ?? []), ...(atLinked.get(key) ?? [])].filter((record) =>
      isOtherRecord(record, company, person, today),
    );
    return records.length > 0 ? [[String(person._id), records] as const] : [];
  });
  if (others.length === 0) return new Map();
  const payrolls = await payrollsOf([...new Set(others.flatMap(([, records]) => records))], today);
  const peers = new Map(others.map(([id, records]) => [id, peersOf(company, records, payrolls)]));
  const settled = await settledRefunds(company, peers);
  return new Map([...peers].map(([id, own]) => [id, withoutSettled(id, own, settled)]));
}
