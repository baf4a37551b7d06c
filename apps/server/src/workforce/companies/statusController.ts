/** Deactivates and reactivates a company. Its employees are not changed. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import type { CompanyStatus } from "@quorvex/contracts/company";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Response } from "express";
import {
  buildCompanyScopeFilter,
  type Caller,
  checkCompanyAccess,
  getUserType,
} from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { raise } from "../../core/notifications/notify.ts";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import { routeHandler, type RouteResponse } from "../../platform/requests/routes.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { Users } from "../../records/accounts/users.ts";
import { auditCompany } from "./companyAudit.ts";
import { COMPANY_NOT_FOUND, PRESENT } from "./companyHandler.ts";

const INVALID_STATUS: Refusal = {
  code: "INVALID_STATUS",
  tr: 'Durum "active" ya da "inactive" olmalı',
  en: 'The status must be "active" or "inactive"',
};
const FORBIDDEN: Refusal = {
  code: "COMPANY_FORBIDDEN",
  tr: "Bu şirkete erişim yetkiniz yok",
  en: "You have no access to this company",
};

/**
 * The body can hold anything, so only these two exact strings pass; the type guard lets the rest
 * of the handler use the value as a CompanyStatus.
 */
function isStatus(value: unknown): value is CompanyStatus {
  return value === "active" || value === "inactive";
}

/** Null if the status was changed concurrently. */
function changeStatus(
  { _id, status: old }: CompanyRecord,
  { user, userType }: Caller,
  status: CompanyStatus,
): Promise<CompanyRecord | null> {
  // Reactivating clears both fields, so an active company doesn't keep the date and user of an
  // earlier deactivation.
  const disabled =
    status === "inactive"
      ? { disabledAt: new Date(), disabledBy: user._id }
      : { disabledAt: null, disabledBy: null };
  // The old status in the filter lets only one of two equal requests through. If both read
  // "active" and ask for "inactive", the first write matches, and the second finds no active
  // record and gets null. The updated document is returned because the notification and the answer
  // need the new status.
  return Companies.findOneAndUpdate(
    { _id, status: old, ...buildCompanyScopeFilter(user._id, userType) },
    { status, ...disabled },
    { returnDocument: "after" },
  );
}

/** Notifies the owner of a team member's change, with one notification per change. */
async function tellOwner(company: CompanyRecord, { user, userType }: Caller): Promise<void> {
  const { _id, agentId, companyName = "", status } = company;
  // Owners aren't told of their own changes, and without an agentId there is no one to tell.
  if (userType !== "team" || !agentId) return;
  const owner = await Users.findById(agentId).select("type").lean();
  // The time in dedupeKey keeps later changes apart: disabling, enabling and disabling again at
  // different moments gives three keys. Without it, the second disabling would have the same key
  // as the first.
  await raise({
    agentId,
    audience: "user",
    recipientId: agentId,
    recipientType: owner?.type ?? "agent",
    companyId: _id,
    channel: "team.company_status",
    code: status === "inactive" ? "company_disabled_by_team" : "company_enabled_by_team",
    params: { companyName, memberEmail: user.email ?? "" },
    link: `/company-details/${_id.toHexString()}`,
    dedupeKey: `company-status:${_id.toHexString()}:${Date.now()}`,
    actorId: user._id,
    ttlDays: 30,
  });
}

function answerStatus(
  res: RouteResponse<typeof companiesApi.setStatus>,
  company: CompanyRecord,
): Response {
  // Fields absent from the record are sent as null, so the answer has the same shape for each
  // company.
  const { _id, status, disabledAt = null, disabledBy = null } = company;
  return res.json({ success: true, data: { _id, status, disabledAt, disabledBy } });
}

export const updateCompanyStatus = routeHandler<typeof companiesApi.setStatus>(
  "companiesController updateCompanyStatus",
  async (req, res) => {
    const { status } = req.body;
    if (!isStatus(status)) return refused(400, INVALID_STATUS);
    // Kept as one filter because the lookup is repeated after a lost race.
    const present = { _id: req.params.companyId, ...PRESENT };
    const company = await Companies.findOne(present);
    if (!company) return refused(404, COMPANY_NOT_FOUND);
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, "Kullanıcı bulunamadı / User not found");
    // Comes before the shortcut below, which would otherwise show the status to a caller without
    // access.
    if (!checkCompanyAccess(company, caller.user._id, caller.userType)) {
      return refused(403, FORBIDDEN);
    }
    // Repeating the current status writes nothing, so the original disabledAt and disabledBy
    // survive, and no audit entry or notification is made.
    if (company.status === status) return answerStatus(res, company);

    const changed = await changeStatus(company, caller, status);
    // Another request changed the status first. The answer gives the record as it is now, and
    // leaves the audit entry and notification to the request that made the change.
    if (!changed) {
      const current = await Companies.findOne(present);
      return current ? answerStatus(res, current) : refused(404, COMPANY_NOT_FOUND);
    }
    // The loaded company still has the old status, while changed has the new one.
    await auditCompany(req, ACTIONS.COMPANY_STATUS_CHANGED, changed, {
      before: { status: company.status },
      after: { status },
      meta: { status },
    });
    await tellOwner(changed, caller);
    return answerStatus(res, changed);
  },
);
