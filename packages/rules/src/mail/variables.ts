/** The `{{variables}}` of a mail: the server fills them in, and the desktop lists those of a draft. */
import type { MailContext } from "@quorvex/contracts/mail";
import { escapeHtml } from "./escapeHtml.ts";
import type { VariableKey } from "./variableCatalogue.ts";

export const VARIABLE = /\{\{(\w+)\}\}/gu;

/** Reads a field of a context part. A context can come from a request, so any shape is possible. */
function field(part: unknown, name: string): unknown {
  return typeof part === "object" && part !== null ? Reflect.get(part, name) : undefined;
}

function asText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" ? String(value) : "";
}

/** The first of the named fields that isn't empty. */
function first(part: unknown, ...names: string[]): string {
  return names.map((name) => asText(field(part, name))).find(Boolean) ?? "";
}

function websiteOf(company: MailContext["company"]): string {
  const websites = field(company, "companyWebsites");
  return Array.isArray(websites)
    ? asText(websites[0])
    : first(company, "companyWebsites", "website");
}

const twoDigits = (value: number): string => String(value).padStart(2, "0");

/**
 * Dates are in the local time zone, which on every server is London's. Month names are English for "en"
 * and Turkish otherwise.
 */
export function buildValueMap(
  { company, employee, sender, document }: MailContext,
  lang: string,
  now: Date,
): Record<VariableKey, string> {
  const month = now.toLocaleString(lang === "en" ? "en-GB" : "tr-TR", { month: "long" });
  const year = String(now.getFullYear());
  const firstName = first(employee, "firstName");
  const lastName = first(employee, "lastName");
  return {
    currentDate: `${twoDigits(now.getDate())} ${month} ${year}`,
    currentTime: `${twoDigits(now.getHours())}:${twoDigits(now.getMinutes())}`,
    currentMonth: month,
    currentYear: year,
    companyName: first(company, "companyName"),
    companyEmail: first(company, "companyEmail", "email"),
    companyPhone: first(company, "companyTelephone", "phone"),
    companyAddress: first(company, "companyFullAddress", "address"),
    companyCity: first(company, "companyCity", "city"),
    companyPostcode: first(company, "companyPostcode", "postcode"),
    companyTaxNo: first(company, "taxNumber", "taxNo"),
    companyNo: first(company, "companyNo"),
    companyDirectorName: first(company, "directorName") || first(field(company, "owner"), "name"),
    companyWebsite: websiteOf(company),
    employeeName: first(employee, "fullName") || `${firstName} ${lastName}`.trim(),
    employeeFirstName: firstName,
    employeeLastName: lastName,
    employeeEmail: first(employee, "email"),
    employeePhone: first(employee, "phone", "mobilePhone"),
    // Not `role`: on an employee record that is an access level.
    employeeRole: first(employee, "jobTitle", "position"),
    employeeNiNumber: first(employee, "nicNumber", "niNumber"),
    senderName: first(sender, "name", "fullName"),
    senderEmail: first(sender, "email"),
    documentTitle: first(document, "title"),
    documentType: first(document, "type"),
    documentLink: first(document, "link", "url"),
  };
}

export interface ResolveOptions {
  now: Date;
  /** HTML-escape the values. */
  html?: boolean;
}

/** One pass: values aren't resolved again. An unknown name stays, so that a typing error is visible. */
export function resolveVariables(
  text: string | null | undefined,
  context: MailContext,
  lang: string,
  { now, html = false }: ResolveOptions,
): string {
  if (typeof text !== "string") return "";
  const values = new Map<string, string>(Object.entries(buildValueMap(context, lang, now)));
  return text.replaceAll(VARIABLE, (placeholder, name: string) => {
    const value = values.get(name);
    if (value === undefined) return placeholder;
    return html ? escapeHtml(value) : value;
  });
}

/** The distinct variable names in a text, in order of first appearance. */
export function extractVariables(text: string | null | undefined): string[] {
  if (typeof text !== "string") return [];
  return [...new Set(Array.from(text.matchAll(VARIABLE), ([, name = ""]) => name))];
}
