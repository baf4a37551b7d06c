/** The note under a share. It says which detail opens the link or PDF, and never gives the detail. */
import type { EmployeeMethod } from "@quorvex/contracts/publicLink";
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";

interface LinkNote {
  delivery: "link";
  url?: string;
  /** False when the user's own text already holds the link. */
  includeUrl?: boolean;
  isEmployee?: boolean;
  /** For an employee's document: the details that the employee's record holds. */
  methods?: readonly EmployeeMethod[];
  /** For a company's document: the English name of the chosen detail. */
  factorLabel?: string;
}

export type DeliveryNote = LinkNote | { delivery: "attachment"; passwordLabel?: string };

function noteParagraph(html: string, spaceAbovePx = 16): string {
  return `<p style="margin:${spaceAbovePx}px 0 0;color:#374151">${html}</p>`;
}

function detailAskedFor({ isEmployee, methods = [], factorLabel }: LinkNote): string {
  if (!isEmployee) return factorLabel || "an access detail";
  const offers = (method: EmployeeMethod) => methods.length === 0 || methods.includes(method);
  if (!offers("ni")) return "your date of birth";
  return `your National Insurance number${offers("dob") ? " or date of birth" : ""}`;
}

function linkNoteHtml(note: LinkNote): string {
  const sentence = escapeHtml(`You will be asked for ${detailAskedFor(note)} when you open it.`);
  if (note.includeUrl === false || !note.url) return noteParagraph(sentence);
  const url = escapeHtml(note.url);
  const anchor = `<a href="${url}" style="color:#2563eb;word-break:break-all">${url}</a>`;
  return noteParagraph(anchor) + noteParagraph(sentence, 0);
}

export function deliveryNoteHtml(note: DeliveryNote | string | undefined): string {
  if (!note) return "";
  if (typeof note === "string") return noteParagraph(escapeHtml(note.replaceAll(/<[^>]*>/gu, "")));
  if (note.delivery === "link") return linkNoteHtml(note);
  const label = escapeHtml(note.passwordLabel || "the detail agreed with the sender");
  return noteParagraph(`The attached PDF is password protected. The password is ${label}.`);
}
