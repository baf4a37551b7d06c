/** Builds the EPS JSON from validated content, in HMRC's character sets. */
import type { User } from "@quorvex/contracts/account";
import type { CompanyType } from "@quorvex/contracts/company";
import type { EpsAgent, EpsCheck, EpsContent, EpsJson } from "@quorvex/contracts/eps";
import { cisEntered } from "@quorvex/rules/rti/cisSuffered";
import { yearLabel } from "@quorvex/rules/rti/epsCalendar";
import {
  type AgentBlock,
  type HeaderAgent,
  type HeaderCompany,
  headerValues,
} from "@quorvex/rules/rti/headerValues";
import { rtiAccountText, rtiPhone } from "@quorvex/rules/rti/rtiText";
import { namesSectors } from "@quorvex/rules/rti/stateAid";
import { contactName } from "../fps/fpsHeader.ts";

/** Companies with a Corporation Tax reference. */
const LIMITED: readonly CompanyType[] = ["private_limited", "social_enterprise"];

/**
 * Takes the type as unknown, so a raw value can be tested; a missing type matches nothing and
 * gives false.
 */
export function isLimited({ companyType }: { companyType?: unknown }): boolean {
  return LIMITED.some((type) => type === companyType);
}

/** The account that submits for its client. */
export type EpsSender = HeaderAgent &
  Partial<Pick<User, "title" | "firstName" | "lastName" | "companyTelephone">>;

export interface EpsJsonSources {
  company: HeaderCompany;
  agent?: EpsSender | null;
  /** The start year of the tax year. */
  y: number;
  eps: EpsContent;
  /** The dates that validation resolved for the chosen months. */
  resolved?: EpsCheck["resolved"];
}

/**
 * Empty strings in the block mean missing values, so their keys are left out. The name is
 * different: its key stays and holds null when contactName gives nothing, as for a surname of 中.
 */
function agentOf(block: AgentBlock, sender: EpsSender): EpsAgent {
  const { id, company, lines, postCode, email } = block;
  return {
    ...(id !== "" && { agentId: id }),
    ...(company !== "" && { company }),
    address: { lines, ...(postCode !== "" && { postCode }), country: "GB" },
    contact: {
      name: contactName(sender.title, sender.firstName, sender.lastName) ?? null,
      email: { address: email },
      telephone: { number: rtiPhone(sender.companyTelephone) },
    },
  };
}

/** HMRC refuses an empty group, so there is none without a recovery or a CIS amount. */
function recoverableOf(eps: EpsContent): EpsJson["recoverable"] {
  const { taxMonth, recoverable, cisSuffered } = eps;
  // The list of included types decides, not the amounts, so a recovery of 0 still counts and
  // amounts beside an empty list are dropped.
  const recovers = recoverable !== undefined && recoverable.included.length > 0;
  const hasCis = cisEntered(cisSuffered);
  if (!recovers && !hasCis) return undefined;
  // hasCis is tested instead of the amount, because a CIS amount of 0 must still be sent. With no
  // recovery and cisSuffered 0, the result has empty recovered and compensation objects and
  // cisSuffered 0.
  return {
    taxMonth,
    recovered: recovers ? recoverable.recovered : {},
    compensation: (recovers && recoverable.compensation) || {},
    ...(hasCis && { cisSuffered: Number(cisSuffered) }),
  };
}

/** Lengths are already validated, so nothing is truncated. */
function accountOf(account: NonNullable<EpsContent["account"]>): EpsJson["account"] {
  const { holder, accountNo, sortCode, buildingSocRef } = account;
  // The reference is tested after its conversion, so one that comes out empty leaves no key.
  const reference = rtiAccountText(buildingSocRef);
  return {
    holder: rtiAccountText(holder),
    accountNo,
    sortCode,
    ...(reference !== "" && { buildingSocRef: reference }),
  };
}

/**
 * An empty object counts as true when createEPSJSON spreads the parts, so a claim that names no
 * sector has to become undefined here.
 */
function sectorsOf({ empAllce, deMinimis = {} }: EpsContent, y: number): EpsJson["deMinimis"] {
  return namesSectors(y, empAllce) && Object.keys(deMinimis).length > 0 ? deMinimis : undefined;
}

function finalOf({ final }: EpsContent): EpsJson["finalSubmission"] {
  // A date of cessation is kept only together with schemeCeased; one left over beside forYear
  // alone is dropped.
  if (!final?.forYear && !final?.schemeCeased) return undefined;
  return {
    ...(final.schemeCeased && {
      becauseSchemeCeased: true,
      ...(final.dateCeased && { dateSchemeCeased: final.dateCeased }),
    }),
    ...(final.forYear && { forYear: true }),
  };
}

/**
 * Derives the header values and the conditional groups first, then spreads each group in only if
 * it exists, so an absent group has no key at all. The noPayment and inactivity dates come from
 * resolved, never from eps, so a caller that omits resolved gets neither.
 */
export function createEPSJSON({ company, agent, y, eps, resolved = {} }: EpsJsonSources): EpsJson {
  const { refs, sender, utr, agent: block } = headerValues({ company, agent, kind: "EPS" });
  const { noPayment, inactivity } = resolved;
  const { empAllce, levy, account } = eps;
  const deMinimis = sectorsOf(eps, y);
  const recoverable = recoverableOf(eps);
  const finalSubmission = finalOf(eps);
  // A levy object counts as true even with levyDueYTD 0, so a levy of 0 is reported, for the month
  // of the summary.
  return {
    taxYear: yearLabel(y),
    sender,
    ...(block && agent && { agent: agentOf(block, agent) }),
    employerData: {
      taxOfficeNumber: refs.officeNo,
      taxOfficeReference: refs.payeRef,
      accountsOfficeReference: refs.aoRef,
      ...(utr !== "" && { COTAXRef: utr }),
    },
    ...(noPayment && { noPayment }),
    ...(inactivity && { inactivity }),
    ...(empAllce && { empAllceInd: empAllce }),
    ...(deMinimis && { deMinimis }),
    ...(recoverable && { recoverable }),
    ...(levy && {
      levy: {
        levyDueYTD: levy.levyDueYTD,
        taxMonth: eps.taxMonth,
        annualAllce: levy.annualAllowance,
      },
    }),
    ...(account && { account: accountOf(account) }),
    ...(finalSubmission && { finalSubmission }),
  };
}
