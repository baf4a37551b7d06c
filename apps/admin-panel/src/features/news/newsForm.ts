/** Between a stored news item, the form's values and the request. */
import type { NewsInput, StoredNews } from "@quorvex/contracts/api/admin/news";
import type { NewsCategory } from "@quorvex/contracts/api/dashboard";
import { textOf } from "@quorvex/rules/html/textOf";
import { toInstant, toLocalInput } from "../../shared/localTime.ts";

export interface Values {
  title: string;
  category: NewsCategory;
  bodyHtml: string;
  body: string;
  summary: string;
  coverImageUrl: string;
  link: string;
  publishedAt: string;
  expiresAt: string;
  active: boolean;
}

export function htmlFromPlain(text: string): string {
  return text
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;")
    .split(/(?:\r?\n){2,}/u)
    .filter((paragraph) => paragraph.trim() !== "")
    .map((paragraph) => `<p>${paragraph.replaceAll(/\r?\n/gu, "<br>")}</p>`)
    .join("");
}

/** Without an item, the empty form. An item that has only plain text opens it in the editor. */
export function valuesOf(item: Partial<StoredNews> = {}): Values {
  return {
    title: item.title ?? "",
    category: item.category ?? "HMRC",
    bodyHtml: item.bodyHtml || htmlFromPlain(item.body ?? ""),
    body: item.body ?? "",
    summary: item.summary ?? "",
    coverImageUrl: item.coverImageUrl ?? "",
    link: item.link ?? "",
    publishedAt: toLocalInput(item.publishedAt),
    expiresAt: toLocalInput(item.expiresAt),
    active: item.active !== false,
  };
}

export const problemsOf = ({ title, body, bodyHtml }: Values, isNew: boolean) => ({
  title: !title.trim() && "Enter a title.",
  bodyHtml: isNew && !textOf(bodyHtml) && !body.trim() && "Write the text of the item.",
});

/**
 * A date field holds whole local minutes, so converting an untouched one back would lose its seconds,
 * or an hour on the night when the clocks go back. Such a date keeps its stored value.
 */
export function requestOf(values: Values, edited?: Partial<StoredNews>): NewsInput {
  const isUntouched = (name: "publishedAt" | "expiresAt") =>
    values[name] === toLocalInput(edited?.[name]);
  return {
    title: values.title.trim(),
    category: values.category,
    body: values.body.trim(),
    bodyHtml: textOf(values.bodyHtml) ? values.bodyHtml : "",
    summary: values.summary.trim(),
    coverImageUrl: values.coverImageUrl.trim() || null,
    link: values.link.trim() || null,
    publishedAt: isUntouched("publishedAt") ? undefined : toInstant(values.publishedAt),
    expiresAt: (isUntouched("expiresAt") ? edited?.expiresAt : toInstant(values.expiresAt)) ?? null,
    active: values.active,
  };
}
