/** Creating, finding and revoking protected links. Callers check access and write the audit log. */
import { randomBytes } from "node:crypto";
import type { DocumentType } from "@quorvex/contracts/document";
import type { LinkChannel, PublicLinkKind, ViewType } from "@quorvex/contracts/publicLink";
import { getBaseUrl } from "../../platform/documentSite.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { type PublicLink, PublicLinks } from "../../records/documents/publicLinks.ts";
import { PayRunDocuments } from "../../records/payRuns/payRunDocuments.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { buildFactor, type CompanyDetails, type EmployeeDetails } from "./factors.ts";
import { LinkError } from "./linkError.ts";
import { hashToken } from "./linkToken.ts";

/** How the sender hands a link over. */
export interface LinkChoices {
  /** A `LinkProtection` as the client sent it; only for a company's document. */
  protection?: unknown;
  channel?: LinkChannel | null;
  createdBy?: AnyId | null;
}

export interface NewLink extends LinkChoices {
  kind: PublicLinkKind;
  viewType: ViewType;
  resourceId: AnyId;
  agentId: AnyId | null | undefined;
  companyId?: AnyId | null;
  employee?: (EmployeeDetails & { _id: AnyId }) | null;
  company?: CompanyDetails | null;
}

/** The only time that the token is known. Never log it or `url`. */
export interface CreatedLink {
  token: string;
  url: string;
  link: PublicLink;
}

const PATH_OF: Partial<Record<ViewType, string>> = { p45: "pfile", file: "download" };

/** The links that stay open when their company moves to another agent. */
export const MOVING_LINKS: PublicLinkKind[] = ["payslip", "p45", "p60", "payrun"];
/** The links that close then: the documents and files behind them stay with the old agent. */
export const CLOSING_LINKS: PublicLinkKind[] = ["document", "file"];

export function docViewType(type: DocumentType | undefined): ViewType {
  return oneOf(["offer", "invoice", "contract"], type) ?? "document";
}

export function urlFor(viewType: ViewType, token: string): string {
  return `${getBaseUrl()}/${PATH_OF[viewType] ?? viewType}/${token}`;
}

/** Throws a `LinkError` if the resource can't be protected as asked. */
export async function createLink(wanted: NewLink): Promise<CreatedLink> {
  const { kind, viewType, resourceId, agentId, companyId, employee, channel, createdBy } = wanted;
  if (!agentId) throw new LinkError("SERVER_ERROR");
  const token = randomBytes(32).toString("base64url");
  const link = await PublicLinks.create({
    tokenHash: hashToken(token),
    kind,
    viewType,
    resourceId,
    agentId,
    companyId,
    employeeId: employee?._id,
    factor: await buildFactor(wanted),
    channel,
    createdBy,
  });
  return { token, url: urlFor(viewType, token), link: link.toObject() };
}

/** Null for an unknown token, a revoked link and another view type alike. */
export async function resolveLink(
  token: unknown,
  expectedType: unknown,
): Promise<PublicLink | null> {
  if (typeof token !== "string" || !token) return null;
  const link = await PublicLinks.findOne({ tokenHash: hashToken(token), revokedAt: null }).lean();
  return link && link.viewType === expectedType ? link : null;
}

/** Returns how many links were open. */
export async function revokeForResource(of: {
  kind: PublicLinkKind;
  resourceId: AnyId;
  agentId: AnyId;
}): Promise<number> {
  const { kind, resourceId, agentId } = of;
  const open = { kind, resourceId, agentId, revokedAt: null };
  return (await PublicLinks.updateMany(open, { $set: { revokedAt: new Date() } })).modifiedCount;
}

/**
 * Passes a moved company's payslip, P45, P60 and pay-run links to its new agent, who could otherwise not
 * revoke them. A revert calls it with the agents swapped. Idempotent.
 */
export async function handOverLinks(move: {
  companyId: AnyId;
  fromAgentId: AnyId;
  toAgentId: AnyId;
}): Promise<void> {
  const { companyId, fromAgentId: agentId, toAgentId } = move;
  const change = { $set: { agentId: toAgentId } };
  await Promise.all([
    PublicLinks.updateMany({ companyId, agentId, kind: { $in: MOVING_LINKS } }, change),
    PayRunDocuments.updateMany({ company: companyId, agentId }, change),
  ]);
}
