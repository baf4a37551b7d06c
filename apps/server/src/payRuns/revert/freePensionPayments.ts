/**
 * Frees the lump sums and flexible payments of removed payrolls for the next payroll, unless reported to
 * HMRC.
 */
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Employees } from "../../records/workforce/employees.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { Removal } from "./removal.ts";

async function unlink({ company, ids, employees }: Removal): Promise<void> {
  const taken = { "taken.payrollId": { $in: ids }, "taken.isSended": { $ne: true } };
  await Promise.all(
    PENSION_LISTS.map((list) =>
      Employees.updateMany(
        { _id: { $in: employees }, companyId: company, [`${list}.payrollId`]: { $in: ids } },
        { $set: { [`${list}.$[taken].payrollId`]: null } },
        { arrayFilters: [taken] },
      ),
    ),
  );
}

/** Links the payments back to the rejected run's payroll, because that run can be sent again. */
async function linkBack({ company, payrolls }: Removal): Promise<void> {
  const links = payrolls.flatMap(({ employee, undo }) =>
    (undo?.pensionLinks ?? []).map((link) => ({ employee, ...link })),
  );
  if (links.length === 0) return;
  const payrollIds = links.map(({ payrollId }) => payrollId);
  const holders = await Payrolls.distinct("_id", { company, _id: { $in: payrollIds } });
  const isHeld = new Set(holders.map(String));
  const updates = links
    .filter(({ payrollId }) => isHeld.has(idText(payrollId)))
    .flatMap(({ employee, id, payrollId }) =>
      PENSION_LISTS.map((list) => ({
        updateOne: {
          filter: { _id: employee, [list]: { $elemMatch: { _id: id, payrollId: null } } },
          update: { $set: { [`${list}.$.payrollId`]: payrollId } },
        },
      })),
    );
  if (updates.length > 0) await Employees.bulkWrite(updates);
}

export async function freePensionPayments(removal: Removal): Promise<void> {
  await unlink(removal);
  await linkBack(removal);
}
