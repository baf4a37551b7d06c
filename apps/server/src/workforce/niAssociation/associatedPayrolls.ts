/** One person's payments at the companies in association with one, for all its employees at once. */
import type { Employee } from "@quorvex/contracts/employee";
import type { LinkedEmployment, LinkedPayment, NiPeers } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { Types } from "mongoose";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import { getRecentPayrolls } from "../payrollHistory/recentPayrolls.ts";
import { clock } from "../../platform/clock.ts";
import { groupBy } from "../../platform/groupBy.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { associatedCompanies, type LinkableCompany } from "./associatedCompanies.ts";
import { basisKey, isAggregated, type LinkedRecord, recordOf, rowOf } from "./linkedRows.ts";
import { keyedPeople, type Person, personKey } from "./personKey.ts";

type StoredRecord = LinkedRecord &
  Pick<Employee, "status" | "nicNumber"> & { _id: Types.ObjectId; companyId: Types.ObjectId };

const RECORD_FIELDS =
  "companyId status nicNumber payrollType dateStarted leavingDetails jobTitle director openingYtd.taxYearStart";

/** Stored NI numbers vary in case and spacing, so they are compared here and not in the query. */
async function recordsByPerson(
  companyIds: readonly Types.ObjectId[],
  keys: ReadonlySet<string>,
): Promise<Map<string, StoredRecord[]>> {
  const records = await Employees.find({
    companyId: { $in: companyIds },
    nicNumber: { $gt: "" },
    pensionPayee: { $ne: true },
    // Excludes records where aggregation was judged not reasonably practicable (NIM10009).
    niAggregationOff: null,
  })
    .select(RECORD_FIELDS)
    .sort({ _id: 1 })
    .lean<StoredRecord[]>();
  const persons = groupBy(records, (record) => personKey(record) ?? "");
  return new Map([...persons].filter(([key]) => keys.has(key)));
}

/** The recent payrolls of records at several companies, by record. */
async function payrollsOf(
  records: readonly StoredRecord[],
  today: Day,
): Promise<Map<string, RecentPayroll[]>> {
  const perCompany = groupBy(records, ({ companyId }) => String(companyId));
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
  records: readonly StoredRecord[],
  payrolls: ReadonlyMap<string, readonly RecentPayroll[]>,
): { records: LinkedEmployment[]; rows: LinkedPayment[] } {
  const employments = records.filter(isEmployment);
  const rows = records.flatMap((record) => {
    const rec = employments.indexOf(record);
    const own = payrolls.get(String(record._id)) ?? [];
    return own.filter(isAggregated).map((payroll) => ({ ...rowOf(payroll), rec }));
  });
  return { records: employments.map(recordOf), rows: rows.toSorted(inOrder) };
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
    select: "payment.niAggregation",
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

/**
 * Each employee's linked payments and employments for NI aggregation, by employee id. Employees without a
 * record at a linked company have no entry.
 */
export async function associatedPayrolls(
  company: LinkableCompany,
  employees: readonly Person[],
  today: Day = clock.today(),
): Promise<Map<string, NiPeers>> {
  const people = keyedPeople(employees);
  const linked = people.length > 0 ? await associatedCompanies(company) : [];
  if (linked.length === 0) return new Map();
  const persons = await recordsByPerson(
    linked.map(({ _id }) => _id),
    new Set(people.map(([key]) => key)),
  );
  const payrolls = await payrollsOf([...persons.values()].flat(), today);
  const peers = new Map(
    people.flatMap(([key, { _id }]) => {
      const records = persons.get(key);
      return records ? [[String(_id), peersOf(records, payrolls)] as const] : [];
    }),
  );
  const settled = await settledRefunds(company, peers);
  return new Map([...peers].map(([id, own]) => [id, withoutSettled(id, own, settled)]));
}
