/** Turns the query of the file list into a filter and a sort order. */
import type { FileQuery } from "@quorvex/contracts/api/files";
import { POOLS } from "@quorvex/contracts/file";
import type { Types } from "mongoose";
import { escapePattern } from "../../platform/database/literalPattern.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { containing, MAX_SEARCH_LENGTH } from "../../platform/database/searchPattern.ts";
import type { FileRow } from "../../records/documents/files.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { idOf } from "../input.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

const SORT_FIELDS = [
  "originalName",
  "extension",
  "mime",
  "size",
  "pool",
  "ownerName",
  "ownerType",
  "companyName",
  "employeeName",
  "downloadCount",
  "lastDownloadAt",
  "uploadedAt",
  "createdAt",
  "updatedAt",
] as const satisfies (keyof FileRow)[];

const startOf = (value: unknown) => trimmedIn(value).slice(0, MAX_SEARCH_LENGTH);

/** What these companies' people sent to the office. A request's attachment has no marks: it is seen in its request. */
export const phoneUploads = (companyIds: Types.ObjectId[]) => ({
  pool: "mobile" as const,
  company: { $in: companyIds },
  clientVisibility: { $exists: true },
});

/** `uploadsOf`: the companies whose uploads from the phone app are listed beside the pool. */
export function fileFilterOf(query: Untrusted<FileQuery>, uploadsOf: Types.ObjectId[]) {
  const { companyId, employeeId, ownerId, folderId } = query;
  const pool = oneOf(POOLS, query.pool);
  const inPool =
    uploadsOf.length > 0 ? { $and: [{ $or: [{ pool }, phoneUploads(uploadsOf)] }] } : { pool };
  const mime = escapePattern(startOf(query.mime));
  const search = startOf(query.search);
  const contains = containing(search);
  const isRoot = folderId === "root" || folderId === "null";
  return {
    ...(pool && inPool),
    ...(Boolean(companyId) && { company: idOf(companyId) }),
    ...(Boolean(employeeId) && { employee: idOf(employeeId) }),
    ...(Boolean(ownerId) && { ownerId: idOf(ownerId) }),
    ...(Boolean(folderId) && { folderId: isRoot ? null : idOf(folderId) }),
    ...(mime && { mime: { $regex: `^${mime}` } }),
    ...(search && { $or: [{ originalName: contains }, { tags: contains }] }),
  };
}

/** Unknown fields are dropped. `_id` comes last, so that pages never overlap. */
export function sortOrderOf(sortBy: unknown): Record<string, 1 | -1> {
  const order: Record<string, 1 | -1> = {};
  for (const word of trimmedIn(sortBy).split(/[\s,]+/u)) {
    const field = oneOf(SORT_FIELDS, word.replace(/^-/u, ""));
    if (field) order[field] = word.startsWith("-") ? -1 : 1;
  }
  const last = Object.values(order).at(-1);
  return last ? { ...order, _id: last } : { createdAt: -1, _id: -1 };
}
