/** What an employer declares once for all EPSs: reliefs, levy, bank account, and figures of earlier software. */
import type { epsApi } from "@quorvex/contracts/api/eps";
import type { RtiSettings } from "@quorvex/contracts/company";
import { MAX_LEVY_ALLOWANCE } from "@quorvex/rules/rti/apprenticeshipLevy";
import { normalizeRefs, utrValid } from "@quorvex/rules/rti/employerRefs";
import { firstDayPaidNext } from "@quorvex/rules/rti/epsCalendar";
import { changesWith } from "@quorvex/rules/rti/paymentState";
import type { ZodError } from "zod";
import { companyOf } from "../../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../../core/audit/auditLog.ts";
import { auditCompany } from "../../../workforce/companies/companyAudit.ts";
import { COMPANY_NOT_FOUND } from "../../../workforce/companies/companyHandler.ts";
import { type Refused, refused, refusedField } from "../../../platform/requests/refused.ts";
import { clock } from "../../../platform/clock.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { isLimited } from "../epsJson.ts";
import { epsHandler } from "../epsRefusals.ts";
import { epsSettings } from "./settingsInput.ts";

type SettingName = keyof RtiSettings;

export const getSettings = epsHandler<typeof epsApi.getSettings>(async (req, res) => {
  const company = companyOf(req);
  const { companyName, companyType, rtiSettings = {} } = company;
  const hasUtr = utrValid(normalizeRefs(company).utr);
  const data = {
    rtiSettings,
    companyName,
    companyType,
    limitedCompany: isLimited(company),
    utrValid: hasUtr,
  };
  return res.json({ success: true, data });
});

function settingsOf(company: CompanyRecord): RtiSettings {
  return company.toObject().rtiSettings ?? {};
}

/** Bank account errors use the same codes as EPS validation. */
function settingRefused({ issues }: ZodError): Refused {
  const [issue] = issues;
  const field = issue?.path.join(".") ?? "";
  return refusedField(400, {
    code: issue?.message.startsWith("EPS_") ? issue.message : "EPS_SETTINGS_INVALID",
    field,
    tr: `Geçersiz EPS ayarı: ${field}`,
    en: `Invalid EPS setting: ${field}`,
  });
}

/** A client that doesn't know of `cisSetOff` must not delete it by saving the year's other figures. */
function withCisSetOff(
  sent: NonNullable<RtiSettings["epsBroughtForward"]>,
  stored: RtiSettings["epsBroughtForward"],
): RtiSettings["epsBroughtForward"] {
  return Object.fromEntries(
    Object.entries(sent).map(([year, figures]) => {
      const { cisSetOff = stored?.[year]?.cisSetOff } = figures;
      return [year, { ...figures, ...(cisSetOff !== undefined && { cisSetOff }) }];
    }),
  );
}

/** Without "no", 0 and empty values. */
function answersIn(value: unknown): unknown {
  if (typeof value !== "object" || value === null) return value || undefined;
  const answers = Object.entries(value)
    .map(([name, part]) => [name, answersIn(part)] as const)
    .filter(([, answer]) => answer !== undefined);
  return answers.length > 0 ? Object.fromEntries(answers) : undefined;
}

/** The form saves all its settings at once. One that was never made equals one that was saved with its default. */
function meaningOf(settings: RtiSettings, name: SettingName): string | undefined {
  const { levy, payePaymentFrequency = "monthly" } = settings;
  const allowance = levy?.liable ? `${levy.annualAllowance ?? MAX_LEVY_ALLOWANCE}` : null;
  return JSON.stringify(answersIn({ ...settings, payePaymentFrequency, levy: allowance }[name]));
}

/** Until the first payment for a payday here was due, the choice says how HMRC is paid already. After that, it is a change. */
async function withFrequency(
  { payePaymentFrequency: chosen }: RtiSettings,
  company: CompanyRecord,
): Promise<RtiSettings> {
  if (!chosen) return {};
  const settings = settingsOf(company);
  const hasPaid = await PayrollBatches.exists({
    company: company._id,
    submissionStatus: "accepted",
    payDate: { $lt: firstDayPaidNext(clock.today()) },
  });
  const held = hasPaid ? changesWith(chosen, settings, clock.today()) : [];
  const isChanged = held.length > 0 || (settings.frequencyChanges?.length ?? 0) > 0;
  return { hmrcPaymentFrequency: chosen, ...(isChanged && { frequencyChanges: held }) };
}

export const putSettings = epsHandler<typeof epsApi.putSettings>(async (req, res) => {
  const sent = epsSettings.safeParse(req.body);
  if (!sent.success) return settingRefused(sent.error);
  const company = companyOf(req);
  const { _id, agentId } = company;
  const { epsBroughtForward } = sent.data;
  const settings: RtiSettings = {
    ...sent.data,
    ...(epsBroughtForward && {
      epsBroughtForward: withCisSetOff(epsBroughtForward, settingsOf(company).epsBroughtForward),
    }),
    ...(await withFrequency(sent.data, company)),
  };
  const changes = Object.fromEntries(
    Object.entries(settings).map(([name, value]) => [`rtiSettings.${name}`, value]),
  );
  const updated = await Companies.findOneAndUpdate(
    { _id, agentId },
    { $set: changes },
    { returnDocument: "after" },
  );
  if (!updated) return refused(404, COMPANY_NOT_FOUND);

  const [before, after] = [settingsOf(company), settingsOf(updated)];
  const updatedFields = (Object.keys(sent.data) as SettingName[]).filter(
    (name) => meaningOf(before, name) !== meaningOf(after, name),
  );
  const changed = (all: RtiSettings) =>
    Object.fromEntries(updatedFields.flatMap((name) => (name in all ? [[name, all[name]]] : [])));
  await auditCompany(req, ACTIONS.EPS_SETTINGS_UPDATED, company, {
    before: changed(before),
    after: changed(after),
    meta: { updatedFields },
  });
  return res.json({ success: true, data: { rtiSettings: after } });
});
