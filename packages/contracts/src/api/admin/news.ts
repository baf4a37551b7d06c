/** The news on every desktop's dashboard. */
import type { NewsCategory } from "../dashboard.ts";
import { type LoadedDigest, route, type Success } from "../route.ts";

export const NEWS_LIMITS = { title: 160, body: 2_000, bodyHtml: 20_000, summary: 300 } as const;

export interface NewsInput {
  title: string;
  category: NewsCategory;
  /** Plain text, shown when there is no HTML. */
  body?: string | null;
  bodyHtml?: string | null;
  /** When it is empty, the desktop shows the start of the text. */
  summary?: string | null;
  coverImageUrl?: string | null;
  link?: string | null;
  /** Null means now. */
  publishedAt?: string | null;
  expiresAt?: string | null;
  /** False archives the item. */
  active?: boolean;
}

export interface StoredNews {
  _id: string;
  title: string;
  category: NewsCategory;
  body: string;
  /** Missing on an item that was written before the rich text existed; so is `summary`. */
  bodyHtml?: string;
  summary?: string;
  coverImageUrl?: string | null;
  link: string | null;
  publishedAt: string;
  expiresAt: string | null;
  active: boolean;
  createdBy: string | null;
  createdAt: string;
  updatedAt: string;
}

export type NewsState = "open" | "scheduled" | "ended" | "archived";

export interface ListedNews extends StoredNews {
  state: NewsState;
}

/** A text that is too long is refused in the form's own words. */
const WHOLE_TEXT = { maxMb: 10, longTexts: ["bodyHtml"] };

export const adminNewsApi = {
  list: route("GET", "/news").typed<{
    query: { limit?: number };
    response: Success<ListedNews[]>;
  }>(),
  create: route("POST", "/news", WHOLE_TEXT).typed<{
    body: NewsInput;
    response: Success<StoredNews>;
  }>(),
  /** A field that is left out keeps its stored value. `loadedDigest` is that of `bodyHtml` as it was loaded. */
  update: route("PATCH", "/news/:id", WHOLE_TEXT).typed<{
    body: Partial<NewsInput> & LoadedDigest;
    response: Success<StoredNews>;
  }>(),
  archive: route("POST", "/news/:id/archive").typed<{ response: Success<StoredNews> }>(),
};
