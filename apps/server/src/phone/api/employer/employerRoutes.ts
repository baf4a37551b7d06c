/** The employer area. The phone only hides what a Viewer may not use; every refusal happens here. */
import { mobileEmployerApi as api } from "@quorvex/contracts/api/mobile/employer";
import type {
  EmployerHome,
  EmployerLink,
  LinkPermissions,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { PermissionKey } from "@quorvex/contracts/phoneAccess";
import { OPEN_STATUSES, STAFF_CHANGE_KINDS } from "@quorvex/contracts/serviceRequest";
import { effectivePermissions, hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import * as permissionFilter from "@quorvex/rules/phone/permissionFilter";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import {
  requireLink,
  requireMfa,
  requireOwner,
  requirePermission,
  stepUp,
} from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf, linkOf } from "../access/session.ts";
import { companyNames } from "../accounts/employments.ts";
import { countRequests, unreadChat } from "../conversations/counts.ts";
import { issueAddress } from "../documents/downloads.ts";
import { browseFiles, fileAddress } from "../documents/files.ts";
import { payslipDetail } from "../documents/payslips.ts";
import { resolvePayRun, resolvePayslip } from "../documents/references.ts";
import { limiters } from "../frame/rateLimits.ts";
import { mobileRouter } from "../frame/router.ts";
import { uploads } from "../mainApiCalls.ts";
import { inviteViewer, listContacts, removeContact, setPermissions } from "./contacts.ts";
import { hoursOptions, saveHours } from "./hours.ts";
import { nextPayDay } from "./nextPayDay.ts";
import { paymentMonth, payments, homePayments } from "./payments.ts";
import { payrun, payruns } from "./payRuns.ts";
import { employeeCard, employees, employeesCounts, findEmployment } from "./staff.ts";

function permissionsOf(link: MobileLink): LinkPermissions {
  return { role: link.role ?? "viewer", permissions: effectivePermissions(link) };
}

async function employerLinks(accountId: string): Promise<EmployerLink[]> {
  const links = await MobileLinks.find({ accountId, kind: "employer", status: "active" })
    .sort({ linkedAt: -1 })
    .lean();
  const names = await companyNames(links);
  return links.map((link) => ({
    linkId: String(link._id),
    kind: "employer",
    ...permissionsOf(link),
    permissionsVersion: link.permissionsVersion ?? 0,
    company: { id: String(link.companyId), name: names.get(String(link.companyId)) ?? "" },
  }));
}

async function home(link: MobileLink): Promise<EmployerHome> {
  const open = { status: { $in: OPEN_STATUSES } };
  const [nextPay, openRequests, pendingStaffChanges, unread, due] = await Promise.all([
    nextPayDay(link),
    countRequests(link, open),
    countRequests(link, { ...open, kind: { $in: STAFF_CHANGE_KINDS } }),
    unreadChat(link),
    hasPermission(link, "view.payments") ? homePayments(link) : {},
  ]);
  return { ...nextPay, openRequests, pendingStaffChanges, unreadChat: unread, ...due };
}

export const employerRoutes = mobileRouter("/v1/companies", {
  logPrefix: "[mobile employer]",
  guards: [mobileAuth],
});
const { answer } = employerRoutes;

const anyEmployer = [requireLink("employer"), requireMfa];
const owner = [...anyEmployer, requireOwner];
const withKey = (key: PermissionKey) => [...anyEmployer, requirePermission(key)];

// The list of companies shows no more than GET /v1/me, so it needs no authenticator.
answer(api.getCompanies, [], async (req) => ({ items: await employerLinks(accountIdOf(req)) }));
answer(api.getMyPermissions, anyEmployer, (req) => permissionsOf(linkOf(req)));
answer(api.getHome, anyEmployer, (req) => home(linkOf(req)));

answer(api.getPayruns, anyEmployer, async (req) => ({
  items: await payruns(linkOf(req), req.query.taxYear),
}));
answer(api.getPayrun, anyEmployer, async (req) =>
  permissionFilter.payrunDetail(linkOf(req), await payrun(linkOf(req), req.params.batchId)),
);
answer(api.downloadPayrun, withKey("view.personPay"), async (req) =>
  issueAddress(req, await resolvePayRun(linkOf(req), req.params.batchId)),
);

answer(api.getPayments, withKey("view.payments"), (req) =>
  payments(linkOf(req), req.query.taxYear),
);
answer(api.getPaymentMonth, withKey("view.payments"), (req) =>
  paymentMonth(linkOf(req), req.params.taxYear, req.params.month),
);

answer(api.getEmployees, anyEmployer, async (req) => {
  const link = linkOf(req);
  const [rows, counts] = await Promise.all([employees(link, req.query), employeesCounts(link)]);
  return { items: permissionFilter.employeesList(link, rows), counts };
});
answer(api.getEmployee, anyEmployer, async (req) =>
  permissionFilter.employeeDetail(
    linkOf(req),
    await employeeCard(linkOf(req), req.params.employeeId),
  ),
);
answer(api.getEmployeePayslip, withKey("view.personPay"), async (req) =>
  payslipDetail(await findEmployment(linkOf(req), req.params.employeeId), req.params.pubId),
);
for (const route of [api.previewEmployeePayslip, api.downloadEmployeePayslip]) {
  answer(route, withKey("view.personPay"), async (req) => {
    const payslip = await resolvePayslip(
      await findEmployment(linkOf(req), req.params.employeeId),
      req.params.pubId,
    );
    return issueAddress(req, payslip, { inline: route === api.previewEmployeePayslip });
  });
}
answer(api.getEmployeeHours, withKey("act.hours"), (req) =>
  hoursOptions(linkOf(req), req.params.employeeId),
);
answer(api.saveEmployeeHours, withKey("act.hours"), (req) =>
  saveHours(linkOf(req), req.params.employeeId, req.body),
);

answer(api.getFiles, anyEmployer, (req) => browseFiles(linkOf(req), req.query.folderId));
answer(api.getFileUrl, [...anyEmployer, limiters.fileUrl], (req) =>
  fileAddress(linkOf(req), req.params.id),
);
answer(api.presignFile, [...withKey("act.upload"), limiters.uploadPresign], (req) =>
  uploads.presign(linkOf(req), "employer_file", req.body),
);
answer(api.completeFile, [...withKey("act.upload"), limiters.mainApi], (req) =>
  uploads.complete(linkOf(req), req.params.fileId),
);

answer(api.getContacts, anyEmployer, (req) => listContacts(linkOf(req)));
answer(api.inviteViewer, [...owner, stepUp("contact_invite")], (req) =>
  inviteViewer(linkOf(req), req.body),
);
answer(api.setContactPermissions, [...owner, stepUp("permissions")], (req) =>
  setPermissions(linkOf(req), req.params.id, req.body),
);
answer(api.removeContact, owner, (req) => removeContact(linkOf(req), req.params.id));
