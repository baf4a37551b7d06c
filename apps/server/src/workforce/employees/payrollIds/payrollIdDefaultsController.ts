/** How an account numbers the employees of its new companies, until they have settings of their own. */
import type { payrollIdsApi } from "@quorvex/contracts/api/payrollIds";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import type { Request } from "express";
import { BUILTIN } from "@quorvex/rules/employment/numberingChoices";
import { getUserType } from "../../../core/access/companyAccess.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { Refused, refused } from "../../../platform/requests/refused.ts";
import { type UserRecord, Users } from "../../../records/accounts/users.ts";
import { normaliseSettings } from "./numberingSettings.ts";
import { settingsRefused, settingsHandler } from "./settingsFrame.ts";
import { ACCOUNT_ONLY, CUSTOM_DEFAULT } from "./settingsRefusals.ts";

/** The signed-in account. A team member has none. */
async function accountOf(req: Request): Promise<UserRecord | Refused> {
  const caller = await getUserType(callerId(req));
  if (caller && caller.userType !== "team") return caller.user;
  return refused(403, ACCOUNT_ONLY);
}

export const getDefaults = settingsHandler<typeof payrollIdsApi.defaults>(
  "payrollIdDefaults.get",
  async (req, res) => {
    const account = await accountOf(req);
    if (account instanceof Refused) return account;
    const defaults = account.payrollIdDefaults ?? null;
    return res.json({ success: true, data: { defaults, builtin: BUILTIN } });
  },
);

export const putDefaults = settingsHandler<typeof payrollIdsApi.setDefaults>(
  "payrollIdDefaults.put",
  async (req, res) => {
    const account = await accountOf(req);
    if (account instanceof Refused) return account;
    const { _id } = account;
    const { defaults: sent } = req.body;
    if (sent === null) {
      await Users.updateOne({ _id }, { $unset: { payrollIdDefaults: 1 } });
      return res.json({ success: true, data: { defaults: null, builtin: BUILTIN } });
    }
    const settings = answersIn(sent);
    if (settings["format"] === "custom") return refused(400, CUSTOM_DEFAULT);
    // Every new company gets the initials of its own name.
    const read = normaliseSettings({ ...settings, prefix: "" }, "X");
    if (!read.ok) return settingsRefused(read);
    const defaults = { ...read.value, prefix: "", updatedAt: new Date() };
    await Users.updateOne({ _id }, { $set: { payrollIdDefaults: defaults } });
    await auditLog({
      req,
      action: ACTIONS.COMPANY_PAYROLL_ID_SETTINGS_UPDATED,
      entity: { type: "User", id: _id, name: "payroll ID defaults" },
      after: { payrollIdDefaults: defaults },
      meta: { defaults: true },
    });
    return res.json({ success: true, data: { defaults, builtin: BUILTIN } });
  },
);
