/** The codes and references that people type and read out during a company transfer. */
import type { EmployerRefs } from "../rti/employerRefs.ts";

export type ClaimRefs = Pick<EmployerRefs, "officeNo" | "payeRef" | "aoRef">;

export const CODE_BYTES = 8;

/** Without 0, 1, I and O, which look alike. With 32 characters every one is equally likely. */
const ALPHABET = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
const PAYE_REFERENCE = /^(\d{3})\/([A-Z\d]{1,10})$/u;
const ACCOUNTS_OFFICE_REFERENCE = /^\d{3}P[A-Z]\d{7}[\dX]$/u;

function compact(typed: unknown): string {
  return typeof typed === "string" ? typed.replaceAll(/\s/gu, "").toUpperCase() : "";
}

/** The two employer references as a claimant typed them; null unless both are well-formed. */
export function claimRefs(employerPayeRef: unknown, accountsOfficeRef: unknown): ClaimRefs | null {
  const [, officeNo, payeRef] = PAYE_REFERENCE.exec(compact(employerPayeRef)) ?? [];
  const aoRef = compact(accountsOfficeRef);
  if (!officeNo || !payeRef || !ACCOUNTS_OFFICE_REFERENCE.test(aoRef)) return null;
  return { officeNo, payeRef, aoRef };
}

/** Equal for two records of one PAYE scheme; null if a reference is missing. */
export function refsOf({ officeNo, payeRef, aoRef }: ClaimRefs): string | null {
  return officeNo && payeRef && aoRef ? `${officeNo}/${payeRef}/${aoRef}` : null;
}

/** "123/•••56". At most two characters show, and always fewer than half of them. */
export function maskPayeRef(officeNo: string, payeRef: string): string {
  if (!officeNo && !payeRef) return "";
  const shown = Math.min(2, Math.floor((payeRef.length - 1) / 2));
  return `${officeNo}/•••${shown > 0 ? payeRef.slice(-shown) : ""}`;
}

function inGroups(characters: string): string {
  return `${characters.slice(0, 4)}-${characters.slice(4)}`;
}

/** "XXXX-XXXX", from `CODE_BYTES` random bytes. */
export function makeTransferCode(bytes: Uint8Array): string {
  return inGroups(Array.from(bytes, (byte) => ALPHABET.charAt(byte % ALPHABET.length)).join(""));
}

/** "QV-XXXX-XXXX", from `CODE_BYTES` random bytes. */
export function makeAgentCode(bytes: Uint8Array): string {
  return `QV-${makeTransferCode(bytes)}`;
}

/** A typed code without spaces and hyphens, in upper case. */
export function bareCode(typed: unknown): string {
  return compact(typed).replaceAll("-", "");
}

/** A typed agent code in its stored form; null if it can't be one. */
export function readAgentCode(typed: unknown): string | null {
  const characters = /^QV([A-Z\d]{8})$/u.exec(bareCode(typed))?.[1];
  return characters ? `QV-${inGroups(characters)}` : null;
}

export function transferRef(year: number, sequence: number): string {
  return `TR-${year}-${String(sequence).padStart(6, "0")}`;
}
