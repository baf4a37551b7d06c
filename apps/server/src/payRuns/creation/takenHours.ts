/**
 * Detects imported hours that another run has paid since the client read them. The pay period check doesn't
 * cover them if the two paydays are in different periods.
 */
import { importIdsOf } from "@quorvex/rules/hoursImport/cells/importIds";
import { idText, quotable } from "@quorvex/rules/rti/fieldText";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { type Refused, refused } from "../../platform/requests/refused.ts";
import { findPayrollsWithBatch } from "../../workforce/payrollHistory/payrollOccupancy.ts";
import type { AskedRow } from "./rowFacts.ts";

const MOST_NAMES = 5;

export async function takenHours(
  companyId: AnyId,
  rows: readonly AskedRow[],
): Promise<Refused | null> {
  const importIds = rows.flatMap(({ entry }) => importIdsOf(entry)).filter(isRecordId);
  if (importIds.length === 0) return null;
  const used = await pick(TimesheetImports, ["appliedBatchId"]).find({
    _id: { $in: [...new Set(importIds)] },
    companyId,
    status: "applied",
  });
  const runOf = new Map(used.map((imp) => [String(imp._id), idText(imp.appliedBatchId)]));
  const runsOf = ({ entry }: AskedRow) => importIdsOf(entry).flatMap((id) => runOf.get(id) ?? []);
  const stale = rows.filter((row) => runsOf(row).length > 0);
  const paid = await findPayrollsWithBatch({
    companyId,
    employeeIds: stale.map(({ employee }) => employee._id),
    select: ["payment.hourLines.kind"],
    filter: { batchId: { $in: [...runOf.values()].filter(Boolean) } },
  });
  const taken = stale.flatMap((row) => {
    const { employee } = row;
    const runIds = runsOf(row);
    const payment = paid.find(
      ({ payroll, batch }) =>
        String(payroll.employee) === String(employee._id) &&
        runIds.includes(String(batch._id)) &&
        payroll.payment.hourLines?.length,
    );
    return payment
      ? [{ name: quotable(employeeName(employee)), batchId: payment.batch.batchId }]
      : [];
  });
  const [first] = taken;
  if (!first) return null;
  const names = taken.slice(0, MOST_NAMES).map(({ name }) => name);
  const more = taken.length - names.length;
  const people = names.join(", ") + (more > 0 ? ` +${more}` : "");
  return refused(409, {
    code: "HOURS_ALREADY_PAID",
    field: "employees",
    tr: `${people}: aktarılan saatler ${first.batchId} bordrosunda zaten ödendi. 1. adımda aktarılan saatleri kaldırıp doğru saatleri girin.`,
    en: `${people}: pay run ${first.batchId} has already paid the imported hours. Remove the imported hours on step 1 and enter the right ones.`,
  });
}
