/** Contributions and their payment to the provider, as the screens of an employee and of a company show them. */
import type { PendingContribution } from "@quorvex/contracts/api/pensionContributions";
import type {
  ContributionDashboard,
  ContributionRow,
  ContributionSummary,
} from "@quorvex/contracts/pensionContribution";
import { poundsOf, subtractPounds, sumPounds } from "@quorvex/rules/money/pounds";
import { paymentPercentage } from "@quorvex/rules/pensions/contributionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { readRows } from "../../../platform/requests/readRows.ts";
import type { Paging } from "../../../platform/requests/paging.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import {
  type PensionContribution,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import {
  type AskedPeriod,
  countedIn,
  paidWithin,
  type PaydayBounds,
  periodMatch,
  stillToPay,
} from "./countedContributions.ts";

/**
 * Turns contribution records into what the screens show: an employee's paged summary, a company's
 * list of what is still to pay, and its dashboard. The employee's summary loads the matching
 * records, shapes them into rows and sums those in memory; the dashboard has the database group
 * and sum them by payment status. All three queries take their filters from countedContributions,
 * so that they share one rule for which records count. A missing total or paid amount is read as
 * 0.
 */
function rowOf(contribution: PensionContribution): ContributionRow {
  const { _id, payrollDate, payrollType, paymentStatus, paymentDetails } = contribution;
  const totalContribution = contribution.totalContribution ?? 0;
  const paidAmount = paymentDetails?.paidAmount ?? 0;
  return {
    id: String(_id),
    payrollDate,
    payrollType,
    totalContribution,
    paidAmount,
    unpaidAmount: subtractPounds(totalContribution, paidAmount),
    paymentStatus,
    paymentPercentage: paymentPercentage({ totalContribution, paidAmount }),
  };
}

export interface SummaryQuery extends AskedPeriod {
  /** Instants, as they were sent. */
  startDate?: unknown;
  endDate?: unknown;
  /** A payment status, or "all". */
  status: string;
  sort: "asc" | "desc";
  paging: Paging;
}

/**
 * Cuts one page out of rows that are already in memory. With 5 rows, a limit of 2 and page 2, a
 * skip of 2 gives the third and fourth row; totalPages is 3, and hasNext holds because 4 is less
 * than 5.
 */
function pageOf(rows: readonly ContributionRow[], { page, limit, skip }: Paging) {
  return {
    contributions: rows.slice(skip, skip + limit),
    pagination: {
      currentPage: page,
      totalPages: Math.ceil(rows.length / limit),
      totalRecords: rows.length,
      limit,
      hasNext: page * limit < rows.length,
      hasPrev: page > 1,
    },
  };
}

/** One person's records are few enough to be read together, so that sums and rows always agree. */
export async function getEmployeePaymentSummary(
  { _id, companyId }: Pick<EmployeeRecord, "_id" | "companyId">,
  { startDate, endDate, status, sort, paging, ...period }: SummaryQuery,
): Promise<ContributionSummary> {
  // The _id breaks ties between equal paydays. Without it, such records could change places
  // between two requests and show up on both pages or on neither.
  const records = await PensionContributions.find({
    employee: _id,
    ...(await countedIn(idText(companyId))),
    ...periodMatch(period),
    ...paidWithin({ $gte: startDate, $lte: endDate }),
  })
    .sort({ payrollDate: sort, _id: sort })
    .lean();
  const rows = records.map(rowOf);
  const isListed = ({ paymentStatus }: ContributionRow): boolean =>
    status === "" || status === "all" || status === paymentStatus;
  // The sums are taken before the status filter, so they cover the whole period whichever status
  // is listed. Only the rows and the pagination follow the filter.
  return {
    summary: {
      total: sumPounds(rows.map((row) => row.totalContribution)),
      paid: sumPounds(rows.map((row) => row.paidAmount)),
      unpaid: sumPounds(rows.map((row) => row.unpaidAmount)),
      partial: rows.filter(({ paymentStatus }) => paymentStatus === "partial").length,
    },
    ...pageOf(rows.filter(isListed), paging),
  };
}

/** The oldest payday first, with the employees' names. A weekly payroll has tens of thousands in a year. */
export async function getPendingPayments(companyId: AnyId, asked: AskedPeriod & PaydayBounds) {
  const found = PensionContributions.find(await stillToPay(companyId, asked));
  return readRows(found.sort({ payrollDate: 1, _id: 1 }), {
    // Puts the employee's names and payrollId where the row held only the id. Mongoose adds the
    // _id to the selected fields by itself.
    show: (rows: PensionContribution[]) =>
      PensionContributions.populate<Pick<PendingContribution, "employee">>(rows, {
        path: "employee",
        select: "firstName lastName payrollId",
      }),
  });
}

/**
 * Amounts stay in pence until poundsOf converts them. One employee can be in several groups, with
 * a paid and a pending contribution for example.
 */
interface StatusGroup {
  _id: PensionContribution["paymentStatus"];
  count: number;
  totalPence: number;
  paidPence: number;
  employees: Types.ObjectId[];
}

/** Summed by the database, in whole pence like every sum. */
function penceIn(field: string) {
  // Each record is rounded to whole pence before it is added, so 158.4 counts as exactly 15840 and
  // fractions can't pile up over many records.
  return { $sum: { $round: [{ $multiply: [{ $ifNull: [`$${field}`, 0] }, 100] }] } };
}

export async function getCompanyPaymentDashboard(
  companyId: AnyId,
  period: AskedPeriod,
): Promise<ContributionDashboard> {
  // Unlike find, aggregate doesn't cast values to the schema's types. A company id given as text
  // has to be made an ObjectId here, or the match would find nothing.
  const groups = await PensionContributions.aggregate<StatusGroup>([
    {
      $match: {
        company: new Types.ObjectId(companyId),
        ...(await countedIn(companyId)),
        ...periodMatch(period),
      },
    },
    {
      $group: {
        _id: "$paymentStatus",
        count: { $sum: 1 },
        totalPence: penceIn("totalContribution"),
        paidPence: penceIn("paymentDetails.paidAmount"),
        employees: { $addToSet: "$employee" },
      },
    },
  ]);
  const statusBreakdown = groups.map(({ _id, count, totalPence, paidPence }) => ({
    _id,
    count,
    totalAmount: poundsOf(totalPence),
    paidAmount: poundsOf(paidPence),
  }));
  // Added up from the groups above, so the totals agree with the breakdown beside them.
  const totalContributions = sumPounds(statusBreakdown.map(({ totalAmount }) => totalAmount));
  const totalPaid = sumPounds(statusBreakdown.map(({ paidAmount }) => paidAmount));
  // Without any group, _id is left out of the totals; otherwise it is null. employeeCount holds
  // the ids themselves, and the Set keeps an employee who is in two groups from being listed
  // twice.
  return {
    statusBreakdown,
    totals: {
      ...(groups.length > 0 && { _id: null }),
      totalContributions,
      totalPaid,
      totalUnpaid: subtractPounds(totalContributions, totalPaid),
      employeeCount: [...new Set(groups.flatMap(({ employees }) => employees.map(String)))],
    },
  };
}
