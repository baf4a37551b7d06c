/** The agent who submits for a client: ID, postcode and address lines as the IRheader takes them. */
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import { MAX_LINE, MAX_LINES, packLines } from "./addressLines.ts";
import { fits, fitTo, HEADER_STRING_SET } from "./characterSets.ts";
import { emailProblem } from "./email.ts";
import { refText, textOf } from "./fieldText.ts";
import { refError } from "./refMessages.ts";
import { rtiLine, toAscii } from "./rtiText.ts";

const MAX_POSTCODE = 8;

export function headerString(text: unknown, max: number = MAX_LINE): string {
  return fitTo(HEADER_STRING_SET, toAscii(text)).slice(0, max).trim();
}

/** An ID is sent unchanged or not at all: invalid characters are never replaced. */
export function agentIdOk(value: unknown): boolean {
  const id = refText(value);
  return id !== "" && id.length <= MAX_LINE && fits(HEADER_STRING_SET, id);
}

/** The agent's postcode as it is stored and sent; abroad it needn't have the UK form. */
export function agentPostcode(value: unknown): string {
  return rtiLine(refText(value)).toUpperCase();
}

export function agentPostcodeOk(value: unknown): boolean {
  const postcode = agentPostcode(value);
  return postcode !== "" && postcode.length <= MAX_POSTCODE;
}

function slices(word: string): string[] {
  return Array.from({ length: Math.ceil(word.length / MAX_LINE) }, (_, index) =>
    word.slice(index * MAX_LINE, (index + 1) * MAX_LINE),
  );
}

/** Breaks a part that is too long for one line between its words, and a longer word where the line ends. */
function wrap(part: string): string[] {
  if (part.length <= MAX_LINE) return [part];
  const pieces: string[] = [];
  let piece = "";
  for (const word of part.split(" ").flatMap(slices)) {
    const joined = piece === "" ? word : `${piece} ${word}`;
    if (joined.length > MAX_LINE) pieces.push(piece);
    piece = joined.length > MAX_LINE ? word : joined;
  }
  return [...pieces, piece];
}

/** At most four lines. Any overflow is appended to the fourth line and truncated. */
export function agentAddressLines(address: unknown): string[] {
  const text = Array.isArray(address) ? address.map(textOf).join("\n") : refText(address);
  const parts = text
    .split(/[\r\n,]/u)
    .map(rtiLine)
    .filter(Boolean);
  const lines = packLines(parts.flatMap(wrap));
  if (lines.length <= MAX_LINES) return lines;
  const last = lines.slice(MAX_LINES - 1).join(", ");
  return [...lines.slice(0, MAX_LINES - 1), last.slice(0, MAX_LINE).trim()];
}

export interface AgentProfile {
  payeAgentIdCode?: unknown;
  companyPostcode?: unknown;
  email?: unknown;
}

/** The validation errors that block saving an agent's profile. Empty values are allowed. */
export function validateAgentProfile(profile: AgentProfile): DataProblem[] {
  const { payeAgentIdCode, companyPostcode, email } = profile;
  const problems: DataProblem[] = [];
  if (refText(payeAgentIdCode) !== "" && !agentIdOk(payeAgentIdCode)) {
    problems.push(refError("AGENT_ID_INVALID", "payeAgentIdCode"));
  }
  if (agentPostcode(companyPostcode) !== "" && !agentPostcodeOk(companyPostcode)) {
    problems.push(refError("AGENT_POSTCODE_INVALID", "companyPostcode"));
  }
  if (emailProblem(email) !== null) problems.push(refError("EMAIL_INVALID", "email"));
  return problems;
}
