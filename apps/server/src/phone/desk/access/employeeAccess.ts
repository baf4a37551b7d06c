/** An employee's access to the phone app: its state, and invitations by mail and by letter. */
import type { mobileAccessApi } from "@quorvex/contracts/api/mobileAccess";
import { type BulkSkipCode, MAX_BULK_INVITES } from "@quorvex/contracts/phoneAccess";
import type { Request } from "express";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { fullName } from "../../../core/audit/actor.ts";
import { codeOf, logFor } from "../../../platform/log.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import type { CreatedInvitation } from "../../services/invitations/createInviteGroup.ts";
import { inviteUrl } from "../../services/invitations/inviteUrl.ts";
import { countMailedInvitations } from "../../services/invitations/mailedInvitations.ts";
import { maskedAccountEmails, maskEmail } from "../../services/links/addresses.ts";
import { linkedEmployeeIds } from "../../services/links/links.ts";
import { findCandidates } from "../../services/links/relatedRecords.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { dataHandler } from "../phoneHandler.ts";
import { chosenExtras, invite, mailInvitation, sentGroup, textsIn } from "./invitations.ts";
import {
  type CompanyScope,
  companyScope,
  employeeScope,
  type ScopedEmployee,
  scopedEmployees,
} from "./scope.ts";

type Api = typeof mobileAccessApi;

const APP_OFF: PhoneRefusal = [
  409,
  "MOBILE_APP_DISABLED",
  "Bu şirket için çalışan uygulaması kapalı / The employee app is off for this company",
];
const NO_EMAIL: PhoneRefusal = [
  400,
  "MOBILE_NO_EMAIL",
  "Bu kayıtta e-posta yok. “Davet mektubu” adres olmadan da çalışır. / This record has no email address. An “Invitation letter” works without one.",
];
const NOBODY_CHOSEN: PhoneRefusal = [
  400,
  "MOBILE_EMPLOYEE_IDS",
  "Çalışan seçilmedi / No employees selected",
];

const addressOf = ({ email }: ScopedEmployee) => email?.trim() || undefined;

function relatedRecords({ requester, company }: CompanyScope, employee: ScopedEmployee) {
  return findCandidates({ requester, startCompany: company, startEmployee: employee });
}

function mailEmployee(
  req: Request,
  created: CreatedInvitation,
  employee: ScopedEmployee,
  companies: string[],
): void {
  const vars = { name: fullName(employee), companies, inviteUrl: inviteUrl(created.token) };
  mailInvitation(req, created, { template: "mobile_invite_employee", vars });
}

export const getEmployeeAccess = dataHandler<Api["getEmployeeAccess"]>(
  "getEmployeeAccess",
  async (req) => {
    const { employee, switches } = await employeeScope(callerId(req), req.params.employeeId);
    const ofEmployee = { employeeId: employee._id, kind: "employee" } as const;
    const [link, row] = await Promise.all([
      MobileLinks.findOne({ ...ofEmployee, status: "active" }).lean(),
      MobileInvites.findOne({ ...ofEmployee, ...openInvites() })
        .sort({ createdAt: -1 })
        .lean(),
    ]);
    const emailOf = await maskedAccountEmails(link ? [link.accountId] : []);
    return {
      enabled: switches.employeeApp,
      ...(link && {
        link: {
          linkId: link._id,
          status: link.status,
          linkedAt: link.linkedAt,
          email: emailOf(link.accountId),
        },
      }),
      ...(row && {
        invite: { sentAt: row.createdAt, expiresAt: row.expiresAt, email: maskEmail(row.email) },
      }),
    };
  },
);

export const relatedEmployees = dataHandler<Api["relatedEmployees"]>(
  "relatedEmployees",
  async (req) => {
    const scope = await employeeScope(callerId(req), req.params.employeeId);
    return { items: await relatedRecords(scope, scope.employee) };
  },
);

export function isLetter({ channel }: { channel?: unknown }): boolean {
  return channel === "letter";
}

