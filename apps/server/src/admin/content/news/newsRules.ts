/** Validates a new or edited news item. */
import { NEWS_LIMITS as LIMITS } from "@quorvex/contracts/api/admin/news";
import { NEWS_CATEGORIES } from "@quorvex/contracts/api/dashboard";
import { textOf } from "@quorvex/rules/html/textOf";
import { MAX_LINK_LENGTH, safeImage } from "@quorvex/rules/links/safeLink";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { z } from "zod";
import type { NewsItem } from "../../../records/office/dashboardNews.ts";
import { ApiError } from "../../pipeline/ApiError.ts";
import { idParam } from "../../pipeline/validate.ts";
import {
  checkedAddress,
  checkedLink,
  invalidExpiry,
  invalidInput,
  linkField,
  looseBoolean,
  optionalDate,
  optionalText,
  requiredText,
} from "../contentRules.ts";

/** A date further ahead is taken for a typing error. */
const MAX_FUTURE_DAYS = 365;

/** Only an early refusal of the obvious. The main API sanitises the HTML each time it serves it. */
const ACTIVE_CONTENT = /<\s*(?:script|iframe|object|embed|form)\b|\son[a-z]+\s*=|javascript\s*:/iu;

const INVALID_IMAGE = { message: "Cover image: an https:// address", code: "INVALID_IMAGE_URL" };

/**
 * Title and category are compulsory. Either text may be missing on its own, since checkText
 * decides whether the two together suffice.
 */
export const createRules = z.object({
  title: requiredText("Title", LIMITS.title),
  body: optionalText("Text", LIMITS.body),
  bodyHtml: optionalText("Text", LIMITS.bodyHtml),
  summary: optionalText("Summary", LIMITS.summary),
  coverImageUrl: optionalText("Cover image", MAX_LINK_LENGTH),
  category: z.enum(NEWS_CATEGORIES, `Category: one of ${NEWS_CATEGORIES.join(", ")}`),
  publishedAt: optionalDate("Publish date"),
  expiresAt: optionalDate("End date"),
  active: looseBoolean("Active: true or false"),
  link: linkField,
});

/**
 * Partial lets a field be left out but doesn't make it nullable, so an edit that sends a null
 * title is still refused.
 */
export const updateRules = createRules
  .partial()
  .extend({ ...idParam.shape, loadedDigest: z.string().optional() });

/**
 * Partial, so that normalise can take both a complete new item and an edit with a few fields.
 */
export type Draft = Partial<z.output<typeof createRules>>;

type Dates = Pick<NewsItem, "publishedAt" | "expiresAt">;

/**
 * Whether `existing` is present is what tells an edit from a new item in the checks below.
 */
interface Context {
  now: Date;
  /** The stored item on an edit. */
  existing?: Dates;
}

function checkText({ body, bodyHtml }: Draft, { existing }: Context): void {
  if (ACTIVE_CONTENT.test(bodyHtml ?? "")) {
    throw invalidInput("Text: scripts and event handlers are not allowed");
  }
  // Markup alone isn't a text: a paragraph with only a non-breaking space counts as empty. An edit
  // skips this check, so it can clear a text.
  if (!existing && !body && !textOf(bodyHtml ?? "")) {
    throw invalidInput(`Text: 1–${LIMITS.body} characters`);
  }
}

function checkedDates(draft: Draft, { now, existing }: Context): Partial<Dates> {
  // Exactly 365 days ahead is still accepted. An absent or null date is never too far. Only dates
  // in the request are tested, not the stored ones.
  const isTooFar = (date?: Date | null) =>
    date && date.getTime() - now.getTime() > MAX_FUTURE_DAYS * DAY_MS;
  if (isTooFar(draft.publishedAt)) {
    throw ApiError.badRequest("Publish date: at most a year ahead", "INVALID_PUBLISH_DATE");
  }
  if (isTooFar(draft.expiresAt)) throw invalidExpiry("End date: at most a year ahead");

  const dates: Partial<Dates> = {};
  // A new item without a publish date gets the present time, and so does an edit that sends the
  // date empty. An edit that leaves it out doesn't touch the stored date.
  if (!existing || draft.publishedAt !== undefined) dates.publishedAt = draft.publishedAt ?? now;
  if (draft.expiresAt !== undefined) dates.expiresAt = draft.expiresAt;
  // The new dates are laid over the stored ones, so changing one is checked against the other.
  // With a stored publish date of three days ago, an end date of four days ago is refused, and so
  // is one equal to the publish date.
  const { publishedAt, expiresAt } = { ...existing, ...dates };
  if (publishedAt && expiresAt && expiresAt <= publishedAt) {
    throw invalidExpiry("End date: after the publish date");
  }
  // Returns only the dates to write, not the merged pair, so a stored date isn't written back over
  // a concurrent edit.
  return dates;
}

/** The fields to write. One that the request leaves out keeps its stored value, or gets its default. */
export function normalise(draft: Draft, context: Context): Partial<NewsItem> {
  checkText(draft, context);
  const { title, category, coverImageUrl, link, active } = draft;
  // A title or category that passed validation isn't empty, so these tests skip only a field that
  // was left out.
  const fields: Partial<NewsItem> = { ...(title && { title }), ...(category && { category }) };
  for (const name of ["body", "bodyHtml", "summary"] as const) {
    // Null clears the text and is stored as an empty string, whereas undefined leaves the field
    // out of the write.
    if (draft[name] !== undefined) fields[name] = draft[name] ?? "";
  }
  if (coverImageUrl !== undefined) {
    fields.coverImageUrl = checkedAddress(coverImageUrl, safeImage, INVALID_IMAGE);
  }
  if (link !== undefined) fields.link = checkedLink(link);
  // The rule admits booleans, numbers and strings, and turning them into strings reduces the true
  // ones to two spellings. Anything else that was sent, null included, becomes false.
  if (active !== undefined) fields.active = ["true", "1"].includes(String(active));
  return { ...fields, ...checkedDates(draft, context) };
}
