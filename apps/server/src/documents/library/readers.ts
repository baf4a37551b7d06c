/** Who reads a document outside the office: visitors with its protected links, and people in the phone app. */
import { refused } from "../../platform/requests/refused.ts";
import type { DocumentRow } from "../../records/documents/documents.ts";
import { PublicLinks } from "../../records/documents/publicLinks.ts";
import { docViewType } from "../publicLinks/publicLinkService.ts";

type Subject = Pick<DocumentRow, "company" | "employee">;

/** For a client that can ask its user whether the new text is for the same reader. */
export const HAS_READER = refused(409, {
  code: "HAS_READER",
  tr: "Bu belgenin önceki metnini okuyabilen biri var",
  en: "Somebody can already read this document",
});

/** A document without a company or an employee can lack the field, or hold null. */
export function hasSameReader(one: Subject, other: Subject): boolean {
  const idsOf = ({ company, employee }: Subject) =>
    [company, employee].map((id) => String(id ?? "")).join();
  return idsOf(one) === idsOf(other);
}

export function isMarkedForPhones({ inPhoneApp, clientVisibility: marks }: DocumentRow): boolean {
  return inPhoneApp === true && (marks?.employer === true || marks?.employee === true);
}

export async function hasReader(row: DocumentRow): Promise<boolean> {
  if (isMarkedForPhones(row)) return true;
  const { _id: resourceId, agentId, company = null, employee = null, type } = row;
  const open = { kind: "document", resourceId, agentId, revokedAt: null } as const;
  const opened = { companyId: company, employeeId: employee, viewType: docViewType(type) };
  return (await PublicLinks.exists({ ...open, ...opened })) !== null;
}
