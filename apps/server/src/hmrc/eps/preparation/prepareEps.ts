/** Builds an EPS from the employer's choices and validates it against our rules and HMRC's schema. */
import type { User } from "@quorvex/contracts/account";
import type {
  EpsCheck,
  EpsContent,
  EpsFigures,
  EpsInput,
  EpsJson,
  EpsValidation,
} from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { SUPPORTED_TAX_YEARS } from "@quorvex/rules/calendar/taxCalendar";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { checkEps, type EpsContext } from "@quorvex/rules/rti/epsRules";
import { headerValues, senderOf } from "@quorvex/rules/rti/headerValues";
import { summarize, validateEps } from "../../govtalk/gate.ts";
import { clock } from "../../../platform/clock.ts";
import { messageOf } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import type { Company } from "../../../records/workforce/companies.ts";
import { Users } from "../../../records/accounts/users.ts";
import { createEPSJSON, type EpsSender, isLimited } from "../epsJson.ts";
import { buildEPSXML } from "../epsXml.ts";
import { computeEpsFigures } from "../figures/epsFigures.ts";
import { contentFrom } from "./epsContent.ts";

export interface EpsRequest {
  company: Company;
  input: EpsInput;
  /** The EPS being revalidated or sent. */
  excludeEpsId?: AnyId | null;
  today?: Day;
}

/** `content` and `figures` are absent only if the tax year or month is invalid. */
export interface RefusedEps {
  ok: false;
  check: EpsCheck;
  content?: EpsContent;
  figures?: EpsFigures;
  epsJSON?: undefined;
  epsValidation?: undefined;
  status: "draft";
}

/** An EPS that passed our rules. It is ready if it also passes HMRC's schema and business rules. */
export interface BuiltEps {
  ok: boolean;
  check: EpsCheck;
  content: EpsContent;
  figures: EpsFigures;
  /** Null if the build failed. */
  epsJSON: EpsJson | null;
  epsValidation: EpsValidation;
  status: "ready" | "draft";
}

export type PreparedEps = RefusedEps | BuiltEps;

const MAX_DETAIL = 300;

/** The error code for an unsupported tax year or invalid tax month, or null. */
function periodError({ taxYearStart, taxMonth }: EpsInput): string | null {
  if (!SUPPORTED_TAX_YEARS.includes(taxYearStart)) return "EPS_TAXYEAR_UNSUPPORTED";
  const isMonth = Number.isInteger(taxMonth) && taxMonth >= 1 && taxMonth <= 12;
  return isMonth ? null : "EPS_TAXMONTH";
}

function contextOf(company: Company, figures: EpsFigures, today: Day): EpsContext {
  const { eaClaimed, finalEpsSent, ceasedEpsSent } = figures.history;
  return {
    ...figures,
    today,
    limitedCompany: isLimited(company),
    cotaxRef: normalizeRefs(company).utr,
    eaClaimed,
    finalEpsSent,
    ceasedEpsSent,
  };
}

function checkOf(company: Company, eps: EpsContent & { y: number }, context: EpsContext): EpsCheck {
  const check = checkEps(eps, context);
  const { problems } = headerValues({ company, agent: null, kind: "EPS" });
  return {
    ...check,
    ok: check.ok && problems.length === 0,
    errors: [...check.errors, ...problems],
  };
}

const SENDER_FIELDS = [
  "title",
  "firstName",
  "lastName",
  "email",
  "payeAgentIdCode",
  "agentName",
  "companyName",
  "companyFullAddress",
  "companyPostcode",
  "companyTelephone",
] as const satisfies readonly (keyof User)[];

function senderFor(company: Company): Promise<EpsSender | null> | null {
  if (senderOf(company) !== "Agent" || !company.agentId) return null;
  return pick(Users, SENDER_FIELDS).findById(company.agentId);
}

async function build(
  company: Company,
  eps: EpsContent,
  { y, resolved }: { y: number; resolved: EpsCheck["resolved"] },
): Promise<Pick<BuiltEps, "epsJSON" | "epsValidation">> {
  const agent = await senderFor(company);
  try {
    const epsJSON = createEPSJSON({ company, agent, y, eps, resolved });
    const epsValidation = summarize(
      await validateEps(buildEPSXML(epsJSON), undefined, company.agentId ?? company._id),
    );
    return { epsJSON, epsValidation };
  } catch (error) {
    const detail = messageOf(error).slice(0, MAX_DETAIL);
    const reason = "EPS_BUILD_FAILED";
    return { epsJSON: null, epsValidation: { validated: false, error: true, reason, detail } };
  }
}

/**
 * Runs on preview, creation, revalidation and sending, so HMRC gets the data as of sending. Invalid input
 * returns error codes; only a database failure throws.
 */
export async function prepareEps(request: EpsRequest): Promise<PreparedEps> {
  const { company, input, excludeEpsId = null, today = clock.today() } = request;
  const { taxYearStart: y, taxMonth } = input;
  const code = periodError(input);
  if (code !== null) {
    const check = { ok: false, errors: [{ code }], warnings: [], resolved: {} };
    return { ok: false, check, status: "draft" };
  }
  const figures = await computeEpsFigures({ company, y, taxMonth, excludeEpsId, today });
  const content = contentFrom(input, figures, company);
  const check = checkOf(company, { y, ...content }, contextOf(company, figures, today));
  if (!check.ok) return { ok: false, check, content, figures, status: "draft" };

  const built = await build(company, content, { y, resolved: check.resolved });
  const { epsValidation } = built;
  const ok = epsValidation.validated && epsValidation.valid;
  return { ok, check, content, figures, ...built, status: ok ? "ready" : "draft" };
}
