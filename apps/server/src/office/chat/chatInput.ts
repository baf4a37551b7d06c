/** Reads what a client sends to the team chat or to a client chat. */
import { type ChatRef, MAX_REFS, REF_KINDS } from "@quorvex/contracts/chat";
import { isRecordId } from "../../platform/database/recordId.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { fieldsOf, numberOf } from "../shared/input.ts";

/** The text to store: line breaks as "\n", no other control character but the tab, and trimmed. */
export function cleanText(value: unknown): string {
  if (typeof value !== "string") return "";
  return value
    .replaceAll(/\r\n?/gu, "\n")
    .replaceAll(/[^\P{Cc}\n\t]/gu, "")
    .trim();
}

/** A message number: a whole number from 0, sent as a number or as text. */
export function seqOf(value: unknown): number | undefined {
  const seq = numberOf(value);
  return seq !== undefined && Number.isInteger(seq) && seq >= 0 ? seq : undefined;
}

export function refKey({ kind, id }: ChatRef): string {
  return `${kind}:${id}`;
}

function parseRef(entry: unknown): ChatRef | null {
  const { kind, id } = fieldsOf(entry);
  const knownKind = oneOf(REF_KINDS, kind);
  return knownKind && isRecordId(id) ? { kind: knownKind, id: id.toLowerCase() } : null;
}

/** The distinct references in the order sent; null when the value is malformed. */
export function parseRefs(value: unknown): ChatRef[] | null {
  const entries = value ?? [];
  if (!Array.isArray(entries) || entries.length > MAX_REFS) return null;
  const refs = entries.map(parseRef);
  if (!refs.every((ref) => ref !== null)) return null;
  return [...new Map(refs.map((ref) => [refKey(ref), ref])).values()];
}
