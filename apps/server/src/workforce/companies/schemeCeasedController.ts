/** The day on which a company's PAYE scheme ceased, which its last FPS or EPS reports. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import type { AuditAction } from "@quorvex/contracts/auditActions";
import { toYmd } from "@quorvex/rules/calendar/days";
import { FINAL_TEXTS, type FinalCode } from "@quorvex/rules/rti/finalMessages";
import { validateSchemeCeasedInput } from "@quorvex/rules/rti/schemeCeased";
import type { Request } from "express";
import { ceasedSent } from "../payrollHistory/ceasedSent.ts";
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

export const updateSchemeCeased = forCompany<typeof companiesApi.setSchemeCeased>(
  "updateSchemeCeased",
  ACTIVE,
  async (request) => {
    const { req, res, company } = request;
    if (await ceasedSent(company._id)) return ceasingRefused(409, "SCHEME_CEASED_ALREADY_SENT");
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
    if (await ceasedSent(company._id)) return ceasingRefused(409, "SCHEME_CEASED_ALREADY_SENT");
    const data = await store(request, NOT_CEASED, "company.scheme-ceased.reset");
    const message = "Şirket durdurma bilgisi başarıyla sıfırlandı";
    return res.json({ success: true, message, data });
  },
);
