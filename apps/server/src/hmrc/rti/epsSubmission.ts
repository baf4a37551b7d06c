/** The EPS-specific steps of the submission lifecycle. */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import { buildEPSXML } from "../eps/epsXml.ts";
import { contentKey } from "../eps/preparation/epsContent.ts";
import { prepareEps } from "../eps/preparation/prepareEps.ts";
import { clock } from "../../platform/clock.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import type { EpsSubmission } from "../../records/hmrc/epsSubmissions.ts";
import { recordReportedEnd } from "../../workforce/companies/reportedEnd.ts";
import { claimAndSubmit as claimAndSubmitOne } from "./lifecycle/claimAndSubmit.ts";
import { pollOnce as pollOne } from "./lifecycle/pollOnce.ts";
import type { Preparation, SubmissionKind } from "./lifecycle/submissionKind.ts";
import type { Submission } from "./lifecycle/submissionRecords.ts";
import { epsTransport } from "./transport/transports.ts";

type Eps = Submission & EpsSubmission;

const MOST_ERRORS = 20;
const LONGEST_DETAIL = 300;

/** Refuses to send figures that differ from those the employer reviewed. */
async function prepare(eps: Eps): Promise<Preparation> {
  // Read again at sending time, so a change to the company since the review is taken into account.
  // A missing company throws.
  const company = await Companies.findById(eps.company).lean<Company>().orFail();
  const prepared = await prepareEps({ company, input: eps.input, excludeEpsId: eps._id });
  const { content, check, epsJSON, epsValidation, status } = prepared;
  const seen = contentKey(eps.content, eps.resolved);
  // Changed figures are refused even if they are valid, because nobody has reviewed them. Without
  // new content there is nothing to compare, and the check below decides.
  if (content && contentKey(content, check.resolved) !== seen) {
    return { refused: { "hmrc.lastError": "EPS_FIGURES_CHANGED" } };
  }
  // The validation is added only if there is one, so the refusal carries no undefined field.
  if (!epsJSON || status !== "ready") {
    return {
      refused: { "hmrc.lastError": "EPS_CHECK_FAILED", ...(epsValidation && { epsValidation }) },
    };
  }
  const fields = { epsJSON, epsValidation, sentOn: clock.today() };
  // The XML is built later, from the same epsJSON that goes into the fields, so the record and the
  // message agree.
  return { build: () => buildEPSXML(epsJSON), fields };
}

export const EPS: SubmissionKind<Eps> = {
  type: "eps",
  transport: epsTransport,
  claimable: {},
  // An EPS doesn't wait for another submission, and below it has nothing to release.
  mustWait: () => Promise.resolve(false),
  prepare,
  release: () => Promise.resolve(),
  rejected: (errors) => ({
    "hmrc.lastError": "EPS_HMRC_REJECTED",
    "hmrc.hmrcErrors": errors.slice(0, MOST_ERRORS),
  }),
  notSent: (reason) => ({
    "hmrc.lastError": "EPS_SEND_FAILED",
    "hmrc.detail": reason.slice(0, LONGEST_DETAIL),
  }),
  // Runs after acceptance and may be repeated. An EPS without a final part, or with schemeCeased
  // but no date, leaves the company as it is.
  async onAccepted({ company, content }, { actorId }) {
    const { schemeCeased, dateCeased } = content.final ?? {};
    if (schemeCeased && dateCeased) await recordReportedEnd(company, dateCeased, actorId);
  },
};

export function claimAndSubmit(
  epsId: string,
  companyId: string,
  auditContext?: AuditContext,
  isRequested?: boolean,
) {
  // Binds the shared lifecycle to the EPS steps, as pollOnce does below.
  return claimAndSubmitOne(EPS, epsId, companyId, auditContext, isRequested);
}

export function pollOnce(epsId: string, companyId: string, auditContext?: AuditContext) {
  return pollOne(EPS, epsId, companyId, auditContext);
}
