/*
 * Answers an employee's phone under /v1/employments: employments, the home screen, payslips, tax
 * forms, shared documents and the notice of a company transfer. Every route has the `mobileAuth`
 * guard, and all but the list of employments also require an employee link. Their handlers take
 * the company and the employee from that link, not from the request, and leave the reading to the
 * document modules. Opening a payslip also marks it as viewed.
 */
import { mobileEmployeeApi as api } from "@quorvex/contracts/api/mobile/employee";
import { employeeTransferNotice } from "../../../core/transferLock/transferNotice.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { CompanyTransfers } from "../../../records/transfers/companyTransfers.ts";
import { markViewed } from "../../services/publication/publish.ts";
import { requireLink } from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf, linkOf } from "../access/session.ts";
import { listForAccount, pickDefault } from "../accounts/employments.ts";
import { countRequests, unreadChat } from "../conversations/counts.ts";
import { issueAddress } from "../documents/downloads.ts";
import { fileAddress, sharedDocuments } from "../documents/files.ts";
import {
  type Employment,
  employmentOf,
  listForLink,
  payslipDetail,
  payslipHtml,
} from "../documents/payslips.ts";
import { resolveDownload } from "../documents/references.ts";
import { latestP60, p45State, p60List } from "../documents/taxDocs.ts";
import { idIn } from "../frame/input.ts";
import { limiters } from "../frame/rateLimits.ts";
import { found } from "../frame/refusals.ts";
import { mobileRouter } from "../frame/router.ts";
import { logged } from "../../../platform/log.ts";
import { textIn } from "../../../platform/requests/texts.ts";

async function home(link: MobileLink) {
  // The parts don't depend on one another, so they are read together. If one of them fails, the
  // whole home screen fails.
  const [payslips, openRequests, unread, p60Ready, transferNotice] = await Promise.all([
    listForLink(link),
    // The phone labels this count "Your turn".
    countRequests(link, { status: "waiting_client" }),
    unreadChat(link),
    latestP60(employmentOf(link)),
    employeeTransferNotice(link.companyId, link.transferNoticeSeen),
  ]);
  // `listForLink` was asked for all years and sorts the newest pay date first, so the first item
  // is the latest payslip.
  return {
    latestPayslip: payslips.items[0] ?? null,
    openRequests,
    unreadChat: unread,
    p60Ready,
    transferNotice,
  };
}

/** Only a completed transfer of the link's company is stored, which bounds the list. */
async function markNoticeSeen({ _id, companyId }: MobileLink, transferId: unknown): Promise<void> {
  const transfer = found(
    await CompanyTransfers.exists({ _id: idIn(transferId), companyId, completedAt: { $ne: null } }),
  );
  // `$addToSet` makes a repeated call harmless: a transfer that is already stored isn't added
  // again.
  await MobileLinks.updateOne({ _id }, { $addToSet: { transferNoticeSeen: transfer._id } });
}

export const employeeRoutes = mobileRouter("/v1/employments", {
  logPrefix: "[mobile employee]",
  guards: [mobileAuth],
});
const { answer } = employeeRoutes;
/**
 * A list, so that a route can add guards after it, as the one for file addresses does.
 */
const ownLink = [requireLink("employee")];
const employment = (req: object): Employment => employmentOf(linkOf(req));

answer(api.getEmployments, [], async (req) => {
  const { links } = await listForAccount(accountIdOf(req));
  const items = links.filter(({ kind }) => kind === "employee");
  // Picked after the filter, so that an employer link isn't among the choices. Null if the account
  // has no employee link.
  return { items, defaultLinkId: pickDefault(items)?.linkId ?? null };
});
answer(api.getHome, ownLink, (req) => home(linkOf(req)));
answer(api.markNoticeSeen, ownLink, (req) => markNoticeSeen(linkOf(req), req.body.transferId));

answer(api.getPayslips, ownLink, (req) => listForLink(linkOf(req), textIn(req.query.taxYear)));
answer(api.getPayslip, ownLink, async (req) => {
  // The account id is what makes the employee's own open question appear in the detail.
  const detail = await payslipDetail(employment(req), req.params.pubId, linkOf(req).accountId);
  // Marked only after the detail was found. If marking fails, that is logged and the employee
  // still gets the payslip.
  await markViewed({
    publicationId: req.params.pubId,
    employeeId: employment(req).employeeId,
  }).catch(logged("mobile payslips", "not marked as viewed:"));
  return detail;
});
answer(api.getPayslipHtml, ownLink, async (req) => ({
  html: await payslipHtml(employment(req), req.params.pubId, req.query.version),
}));

answer(api.downloadDocument, ownLink, async (req) =>
  issueAddress(req, await resolveDownload(employment(req), req.body)),
);
// Resolves the document just as the download does; only `inline` differs.
answer(api.previewDocument, ownLink, async (req) =>
  issueAddress(req, await resolveDownload(employment(req), req.body), { inline: true }),
);
answer(api.getP60s, ownLink, async (req) => ({ items: await p60List(employment(req)) }));
answer(api.getP45, ownLink, (req) => p45State(employment(req)));

answer(api.getSharedDocuments, ownLink, async (req) => ({
  items: await sharedDocuments(linkOf(req)),
}));
answer(api.getSharedDocumentUrl, [...ownLink, limiters.fileUrl], async (req) => {
  // Passes on these two fields alone, whatever else `fileAddress` returns.
  const { url, expiresAt } = await fileAddress(linkOf(req), req.params.id);
  return { url, expiresAt };
});
