/** Documents as responses show them. */
import { type Actor, fullName } from "../../core/audit/actor.ts";
import { knownNames } from "../../core/transferLock/knownNames.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { DocumentRow } from "../../records/documents/documents.ts";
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
    clientVisibility: row.inPhoneApp ? row.clientVisibility : undefined,
    companyName: row.companyName ?? "",
    ...(viewer && shareMarks(row, viewer)),
  };
}

/** Reads the names of these documents' companies and employees, and returns their serialiser. */
export async function expanderFor<Row extends ListedDocument>(
  rows: readonly Row[],
  viewer?: Actor,
) {
  const { companyOf, employeeOf } = await knownNames(rows);
  return (row: Row) => {
    const company = row.company && companyOf(row);
    const employee = row.employee && employeeOf(row);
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
