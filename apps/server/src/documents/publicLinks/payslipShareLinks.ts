import type { ShareLinks } from "../../payRuns/sharing/shareLinks.ts";
import { revokeForResource } from "./publicLinkService.ts";
import { createLinkFor, loadShareTarget, type ShareTarget } from "./shareTargets.ts";

/** What the pay-run routes need to create and revoke payslip links. */
export const shareLinks: ShareLinks = {
  loadShareTarget,
  createLinkFor: (target: ShareTarget<"payslip">, choices) => createLinkFor(target, choices),
  revokeForResource,
};