/** Unlike the bulk invitation, this also invites a leaver. */
export const inviteEmployee = dataHandler<Api["inviteEmployee"]>("inviteEmployee", async (req) => {
  const scope = await employeeScope(callerId(req), req.params.employeeId);
  const { employee, company, switches } = scope;
  if (!switches.employeeApp) throw new PhoneError(APP_OFF);
  const letter = isLetter(req.body);
  const email = addressOf(employee);
  if (!letter && !email) throw new PhoneError(NO_EMAIL);
  const extras = await chosenExtras({
    included: req.body.includeEmployeeIds,
    search: () => relatedRecords(scope, employee),
    idOf: ({ employeeId }) => employeeId,
    refusal:
      "Seçilen kayıtlardan biri davet edilemez / One of the selected records cannot be invited",
  });
  const targets = [
    { companyId: company._id, employeeId: employee._id, companyName: company.companyName ?? "" },
    ...extras,
  ];
  if (!letter) await countMailedInvitations(company.agentId, 1);
  const created = await invite(scope, { kind: "employee", email, targets, letter });
  const companies = targets.map(({ companyName }) => companyName);
  const { code, token } = created;
  if (!code) mailEmployee(req, created, employee, companies);
  return {
    group: sentGroup(created),
    ...(code && { letter: { code, url: inviteUrl(token), companies } }),
  };
});

function skipCodeOf(
  { switches }: CompanyScope,
  employee: ScopedEmployee,
  linked: ReadonlySet<string>,
): BulkSkipCode | null {
  if (!switches.employeeApp) return "APP_OFF";
  if (!addressOf(employee)) return "NO_EMAIL";
  if (employee.leavingDetails?.status) return "LEFT";
  return linked.has(String(employee._id)) ? "LINKED" : null;
}

async function inviteByMail(
  req: Request,
  scope: CompanyScope,
  employee: ScopedEmployee,
): Promise<"ERROR" | null> {
  const { _id: companyId, companyName = "" } = scope.company;
  try {
    const targets = [{ companyId, employeeId: employee._id }];
    mailEmployee(
      req,
      await invite(scope, { kind: "employee", email: addressOf(employee), targets }),
      employee,
      [companyName],
    );
    return null;
  } catch (error) {
    logFor("inviteEmployees").error(`${String(employee._id)} failed: ${codeOf(error)}`);
    return "ERROR";
  }
}

export const inviteEmployees = dataHandler<Api["inviteEmployees"]>(
  "inviteEmployees",
  async (req) => {
    const scope = await companyScope(callerId(req), req.params.companyId);
    // An id that is named twice gets one mail: the second would cancel the first one's link.
    const ids = [...new Set(textsIn(req.body.employeeIds).slice(0, MAX_BULK_INVITES))];
    if (ids.length === 0) throw new PhoneError(NOBODY_CHOSEN);
    const found = await scopedEmployees.find({
      _id: { $in: ids.filter(isRecordId) },
      companyId: scope.company._id,
      status: { $ne: "inactive" },
    });
    const linked = await linkedEmployeeIds(found.map(({ _id }) => _id));
    const chosen = ids.map((employeeId) => {
      const employee = found.find(({ _id }) => String(_id) === employeeId.toLowerCase());
      const skipCode = employee ? skipCodeOf(scope, employee, linked) : "NOT_FOUND";
      return { employeeId, employee, skipCode };
    });
    const invited = chosen.filter(({ skipCode }) => !skipCode);
    if (invited.length > 0) await countMailedInvitations(scope.company.agentId, invited.length);
    const skipped: { employeeId: string; code: BulkSkipCode }[] = [];
    for (const { employeeId, employee, skipCode } of chosen) {
      const code = skipCode ?? (employee && (await inviteByMail(req, scope, employee)));
      if (code) skipped.push({ employeeId, code });
    }
    return { sent: ids.length - skipped.length, skipped };
  },
);
