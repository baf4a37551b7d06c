/** The people in the IRheader of an FPS or EPS: the employer's contact, and the agent who submits. */
import { rtiLine } from "@quorvex/rules/rti/rtiText";
import { element, isGiven, optionalText, textElement } from "./xml.ts";

/**
 * Callers may give a flag as a boolean or as the word itself; `yesNo` turns both into the word.
 */
type YesNo = boolean | "yes" | "no";

/** A contact in the message data. Missing parts are omitted from the XML. */
export interface Contact {
  name?: { title?: string; forename?: string; surname?: string } | null;
  email?: { address?: string; type?: string; preferred?: YesNo } | null;
  telephone?: {
    number?: string;
    extension?: string;
    type?: string;
    mobile?: YesNo;
    preferred?: YesNo;
  } | null;
}

export interface AgentParty {
  agentId?: string;
  company?: string;
  /** Lines as a list, or as one text with commas. */
  address?: { lines?: readonly string[] | string; postCode?: string; country?: string } | null;
  contact?: Contact | null;
}

/**
 * Counted after blank lines are removed; further lines are dropped without an error.
 */
const MAX_AGENT_LINES = 4;

/**
 * False becomes "no", so an explicit refusal stays distinct from a flag that wasn't given, which
 * stays undefined.
 */
function yesNo(value: YesNo | undefined): string | undefined {
  if (typeof value === "boolean") return value ? "yes" : "no";
  return value;
}

function nameXml(name: Contact["name"]): string {
  if (!name) return "";
  return element(
    "Name",
    optionalText("Ttl", name.title) +
      optionalText("Fore", name.forename) +
      optionalText("Sur", name.surname),
  );
}

function telephoneXml(telephone: Contact["telephone"]): string {
  // Without a number the extension and the attributes are dropped too. The trim is only for this
  // test: the number is passed on as given.
  if (!telephone?.number?.trim()) return "";
  const { number, extension, type, mobile, preferred } = telephone;
  return element(
    "Telephone",
    textElement("Number", number) + optionalText("Extension", extension),
    {
      Type: type,
      Mobile: yesNo(mobile),
      Preferred: yesNo(preferred),
    },
  );
}

/**
 * Shared by the principal and the agent. Each part that is missing adds an empty string, so the
 * parts can simply be joined.
 */
function contactXml(contact: Contact): string {
  const { email } = contact;
  const attributes = { Type: email?.type, Preferred: yesNo(email?.preferred) };
  return element(
    "Contact",
    nameXml(contact.name) +
      optionalText("Email", email?.address, attributes) +
      telephoneXml(contact.telephone),
  );
}

export function buildPrincipalXML(
  principal: { contact?: Contact | null } | null | undefined,
): string {
  // No principal gives no text at all, while a principal without a contact still goes to
  // `element`, with empty content.
  if (!principal) return "";
  return element("Principal", principal.contact ? contactXml(principal.contact) : "");
}

/** HMRC refuses an address without a line, whatever else it holds. */
function agentAddressXml(address: AgentParty["address"]): string {
  const given = address?.lines ?? [];
  // Only a single text is split at commas; a list entry keeps its own. Blank lines go before the
  // cut, so they don't use up places: "A,B,,C,D,E" gives A, B, C and D, and E is lost.
  const lines = (typeof given === "string" ? given.split(",") : given)
    .map(rtiLine)
    .filter(Boolean)
    .slice(0, MAX_AGENT_LINES);
  if (lines.length === 0) return "";
  return element(
    "Address",
    lines.map((line) => textElement("Line", line)).join("") +
      optionalText("PostCode", address?.postCode) +
      optionalText("Country", address?.country),
  );
}

export function buildAgentXML(agent: AgentParty | null | undefined): string {
  // An empty string lets the caller join the result into the header without testing for an agent.
  if (!agent) return "";
  return element(
    "Agent",
    optionalText("AgentID", agent.agentId) +
      optionalText("Company", agent.company) +
      agentAddressXml(agent.address) +
      (isGiven(agent.contact) ? contactXml(agent.contact) : ""),
  );
}
