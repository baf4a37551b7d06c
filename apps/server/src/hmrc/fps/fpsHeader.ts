/** The FPS header: the employer's references, the director as its contact, and the agent. */
import type { User } from "@quorvex/contracts/account";
import type { Company } from "@quorvex/contracts/company";
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsAgent, FpsContact, FpsJson } from "@quorvex/contracts/fps";
import {
  type AgentBlock,
  type HeaderAgent,
  type HeaderCompany,
  type HeaderValues,
  headerValues,
} from "@quorvex/rules/rti/headerValues";
import { rtiContactFore, rtiContactSur, rtiPhone } from "@quorvex/rules/rti/rtiText";

/** The user who sends the run. */
export type FpsSender = HeaderAgent & Partial<Pick<User, "title" | "firstName" | "lastName">>;
export type FpsCompany = HeaderCompany & Pick<Company, "companyEmail" | "companyTelephone">;
export type FpsDirector = Partial<Pick<Employee, "title" | "firstName" | "lastName" | "email">>;

/**
 * The agent and the director may be absent; only the company is required.
 */
export interface HeaderSources {
  agentInfo?: FpsSender | null;
  company: FpsCompany;
  companyDirector?: FpsDirector | null;
}

/** HMRC's pattern for the title of a contact. */
const CONTACT_TITLE = /^[A-Za-z][A-Za-z'-]{0,3}$/u;
/** HMRC's limit for each name of a contact. */
const LONGEST_CONTACT_NAME = 35;

/** Null if a name is missing or too long: the schema doesn't need a contact's name, so none is cut. */
export function contactName(
  title: string | undefined,
  first: string | undefined,
  last: string | undefined,
): FpsContact["name"] | null {
  const [forename, surname] = [rtiContactFore(first), rtiContactSur(last)];
  const fits = (name: string) => name !== "" && name.length <= LONGEST_CONTACT_NAME;
  // The length is measured after the conversion to HMRC's characters. A surname of 36 characters
  // drops the whole name, but the contact can still carry its e-mail and telephone.
  if (!fits(forename) || !fits(surname)) return null;
  // Other characters are removed before the test, so "Mr." is sent as "Mr". "Doctor" is longer
  // than four letters, so the title is omitted and the name still sent.
  const short = (title ?? "").replace(/[^A-Za-z'-]/gu, "");
  return { ...(CONTACT_TITLE.test(short) && { title: short }), forename, surname };
}

/**
 * Builds a contact from whatever parts are usable; empty text for the address means that there is
 * none.
 */
function contactOf(
  person: Omit<FpsDirector, "email"> | null | undefined,
  address: string,
  phone?: string,
): FpsContact | null {
  const name = contactName(person?.title, person?.firstName, person?.lastName);
  const number = rtiPhone(phone);
  const preferred = { type: "work", preferred: true } as const;
  const contact: FpsContact = {
    ...(name && { name }),
    ...(address !== "" && { email: { address, ...preferred } }),
    ...(number !== "" && { telephone: { number, ...preferred } }),
  };
  // Null instead of an empty object lets the callers leave out the whole contact.
  return Object.keys(contact).length > 0 ? contact : null;
}

function agentOf(block: AgentBlock, sender: FpsSender | null | undefined): FpsAgent {
  // The name is that of the user who sends the run, but the e-mail comes from the agent block. No
  // telephone is passed, so an agent's contact never has one.
  const contact = contactOf(sender, block.email);
  // The ID, company and contact are left out when empty, while the address key is always set.
  return {
    ...(block.id !== "" && { agentId: block.id }),
    ...(block.company !== "" && { company: block.company }),
    address: { lines: block.lines, ...(block.postCode !== "" && { postCode: block.postCode }) },
    ...(contact && { contact }),
  };
}

/**
 * Both the check and the header get their values here, so the check judges the same values that
 * the header sends. The director's e-mail is offered before the company's.
 */
function valuesOf({ agentInfo, company, companyDirector }: HeaderSources): HeaderValues {
  const principalEmail = [companyDirector?.email, company.companyEmail];
  return headerValues({ company, agent: agentInfo, principalEmail, kind: "FPS" });
}

/** Header `problems` block the FPS; `warnings` name data that is omitted from it. */
export function fpsHeaderCheck(
  agentInfo: FpsSender | null | undefined,
  company: FpsCompany,
  companyDirector: FpsDirector | null | undefined,
): { problems: DataProblem[]; warnings: DataProblem[] } {
  const { problems, warnings } = valuesOf({ agentInfo, company, companyDirector });
  return { problems, warnings };
}

/**
 * Builds the header without looking at the problems in the values. A caller that must not send a
 * blocked FPS has to consult fpsHeaderCheck with the same sources.
 */
export function fpsHeader(
  sources: HeaderSources,
): Pick<FpsJson, "sender" | "employerData" | "principal" | "agent"> {
  const { agentInfo, company, companyDirector } = sources;
  const { sender, refs, utrKind, utr, principalEmail, agent } = valuesOf(sources);
  const contact = contactOf(companyDirector, principalEmail, company.companyTelephone);
  // The tax reference is stored under the key that utrKind names, and only if it has a value. The
  // principal is present only if the director or the company gives a usable contact, and the agent
  // only if headerValues returned a block for one.
  return {
    sender,
    employerData: {
      taxOfficeNumber: refs.officeNo,
      taxOfficeReference: refs.payeRef,
      accountsOfficeReference: refs.aoRef,
      ...(utrKind && utr !== "" && { [utrKind]: utr }),
    },
    ...(contact && { principal: { contact } }),
    ...(agent && { agent: agentOf(agent, agentInfo) }),
  };
}
