/** One page of the desktop's request inbox. */
import type { RequestListQuery } from "@quorvex/contracts/api/requests";
import { LINK_KINDS } from "@quorvex/contracts/phoneAccess";
import {
  REQUEST_KINDS,
  REQUEST_STATUSES,
  type StaffRequestRow,
} from "@quorvex/contracts/serviceRequest";
import { oneOf } from "../../../platform/oneOf.ts";
import { definedFields } from "../../../office/shared/input.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import type { Untrusted } from "../../../platform/requests/routes.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { statusGroupFilter } from "../../services/requests/clientRequests.ts";
import { companyNamesIn, namesIn } from "../../services/requests/names.ts";
import type { RequestScope } from "../../services/requests/scope.ts";
import { staffRow, WITHOUT_CONTENT } from "../../services/requests/views.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

const PAGE_SIZE = 50;

/** A value that a filter doesn't know is ignored. */
function filterOf(query: Untrusted<RequestListQuery>, userId: AnyId): RequestScope {
  const named =
    trimmed(query.kind)
      ?.split(",")
      .map((kind) => kind.trim()) ?? [];
  const kinds = REQUEST_KINDS.filter((kind) => named.includes(kind));
  const before = new Date(trimmed(query.cursor) ?? Number.NaN);
  return {
    ...definedFields({
      status: oneOf(REQUEST_STATUSES, query.status),
      source: oneOf(LINK_KINDS, query.source),
    }),
    ...statusGroupFilter(query.status),
    ...(kinds.length > 0 && { kind: { $in: kinds } }),
    ...(isRecordId(query.companyId) && { companyId: query.companyId }),
    ...(query.assigned === "me" && { assignedTo: userId }),
    ...(query.assigned === "none" && { assignedTo: null }),
    ...(!Number.isNaN(before.getTime()) && { updatedAt: { $lt: before } }),
  };
}

export async function listRequests(
  scope: RequestScope,
  query: Untrusted<RequestListQuery>,
  userId: AnyId,
): Promise<{ items: StaffRequestRow[]; cursor: Date | null }> {
  const find = (further: RequestScope) =>
    ServiceRequests.find({ $and: [scope, filterOf(query, userId), further] })
      .select(WITHOUT_CONTENT)
      .sort({ updatedAt: -1, _id: -1 });
  const page = await find({}).limit(PAGE_SIZE).lean();
  const last = page[PAGE_SIZE - 1];
  // The next page starts strictly before the cursor, so rows with the same time belong to this one.
  const ties = last ? await find({ updatedAt: last.updatedAt, _id: { $lt: last._id } }).lean() : [];
  const requests = [...page, ...ties];
  const [nameOf, companyNameOf] = await Promise.all([namesIn(requests), companyNamesIn(requests)]);
  return {
    items: requests.map((request) => ({
      ...staffRow(request),
      employeeName: nameOf(request),
      companyName: companyNameOf(request),
    })),
    cursor: last?.updatedAt ?? null,
  };
}
