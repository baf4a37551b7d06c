/** The platform's news. The list carries no HTML; one item's HTML is sanitised each time it is opened. */
import {
  NEWS_CATEGORIES,
  type NewsItemDetail,
  type NewsListItem,
} from "@quorvex/contracts/api/dashboard";
import { safeImage, safeLink } from "@quorvex/rules/links/safeLink";
import { sanitizeMailHtml } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { isoOrNull } from "../../platform/isoTime.ts";
import { logFor } from "../../platform/log.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { DashboardNews, type NewsItem } from "../../records/office/dashboardNews.ts";
import { notExpired } from "../notExpired.ts";

const SUMMARY_LEN = 220;
/** A summary is cut at its last space only when that leaves more than this. */
const MIN_WORD_BREAK = 60;
const ENTITIES = [
  [/&nbsp;/giu, " "],
  [/&amp;/giu, "&"],
  [/&lt;/giu, "<"],
  [/&gt;/giu, ">"],
  [/&quot;/giu, '"'],
  [/&#39;/gu, "'"],
] as const;

/** Plain text for display as text. It is not safe to use as HTML. */
function plainOf(html: string): string {
  const text = html.replaceAll(/<(script|style)\b[^]*?<\/\1\s*>|<[^>]*>/giu, " ");
  return ENTITIES.reduce((done, [entity, character]) => done.replaceAll(entity, character), text)
    .replaceAll(/\s+/gu, " ")
    .trim();
}

function shortened(text: string): string {
  if (text.length <= SUMMARY_LEN) return text;
  const start = text.slice(0, SUMMARY_LEN);
  const lastSpace = start.lastIndexOf(" ");
  return `${(lastSpace > MIN_WORD_BREAK ? start.slice(0, lastSpace) : start).trim()}…`;
}

/** Applies the limits again: the record may have been written outside this model. */
function view(item: NewsItem): NewsListItem {
  const body = item.body ?? "";
  const text = plainOf(item.bodyHtml ?? "") || body.trim();
  return {
    id: String(item._id),
    title: (item.title ?? "").slice(0, 160),
    body: body.slice(0, 2_000),
    summary: (item.summary ?? "").trim().slice(0, 300) || shortened(text),
    category: NEWS_CATEGORIES.includes(item.category) ? item.category : null,
    publishedAt: isoOrNull(item.publishedAt),
    link: safeLink(item.link),
    coverImageUrl: safeImage(item.coverImageUrl),
    hasBody: text !== "",
  };
}

function safeHtml(html: string): string {
  try {
    return sanitizeMailHtml(html);
  } catch (error) {
    logFor("dashboard.news").error("sanitize", error);
    return "";
  }
}

function visibleQuery() {
  const now = new Date();
  return { active: true, publishedAt: { $lte: now }, ...notExpired(now) };
}

/** The category is matched in any case. An unknown one gives no items, not all of them. */
export async function newsList(limit: number, wanted?: string): Promise<{ items: NewsListItem[] }> {
  const category = NEWS_CATEGORIES.find((known) => known.toLowerCase() === wanted?.toLowerCase());
  if (wanted && !category) return { items: [] };
  const items = await DashboardNews.find({ ...visibleQuery(), ...(category && { category }) })
    .sort({ publishedAt: -1, _id: -1 })
    .limit(limit)
    .lean();
  return { items: items.map(view) };
}

export async function newsItem(id: string): Promise<NewsItemDetail | null> {
  if (!isRecordId(id)) return null;
  const item = await DashboardNews.findOne({ _id: id, ...visibleQuery() }).lean();
  return item && { ...view(item), bodyHtml: safeHtml(item.bodyHtml) };
}
