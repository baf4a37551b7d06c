/** What the header of every FPS and EPS says of the employer and the sender, and what had to be left out. */
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import {
  agentAddressLines,
  agentIdOk,
  agentPostcode,
  agentPostcodeOk,
  headerString,
} from "./agent.ts";
import { isXsdEmail } from "./email.ts";
import {
  type CompanyRefFields,
  type EmployerRefs,
  normalizeRefs,
  submissionRefProblems,
  type UtrKind,
  utrKindOf,
  utrValid,
} from "./employerRefs.ts";
import { refText, textOf } from "./fieldText.ts";
import { problemItem, type RefTextKey, refTexts } from "./refMessages.ts";

export interface HeaderCompany extends CompanyRefFields {
  companyType?: unknown;
  /** "agent" for a company that an agent keeps for a client. */
  registryType?: unknown;
}

/** The account that owns an agent's companies. */
export interface HeaderAgent {
  payeAgentIdCode?: unknown;
  agentName?: unknown;
  companyName?: unknown;
  companyFullAddress?: unknown;
  companyPostcode?: unknown;
  email?: unknown;
}

/** An empty string means that the value isn't sent. */
export interface AgentBlock {
  id: string;
  company: string;
  lines: string[];
  postCode: string;
  email: string;
}

export interface HeaderInput {
  company: HeaderCompany;
  agent?: HeaderAgent | null;
  /** One address, or several in order of preference. */
  principalEmail?: unknown;
  kind?: "FPS" | "EPS";
}

export interface HeaderValues {
  refs: EmployerRefs;
  /** Problems that block the submission. */
  problems: DataProblem[];
  sender: "Agent" | "Employer";
  utrKind: UtrKind | null;
  utr: string;
  principalEmail: string;
  agent: AgentBlock | null;
  /** What was left out because HMRC would refuse it. */
  warnings: DataProblem[];
}

/** A value that is sent, and the warning when it can't be. */
interface Sendable {
  value: string;
  warning?: DataProblem;
}

export function senderOf(company: HeaderCompany | null | undefined): "Agent" | "Employer" {
  return company?.registryType === "agent" ? "Agent" : "Employer";
}

function omitted(code: string, field: string, textKey: RefTextKey): Sendable {
  return { value: "", warning: problemItem(code, field, refTexts(textKey)) };
}

function utrToSend(company: HeaderCompany, utr: string, kind: "FPS" | "EPS"): Sendable {
  const utrKind = utrKindOf(company.companyType);
  if (utr === "") {
    const typed = textOf(company.utrNumber).trim() !== "";
    return typed ? omitted("FPS_UTR_OMITTED", "utrNumber", "FPS_UTR_OMITTED") : { value: "" };
  }
  if (utrKind === null) return omitted("FPS_UTR_OMITTED", "companyType", "FPS_UTR_NO_TYPE");
  if (!utrValid(utr)) return omitted("FPS_UTR_OMITTED", "utrNumber", "FPS_UTR_OMITTED");
  // An EPS has no element for a self-assessment reference.
  return { value: kind === "EPS" && utrKind === "SAUTR" ? "" : utr };
}

function emailToSend(emails: unknown, field: "principal" | "agent"): Sendable {
  const given = (Array.isArray(emails) ? emails : [emails])
    .map((email) => textOf(email).trim())
    .filter(Boolean);
  const value = given.find(isXsdEmail);
  if (value !== undefined) return { value };
  return given.length === 0
    ? { value: "" }
    : omitted("FPS_EMAIL_OMITTED", field, `FPS_EMAIL_OMITTED_${field}`);
}

function agentIdToSend(agent: HeaderAgent): Sendable {
  const value = refText(agent.payeAgentIdCode);
  return value === "" || agentIdOk(value)
    ? { value }
    : omitted("FPS_AGENT_ID_OMITTED", "payeAgentIdCode", "FPS_AGENT_ID_OMITTED");
}

function agentPostcodeToSend(agent: HeaderAgent): Sendable {
  const value = agentPostcode(agent.companyPostcode);
  return value === "" || agentPostcodeOk(value)
    ? { value }
    : omitted("FPS_AGENT_POSTCODE_OMITTED", "companyPostcode", "FPS_AGENT_POSTCODE_OMITTED");
}

export function headerValues(input: HeaderInput): HeaderValues {
  const { company, kind = "FPS" } = input;
  const refs = normalizeRefs(company);
  const sender = senderOf(company);
  const warnings: DataProblem[] = [];
  const send = ({ value, warning }: Sendable) => {
    if (warning) warnings.push(warning);
    return value;
  };
  const agentBlock = (agent: HeaderAgent): AgentBlock => ({
    id: send(agentIdToSend(agent)),
    postCode: send(agentPostcodeToSend(agent)),
    email: send(emailToSend(agent.email, "agent")),
    company: headerString(agent.agentName) || headerString(agent.companyName),
    lines: agentAddressLines(agent.companyFullAddress),
  });
  const utr = send(utrToSend(company, refs.utr, kind));
  const principalEmail = send(emailToSend(input.principalEmail, "principal"));
  const agent = sender === "Agent" && input.agent ? agentBlock(input.agent) : null;
  const problems = submissionRefProblems(refs);
  const utrKind = utrKindOf(company.companyType);
  return { refs, problems, sender, utrKind, utr, principalEmail, agent, warnings };
}
