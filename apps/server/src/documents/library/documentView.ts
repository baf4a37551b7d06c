/** Documents as responses show them. */
import type { Types } from "mongoose";
import { type Actor, fullName } from "../../core/audit/actor.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { DocumentRow } from "../../records/documents/documents.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { type ListedShares, sharerFor, withShareCount } from "./userShares.ts";

/** A document as the list reads it: without its content. */
export type ListedDocument = Omit<DocumentRow, "html" | "editorMeta"> & ListedShares;

/** Why a viewer other than the owner sees the document. */
function shareMarks(row: ListedDocument, viewer: Actor) {
  const sharer = sharerFor(row, viewer);
  if (sharer) return { ...sharer, shareSource: "direct" as const };
  // The tenant's account owner gets no folder mark: the desktop hides Share and Delete on marked documents.
  const isOwn = [row.ownerId, row.agentId].some((id) => isSameId(id, viewer.ownerId));
  if (isOwn || !row.folderId) return undefined;
  const sharedByName = row.ownerName ?? "";
  return { sharedBy: String(row.ownerId), sharedByName, shareSource: "folder" as const };
}

/** With the company and the employee as ids. */
export function serializeDocument<Row extends ListedDocument>(row: Row, viewer?: Actor) {
  return {
    ...withShareCount(row),
    companyName: row.companyName ?? "",
    ...(viewer && shareMarks(row, viewer)),
  };
}

function byId<T extends { _id: Types.ObjectId }>(records: T[]) {
  const index = new Map(records.map((record) => [String(record._id), record]));
  return (id: Types.ObjectId | null | undefined) => id && (index.get(String(id)) ?? null);
}

/** Reads the current names of these documents' companies and employees, and returns their serialiser. */
export async function expanderFor<Row extends ListedDocument>(
  rows: readonly Row[],
  viewer?: Actor,
) {
  const among = (field: "company" | "employee") => ({
    _id: { $in: rows.flatMap((row) => row[field] ?? []) },
  });
  const [companyOf, employeeOf] = await Promise.all([
    Companies.find(among("company"), "companyName").lean().then(byId),
    Employees.find(among("employee"), "firstName lastName").lean().then(byId),
  ]);
  return (row: Row) => {
    const [company, employee] = [companyOf(row.company), employeeOf(row.employee)];
    return {
      ...serializeDocument(row, viewer),
      company,
      companyName: company?.companyName || row.companyName || "",
      employee,
      employeeName: fullName(employee) || row.employeeName || "",
    };
  };
}

export async function expandDocument(row: DocumentRow, viewer?: Actor) {
  return (await expanderFor([row], viewer))(row);
}
