/** The only writer of the dashboard's news. Nothing is signalled: a desktop sees a change at its next read. */
import type { NewsState } from "@quorvex/contracts/api/admin/news";
import { CHANGED_MEANWHILE, isChangedMeanwhile } from "@quorvex/rules/editing/digest";
import type { Types } from "mongoose";
import { DashboardNews, type NewsItem } from "../../../records/office/dashboardNews.ts";
import { ApiError } from "../../pipeline/ApiError.ts";
import { type Draft, normalise } from "./newsRules.ts";

/**
 * The order of the checks decides: an archived item stays archived whatever its dates, and an end
 * date beats a publish date. Both limits are inclusive, so an item is open from its exact publish
 * time and ended at its exact end time.
 */
export function stateOf({ active, publishedAt, expiresAt }: NewsItem, now: Date): NewsState {
  if (!active) return "archived";
  if (expiresAt && expiresAt <= now) return "ended";
  return publishedAt > now ? "scheduled" : "open";
}

async function itemWithId(id: string): Promise<NewsItem> {
  const item = await DashboardNews.findById(id).lean();
  if (!item) throw ApiError.notFound("News item not found", "NOT_FOUND");
  return item;
}

export async function list(limit: number) {
  const items = await DashboardNews.find().sort({ publishedAt: -1, _id: -1 }).limit(limit).lean();
  const now = new Date();
  return items.map((item) => ({ ...item, state: stateOf(item, now) }));
}

export async function create(draft: Draft, createdBy: Types.ObjectId): Promise<NewsItem> {
  // Without an existing item, normalise insists on a text and sets a missing publish date to now.
  const fields = normalise(draft, { now: new Date() });
  return (await DashboardNews.create({ ...fields, createdBy })).toObject();
}

const textChanged = () =>
  ApiError.conflict(
    "Somebody has changed this text meanwhile. Yours is still in the form: save again to replace theirs.",
    CHANGED_MEANWHILE.code,
  );

/** Writes only the given fields, so concurrent edits of different fields both last. */
export async function update(id: string, draft: Draft, loadedDigest?: string) {
  // Read first, so that an unknown id is answered with 404 even if the edit is empty, and so that
  // a single new date can be compared with the stored other one.
  const before = await itemWithId(id);
  const fields = normalise(draft, { now: new Date(), existing: before });
  if (Object.keys(fields).length === 0) return { before, after: before, changed: false };
  const { bodyHtml: wanted } = fields;
  // The comparison needs both a new text and the digest of the text that the editor loaded.
  // Without the digest the new text simply replaces the stored one.
  const checksText = wanted !== undefined && loadedDigest !== undefined;
  const stored = before.bodyHtml ?? "";
  // Finds a change made between the loading of the form and this request.
  if (checksText && isChangedMeanwhile({ loadedDigest, stored, wanted })) throw textChanged();
  // Finds a change made since the read above: the filter repeats the text just read, so a text
  // replaced in between matches nothing and ends in the same conflict. Null in the filter also
  // matches an item that has no such field.
  const after = await DashboardNews.findOneAndUpdate(
    { _id: id, ...(checksText && { bodyHtml: before.bodyHtml ?? null }) },
    { $set: fields },
    { returnDocument: "after", runValidators: true },
  )
    .lean()
    .orFail(textChanged);
  return { before, after, changed: true };
}

/** Idempotent. An edit that sets `active` brings the item back. */
export async function archive(id: string) {
  // An unknown id and an archived item both modify nothing. The read that follows tells them
  // apart, with a 404 for the first.
  const written = await DashboardNews.updateOne({ _id: id, active: true }, { active: false });
  return { after: await itemWithId(id), changed: written.modifiedCount > 0 };
}
