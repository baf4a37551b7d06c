/** The types of link, and their addresses on this site. */
import type { DownloadFormat, ViewType } from "@quorvex/contracts/publicLink";
import type { DocumentType } from "../types/document.ts";

/**
 * `satisfies` rejects an entry that isn't a `DocumentType`, but doesn't notice one that is
 * missing.
 */
export const DOCUMENT_TYPES = [
  "contract",
  "payslip",
  "invoice",
  "offer",
  "p60",
  "p45",
  "document",
] as const satisfies readonly DocumentType[];

export function isDocumentType(value: string): value is DocumentType {
  return DOCUMENT_TYPES.some((type) => type === value);
}

export function isLinkViewType(value: string): value is ViewType {
  return value === "file" || isDocumentType(value);
}

/**
 * Only the types whose folder differs from their name; the others use the type itself. With the
 * token "a/b", "p45" gives `/pfile/a%2Fb` and "p60" gives `/p60/a%2Fb`.
 */
const VIEW_FOLDERS: Partial<Record<ViewType, string>> = { p45: "pfile", file: "download" };

export function viewPathFor(type: ViewType, token: string): string {
  return `/${VIEW_FOLDERS[type] ?? type}/${encodeURIComponent(token)}`;
}

/**
 * Uses the type, not its view folder: a P45 is unlocked under `/unlock/p45/` but viewed under
 * `/pfile/`.
 */
export function unlockPathFor(type: ViewType, token: string): string {
  return `/unlock/${type}/${encodeURIComponent(token)}`;
}

export function unlockRouteFor(type: ViewType, token: string): string {
  return `/api/documents/${type}/${encodeURIComponent(token)}/unlock`;
}

export function downloadRouteFor(type: ViewType, token: string, format?: DownloadFormat): string {
  const query = format ? `?format=${format}` : "";
  return `/api/documents/${type}/${encodeURIComponent(token)}/download${query}`;
}
