/** The records of a previous agent's own periods. What the new agent has changed since is not shown. */
import {
  ARCHIVE_PAYROLLS_PER_PAGE,
  type ArchivedEmployee,
  type ArchivedPayee,
} from "@quorvex/contracts/api/companyArchive";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { idText } from "@quorvex/rules/rti/fieldText";
import { fullName } from "../../core/audit/actor.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { ArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import { Employees } from "../../records/workforce/employees.ts";
import type { Windows } from "./access.ts";

/**
 * Cuts the list but not `total`, so a caller can tell that employees are left out.
 */
const MAX_EMPLOYEES = 2_000;
const MAX_SUBMISSIONS = 500;

type Instant = Date | string | undefined;

/**
 * Both ends are inclusive. Without a `from` the window has no lower bound and takes in all that
 * was made up to the move.
 */
function createdIn({ from, upTo }: ArchiveAccess) {
  return { createdAt: { $lte: upTo, ...(from && { $gte: from }) } };
}

/** Records that were made in one of the windows and haven't changed since that window ended. */
function unchangedIn(windows: Windows) {
  // The windows all belong to one company, so the first one names it. There is at least one, so
  // `$or` below is never empty.
  const [{ companyId }] = windows;
  // Creation and last change are tested against the same window. A record made on 1 October and
  // edited on 12 October drops out of a window that ends on 10 October, even if a later window
  // covers the edit. `$not` with `$gt` also keeps a record without `updatedAt`, which `$lte` would
  // drop.
  const inWindow = (window: ArchiveAccess) => ({
    ...createdIn(window),
    updatedAt: { $not: { $gt: window.upTo } },
  });
  return { company: companyId, $or: windows.map(inWindow) };
}

/** True if `updatedAt` is after the end of the window that holds `createdAt`. */
function changedAfterMove(windows: Windows, createdAt: Instant, updatedAt: Instant): boolean {
  // A missing `createdAt` counts as 1970, so it fits only a window that reaches back that far,
  // such as one without `from`.
  const made = new Date(createdAt ?? 0);
  const window = windows.find(({ from, upTo }) => made <= upTo && (!from || made >= from));
  // A record outside all windows counts as changed, so its details stay hidden. A missing
  // `updatedAt` counts as 1970 and so as no change.
  return !window || new Date(updatedAt ?? 0) > window.upTo;
}

export async function employees(
  windows: Windows,
): Promise<{ total: number; items: ArchivedEmployee[] }> {
  // Filters by creation alone, unlike `unchangedIn`: an employee changed since the move is still
  // listed and counted, but shown below by id only.
  const filter = { companyId: windows[0].companyId, $or: windows.map(createdIn) };
  const [found, total] = await Promise.all([
    Employees.find(filter)
      .select(
        "firstName lastName payrollId dateStarted leavingDetails.dateOfLeaving status payrollType createdAt updatedAt",
      )
      .sort({ lastName: 1, firstName: 1, _id: 1 })
      .limit(MAX_EMPLOYEES)
      .lean(),
    Employees.countDocuments(filter),
  ]);
  const items = found.map((employee): ArchivedEmployee => {
    const id = employee._id.toHexString();
    if (changedAfterMove(windows, employee.createdAt, employee.updatedAt))
      return { id, changedAfterMove: true };
    return {
      id,
      name: fullName(employee),
      payrollId: employee.payrollId ?? "",
      dateStarted: toYmd(employee.dateStarted),
      leavingDate: toYmd(employee.leavingDetails?.dateOfLeaving),
      status: employee.status ?? "",
      payrollType: employee.payrollType ?? "",
    };
  });
  return { total, items };
}

/** A value that isn't a label such as "26-27" is ignored. */
function paidIn(taxYear: unknown) {
  if (typeof taxYear !== "string" || !/^\d{2}-\d{2}$/u.test(taxYear)) return {};
  // The first two digits give the starting year: "26-27" becomes 2026.
  const { start, end } = taxYearFromStart(2000 + Number(taxYear.slice(0, 2)));
  return { "payment.paymentDate": { $gte: start, $lte: end } };
}

export async function payrolls(
  windows: Windows,
  { taxYear, page }: { taxYear?: unknown; page?: unknown },
) {
  const filter = { ...unchangedIn(windows), ...paidIn(taxYear) };
  const { skip, limit } = readPaging({ page }, ARCHIVE_PAYROLLS_PER_PAGE);
  // `_id` settles the order of runs with the same payment date, so that a run doesn't repeat or
  // vanish between pages.
  const [found, total] = await Promise.all([
    Payrolls.find(filter)
      .select("-createdBy -__v -payslipHtml")
      .sort({ "payment.paymentDate": -1, _id: -1 })
      .skip(skip)
      .limit(limit)
      .lean(),
    Payrolls.countDocuments(filter),
  ]);
  // One query fetches the payees of the whole page. They are read live, so each must pass the
  // check in `payeeOf` before its name is shown.
  const paid = await Employees.find({ _id: { $in: found.map(({ employee }) => employee) } })
    .select("firstName lastName payrollId updatedAt")
    .lean();
  const employeesById = new Map(paid.map((employee) => [employee._id.toHexString(), employee]));
  const payeeOf = (_id: string, paidAt: Instant): ArchivedPayee => {
    const employee = employeesById.get(_id);
    // The payroll's creation picks the window, and the employee's last change is held against its
    // end. For a payroll made on 1 September in a window to 1 October, an employee edited on 5
    // October is masked. So is one that no longer exists.
    if (!employee || changedAfterMove(windows, paidAt, employee.updatedAt))
      return { _id, changedAfterMove: true };
    const { firstName, lastName, payrollId } = employee;
    return { _id, firstName, lastName, payrollId: payrollId ?? "" };
  };
  const withPayee = (payroll: (typeof found)[number]) => ({
    ...payroll,
    employee: payeeOf(idText(payroll.employee), payroll.createdAt),
  });
  return { total, items: found.map(withPayee) };
}

export async function submissions(windows: Windows) {
  const filter = unchangedIn(windows);
  // The fields that both kinds of submission have.
  const exchange = "submissionStatus hmrc.correlationId hmrc.submittedAt createdAt";
  const [batches, eps] = await Promise.all([
    PayrollBatches.find(filter)
      .select(
        `batchId payDate finalSubmissionChoice totalEmployees totalGrossAmount totalNetAmount hmrc.respondedAt ${exchange}`,
      )
      .sort({ payDate: -1, _id: -1 })
      .limit(MAX_SUBMISSIONS)
      .lean(),
    EpsSubmissions.find(filter)
      .select(`taxYear taxYearStart taxMonth ${exchange}`)
      .sort({ createdAt: -1, _id: -1 })
      .limit(MAX_SUBMISSIONS)
      .lean(),
  ]);
  // True as soon as either list reaches the limit, so also when exactly 500 records exist.
  return { batches, eps, truncated: Math.max(batches.length, eps.length) === MAX_SUBMISSIONS };
}
