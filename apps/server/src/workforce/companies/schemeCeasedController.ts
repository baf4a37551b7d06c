/** The day on which a company's PAYE scheme ceased, which its last FPS or EPS reports. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import type { AuditAction } from "@quorvex/contracts/auditActions";
import { toYmd } from "@quorvex/rules/calendar/days";
import { FINAL_TEXTS, type FinalCode } from "@quorvex/rules/rti/finalMessages";
import { ceasedDayOf, validateSchemeCeasedInput } from "@quorvex/rules/rti/schemeCeased";
import type { Request } from "express";
import { ceasedSent } from "../payrollHistory/ceasedSent.ts";
import { isPaidAgainAfter } from "../payrollHistory/paydays.ts";
import { type Refused, refused } from "../../platform/requests/refused.ts";
import { clock } from "../../platform/clock.ts";
import type { Company, CompanyRecord } from "../../records/workforce/companies.ts";
import { auditCompany } from "./companyAudit.ts";
import { ACTIVE, forCompany } from "./companyHandler.ts";

type Stored = NonNullable<Company["schemeCeased"]>;

const NOT_CEASED = { status: false, date: null, reason: null } as const;

function ceasingRefused(status: number, code: string, field?: string): Refused {
  return refused(status, { code, field, ...FINAL_TEXTS[code as FinalCode] });
}

/** The response form, with the date as YYYY-MM-DD. */
function shown({ status, date, reason }: Stored) {
  return { status, date: date && toYmd(date), reason };
}

async function store(
  { req, company }: { req: Request; company: CompanyRecord },
  next: Stored,
  action: AuditAction,
) {
  const before = shown(company.schemeCeased ?? NOT_CEASED);
  company.schemeCeased = next;
  company.updatedAt = new Date();
  await company.save();
  const after = shown(next);
  await auditCompany(req, action, company, {
    before: { schemeCeased: before },
    after: { schemeCeased: after },
  });
  return { _id: company._id, schemeCeased: after };
}

/**
 * HMRC knows the recorded day. Another one is a typing error, which can be corrected. Once people are paid again, the record can
 * be withdrawn, or get the day of the next end.
 */
async function isLocked({ _id, schemeCeased }: CompanyRecord): Promise<boolean> {
  const day = ceasedDayOf(schemeCeased);
  if (!(await ceasedSent(_id, { day }))) return false;
  return day === null || !(await isPaidAgainAfter(_id, day, clock.today()));
}

export const updateSchemeCeased = forCompany<typeof companiesApi.setSchemeCeased>(
  "updateSchemeCeased",
  ACTIVE,
  async (request) => {
    const { req, res, company } = request;
    // A company without a record can always get one: HMRC may have been told by an earlier release.
    if ((await isLocked(company)) && company.schemeCeased?.status)
      return ceasingRefused(409, "SCHEME_CEASED_ALREADY_SENT");
    const checked = validateSchemeCeasedInput(req.body, clock.today());
    if (!checked.ok) {
      const [error] = checked.errors;
      return ceasingRefused(400, error?.code ?? "", error?.field);
    }
    const { date, reason } = checked.value;
    const ceased = { status: true, date: new Date(date), reason };
    const data = await store(request, ceased, "company.scheme-ceased.updated");
    const message = "Şirket durdurma bilgisi başarıyla güncellendi";
    return res.json({ success: true, message, data });
  },
);

export const resetSchemeCeased = forCompany<typeof companiesApi.resetSchemeCeased>(
  "resetSchemeCeased",
  ACTIVE,
  async (request) => {
    const { res, company } = request;
    if (await isLocked(company)) return ceasingRefused(409, "SCHEME_CEASED_ALREADY_SENT");
    const data = await store(request, NOT_CEASED, "company.scheme-ceased.reset");
    const message = "Şirket durdurma bilgisi başarıyla sıfırlandı";
    return res.json({ success: true, message, data });
  },
);
