/** How a company's pension scheme gives tax relief, for employees whose own record names no method. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import type { Refusal } from "@quorvex/contracts/refusal";
import { isReliefMethod } from "@quorvex/rules/pensions/pensionRelief";
import { ownerCheck } from "../../core/access/ownerCheck.ts";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { settingsHandler } from "../employees/payrollIds/settingsFrame.ts";
import { refused } from "../../platform/requests/refused.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { auditCompany } from "./companyAudit.ts";
import { COMPANY_NOT_FOUND } from "./companyHandler.ts";

const OWNER_ONLY: Refusal = {
  code: "SETTINGS_NOT_ALLOWED",
  tr: "Emeklilik planı ayarını yalnız şirketin hesap sahibi değiştirebilir",
  en: "Only the company's account owner can change the pension scheme setting",
};
const INVALID_METHOD: Refusal = {
  code: "PENSION_RELIEF_METHOD_INVALID",
  tr: 'Vergi indirimi yöntemi "net_pay" ya da "relief_at_source" olmalı',
  en: 'The tax relief method must be "net_pay" or "relief_at_source"',
};

/**
 * A missing or unrecognised stored method reads as null, in the response and in the audit entry
 * alike.
 */
function methodOf({ pensionScheme }: Pick<Company, "pensionScheme">) {
  const method = pensionScheme?.reliefMethod;
  return isReliefMethod(method) ? method : null;
}

export const getScheme = settingsHandler<typeof companiesApi.pensionScheme>(
  "pensionScheme.get",
  async (req, res) => {
    const company = companyOf(req);
    // Refuses no one here: the result only tells the client whether to offer editing.
    const { ok: canEdit } = await ownerCheck(req, company);
    return res.json({ success: true, data: { reliefMethod: methodOf(company), canEdit } });
  },
);

export const putScheme = settingsHandler<typeof companiesApi.setPensionScheme>(
  "pensionScheme.put",
  async (req, res) => {
    const company = companyOf(req);
    const owner = await ownerCheck(req, company);
    // Checked before the body, so a non-owner gets this refusal whatever method was sent.
    if (!owner.ok) return refused(owner.status, OWNER_ONLY);
    const { reliefMethod } = req.body;
    if (!isReliefMethod(reliefMethod)) return refused(400, INVALID_METHOD);

    const { _id, agentId } = company;
    // The filter repeats the account the company had when it was loaded. If it has been deleted or
    // has changed account since, nothing matches and nothing is written. The whole pensionScheme
    // value is replaced, so the method, date and user always belong to the same change.
    const { matchedCount } = await Companies.updateOne(
      { _id, agentId },
      { pensionScheme: { reliefMethod, setAt: new Date(), setBy: owner.info.user._id } },
    );
    // Counts matches, not modifications: the question is whether the company was found.
    if (matchedCount === 0) return refused(404, COMPANY_NOT_FOUND);
    // The update doesn't touch the loaded company, so methodOf still gives the old method. A
    // change from net_pay to relief_at_source is logged with net_pay before and relief_at_source
    // after.
    await auditCompany(req, ACTIONS.COMPANY_PENSION_SCHEME_UPDATED, company, {
      before: { reliefMethod: methodOf(company) },
      after: { reliefMethod },
    });
    return res.json({ success: true, data: { reliefMethod, canEdit: true } });
  },
);
