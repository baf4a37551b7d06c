/** What a transfer of the company would involve, for the wizard and for a new request. */
import type { TransferPreflight } from "@quorvex/contracts/companyTransferViews";
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { notTransferable } from "@quorvex/rules/transfers/transferRules";
import type { Types } from "mongoose";
import { CLOSING_LINKS, MOVING_LINKS } from "../../documents/publicLinks/publicLinkService.ts";
import { PublicLinks } from "../../records/documents/publicLinks.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { type Actor, companyForFrom } from "../shared/actors.ts";
import type { MovingCompany } from "../shared/companies.ts";
import { directorRequired } from "../shared/directors.ts";
import { companyFiles } from "./fileSelection.ts";
import { gatherOpenItems } from "./gatherOpenItems.ts";

/** The period of the last accepted pay run, as a tax month whatever the pay frequency. */
export async function lastPeriodOf(
  company: Types.ObjectId,
): Promise<TransferPreflight["lastPeriod"]> {
  const run = await PayrollBatches.findOne({
    company,
    submissionStatus: "accepted",
    payDate: { $type: "string" },
  })
    .sort({ payDate: -1 })
    .select("payDate")
    .lean();
  // Without an accepted run that has a pay date, the result is null. A pay day of 20 May falls in
  // tax month 2 and gives `M2`, even for a weekly payroll.
  const payDay = toYmd(run?.payDate);
  return payDay ? { taxYear: taxYearOf(payDay).label, period: `M${taxMonth(payDay)}` } : null;
}

/**
 * Counts only links that belong to the company's present agent, so links left under another agent
 * don't show up.
 */
export async function linkCounts({
  _id,
  agentId,
}: MovingCompany): Promise<TransferPreflight["links"]> {
  // In MongoDB, `revokedAt: null` also matches links that have no such field.
  const count = (kinds: PublicLinkKind[]) =>
    PublicLinks.countDocuments({ companyId: _id, agentId, revokedAt: null, kind: { $in: kinds } });
  const [moving, closing] = await Promise.all([count(MOVING_LINKS), count(CLOSING_LINKS)]);
  return { moving, closing };
}

export async function preflight(actor: Actor, companyId: unknown): Promise<TransferPreflight> {
  const company = await companyForFrom(actor, companyId);
  const reason = notTransferable(company);
  // A company that can't be transferred skips the open-work and file reads and gets empty lists,
  // while the remaining facts are still read. `gatherOpenItems` gets no options because no new
  // agent is known yet, so target and storage checks come later.
  const [work, lists, open, links, lastPeriod, hasDirector] = await Promise.all([
    reason ? { blockers: [], warnings: [] } : gatherOpenItems(company),
    reason ? { files: [], documents: [] } : companyFiles(company),
    CompanyTransfers.exists({ companyId: company._id, open: true }),
    linkCounts(company),
    lastPeriodOf(company._id),
    directorRequired(company._id),
  ]);
  // `transferable` doesn't take blockers into account; they arrive separately through `work`. A
  // reason from the rules wins over `OPEN`, but `openTransferId` is filled in whenever a transfer
  // is open, whichever reason is shown.
  return {
    transferable: !reason && !open,
    reason: reason ?? (open && "OPEN"),
    openTransferId: open?._id.toHexString() ?? null,
    ...work,
    links,
    lastPeriod,
    hasDirector,
    ...lists,
  };
}
