/*
 * Reads and replaces the companies in association with one company. Both handlers take the company
 * from the request and ask ownerCheck about the caller: a read goes on for a non-owner, with a
 * reduced view, while a write is refused. A write passes the ids unchecked to changeGroup, which
 * validates them, and then answers with the same kind of view as a read.
 */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import type { Refusal } from "@quorvex/contracts/refusal";
import { ownerCheck } from "../../core/access/ownerCheck.ts";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { settingsHandler } from "../employees/payrollIds/settingsFrame.ts";
import { associatedCompanies } from "../niAssociation/associatedCompanies.ts";
import { refused } from "../../platform/requests/refused.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { auditCompany } from "./companyAudit.ts";
import { COMPANY_NOT_FOUND } from "./companyHandler.ts";
import { changeGroup, viewOf } from "./niGroup.ts";

const OWNER_ONLY: Refusal = {
  code: "SETTINGS_NOT_ALLOWED",
  tr: "Birlikte iş yapan şirketleri yalnız hesap sahibi değiştirebilir",
  en: "Only the account owner can change the companies in association",
};

export const getAssociation = settingsHandler<typeof companiesApi.niAssociation>(
  "niAssociation.get",
  async (req, res) => {
    const company = companyOf(req);
    const { ok: isOwner } = await ownerCheck(req, company);
    return res.json({ success: true, data: await viewOf(company, isOwner) });
  },
);

export const putAssociation = settingsHandler<typeof companiesApi.setNiAssociation>(
  "niAssociation.put",
  async (req, res) => {
    const company = companyOf(req);
    const owner = await ownerCheck(req, company);
    if (!owner.ok) return refused(owner.status, OWNER_ONLY);
    // Must be read before changeGroup overwrites the links, or the audit entry would have no
    // earlier state to show.
    const linkedBefore = await associatedCompanies(company);
    const { companyIds } = req.body;
    const refusal = await changeGroup(company, companyIds, owner.info.user._id);
    if (refusal) return refused(400, refusal);

    // changeGroup writes to the database and leaves the loaded company as it was, so the new view
    // needs a fresh record.
    const changed = await Companies.findById(company._id);
    if (!changed) return refused(404, COMPANY_NOT_FOUND);
    const view = await viewOf(changed, true);
    // The list after the change can be longer than companyIds: sending only C, which is linked
    // with D, records both.
    await auditCompany(req, ACTIONS.COMPANY_NI_ASSOCIATION_UPDATED, changed, {
      before: { linked: linkedBefore.map((other) => other._id) },
      after: { linked: view.linked.map((other) => other._id) },
    });
    return res.json({ success: true, data: view });
  },
);
