import type { MarkedForClients, Owned } from "@quorvex/contracts/sharing";
import { isLarge } from "../../platform/limits/textLimits.ts";
import type { DocumentRow } from "../../records/documents/documents.ts";

/** Stays with the original. The compiler asks about every other field of a document. */
type NotCopied =
  | keyof Owned
  | keyof MarkedForClients
  | "status"
  | "folderId"
  | "sharedWith"
  | "inPhoneApp"
  | "viewCount"
  | "copiedFrom";

/** What a copy takes over from its original. */
export function contentOf(original: DocumentRow) {
  const { title, type, html, preview, company, companyName, employee, employeeName } = original;
  return {
    title,
    type,
    html,
    preview,
    company,
    companyName,
    employee,
    employeeName,
    editorMeta: isLarge(original.editorMeta) ? {} : original.editorMeta,
  } satisfies Record<Exclude<keyof DocumentRow, NotCopied>, unknown>;
}
