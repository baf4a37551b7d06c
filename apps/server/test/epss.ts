/** EPSs for tests, stored as they are given: no rule is asked. */
import type { EpsContent } from "@quorvex/contracts/eps";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import {
  type EpsSubmission,
  type EpsSubmissionRecord,
  EpsSubmissions,
} from "../src/records/hmrc/epsSubmissions.ts";

type TestEps = Omit<Partial<EpsSubmission>, "content"> & { content?: Partial<EpsContent> };

/** An EPS for tax month 6 of 2026-27 that HMRC has accepted, unless something else is given. */
export function makeEps(
  company: Pick<CompanyRecord, "_id">,
  fields: TestEps = {},
): Promise<EpsSubmissionRecord> {
  const { taxYearStart = 2026, taxMonth = 6, content } = fields;
  return EpsSubmissions.create({
    company: company._id,
    taxYearStart,
    taxYear: taxYearFromStart(taxYearStart).label,
    taxMonth,
    submissionStatus: "accepted",
    ...fields,
    content: { taxMonth, ...content },
  });
}
