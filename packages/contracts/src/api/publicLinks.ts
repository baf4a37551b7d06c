/** Creating and revoking protected links. Payslip, P45 and P60 links are created by their own routes. */
import type {
  FactorType,
  LinkChannel,
  LinkProtection,
  ProtectionOptions,
  PublicLinkKind,
} from "../publicLink.ts";
import { route } from "./route.ts";

export const MANAGED_LINK_KINDS = ["document", "file", "payrun"] as const;
export type ManagedLinkKind = (typeof MANAGED_LINK_KINDS)[number];

export interface Revoked {
  success: true;
  /** How many links were open. */
  revoked: number;
}

export const publicLinksApi = {
  /** For "p45" and "p60" the `resourceId` is the employee's id. */
  options: route("GET", "/public-links/options").typed<{
    query: { kind: PublicLinkKind; resourceId: string };
    response: { success: true } & ProtectionOptions;
  }>(),
  create: route("POST", "/public-links").reading<{
    body: {
      kind: ManagedLinkKind;
      resourceId: string;
      channel?: LinkChannel;
      protection?: LinkProtection;
    };
    response: { success: true; url: string; factor: FactorType };
  }>(),
  revokeP45: route("DELETE", "/public-links/p45/:employeeId").typed<{ response: Revoked }>(),
  revokeP60: route("DELETE", "/public-links/p60/:employeeId").typed<{ response: Revoked }>(),
  /** `kind` is a `ManagedLinkKind`. */
  revoke: route("DELETE", "/public-links/:kind/:resourceId").typed<{ response: Revoked }>(),
};
