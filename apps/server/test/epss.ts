/** EPS fixtures. They are stored as given, without any business rule being checked. */
import type { EpsContent } from "@quorvex/contracts/eps";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import type { CompanyRecord } from "../src/records/workforce/companies.ts";
import {
  type EpsSubmission,
  type EpsSubmissionRecord,
  EpsSubmissions,
} from "../src/records/hmrc/epsSubmissions.ts";

type TestEps = Omit<Partial<EpsSubmission>, "content"> & { content?: Partial<EpsContent> };

/** By default, an accepted EPS for tax month 6 of 2026-27. */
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
