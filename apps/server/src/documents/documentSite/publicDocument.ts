/** What the document site shows of each kind of resource. */
import type { PublicContent } from "@quorvex/contracts/publicLink";
import { payrollPeriodShort } from "@quorvex/rules/calendar/periodLabels";
import { toP60Form } from "@quorvex/rules/employment/p60";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { P45Document } from "../../records/documents/p45Documents.ts";
import type { P60Document } from "../../records/documents/p60Documents.ts";
import type { PublicLink } from "../../records/documents/publicLinks.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { resolveDocumentHighlights } from "../pdf/highlights.ts";
import type { LinkedResource } from "../publicLinks/linkResources.ts";

/**
 * The kinds that are shown as HTML. P45 and P60 forms travel as data, and a file only by its name,
 * type and size.
 */
export type HtmlResource = Extract<LinkedResource, { kind: "payslip" | "payrun" | "document" }>;

/** Not yet sanitised for the way out. */
export function htmlOf({ kind, resource }: HtmlResource): string {
  // A payslip can lack its HTML, and the visitor then gets an empty text rather than an error.
  if (kind === "payslip") return resource.payslipHtml ?? "";
  return kind === "payrun" ? resource.html : resolveDocumentHighlights(resource.html);
}

/** Sanitised again, because older records were stored as they came. Empty if the sanitiser refuses. */
export async function cleanHtmlOf(linked: HtmlResource, account: AnyId): Promise<string> {
  return (await sanitizeHtml("rich", htmlOf(linked), account)) ?? "";
}

function formTitle(form: string, ...names: (string | undefined)[]): string {
  // `join` turns a missing name into an empty string, so a surname alone leaves a leading space
  // that `trim` removes. With no names at all, the title is just `P45`, without a dash.
  const person = names.join(" ").trim();
  return person ? `${form} — ${person}` : form;
}

/**
 * The visitor's view and the print page both build the form here, so title and data agree in both.
 * The same holds for `p60Form`.
 */
export function p45Form({ data }: P45Document) {
  return { type: "p45", title: formTitle("P45", data.firstNames, data.surname), data } as const;
}

export function p60Form({ data }: P60Document) {
  const title = formTitle(`P60 ${data.taxYear}`, data.employee.forenames, data.employee.surname);
  return { type: "p60", title, data: toP60Form(data) } as const;
}

function titleOf({ kind, resource }: HtmlResource): string {
  // The year stands in when the period has no label.
  if (kind === "payslip") return `Payslip — ${payrollPeriodShort(resource, "en") || resource.year}`;
  return resource.title || (kind === "payrun" ? "Pay run summary" : "");
}

/**
 * The forms and files return first, which leaves only `HtmlResource` for the last two lines. A new
 * kind of resource has to be handled above them, or be added to that type, before this compiles.
 */
async function contentOf(link: PublicLink, linked: LinkedResource): Promise<PublicContent> {
  const noHtml = { content: null, pdfUrl: null };
  if (linked.kind === "p45") return { ...p45Form(linked.resource), format: "p45-data", ...noHtml };
  if (linked.kind === "p60") return { ...p60Form(linked.resource), format: "p60-data", ...noHtml };
  if (linked.kind === "file") {
    const { originalName, mime, size } = linked.resource;
    return { type: "file", title: originalName || "file", format: "file", mime, size, ...noHtml };
  }
  const content = await cleanHtmlOf(linked, link.agentId);
  // The type comes from the link and not from the resource: a link to a `document` can present it
  // as an `offer`.
  return { type: link.viewType, title: titleOf(linked), format: "html", content, pdfUrl: null };
}

/** `link` is as it was read before this view was counted. */
export async function buildPublicDocument(link: PublicLink, linked: LinkedResource) {
  // Neither lookup needs the other, so they run together. The company must also belong to the
  // link's account; otherwise the name stays empty.
  const [content, company] = await Promise.all([
    contentOf(link, linked),
    Companies.findOne({ _id: link.companyId, agentId: link.agentId }, "companyName").lean(),
  ]);
  const name = company?.companyName ?? "";
  // A link read with a `viewCount` of 4 is shown with 5, which includes the view being answered.
  return {
    ...content,
    id: link._id,
    company: { name, logoUrl: "" },
    sharedAt: link.createdAt,
    sharedByName: name,
    expiresAt: null,
    viewCount: link.viewCount + 1,
    watermark: null,
  };
}
