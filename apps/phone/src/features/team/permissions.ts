import type { PermissionKey } from "@quorvex/contracts/phoneAccess";

const KEY_SUFFIX = {
  "view.personPay": "PersonPay",
  "view.requestAmounts": "RequestAmounts",
  "view.payments": "Payments",
  "view.personalDetails": "PersonalDetails",
  "view.ownerFiles": "OwnerFiles",
  "act.upload": "Upload",
  "act.requests": "Requests",
  "act.staffChanges": "StaffChanges",
  "act.chat": "Chat",
  "act.hours": "Hours",
} as const satisfies Record<PermissionKey, string>;

/** The text keys of a permission's label and of the line under it. */
export const permissionTexts = (key: PermissionKey) =>
  ({ label: `employer.vaL_${KEY_SUFFIX[key]}`, line: `employer.vaS_${KEY_SUFFIX[key]}` }) as const;

/** What no permission opens to a Viewer. */
export const NEVER = [
  "employer.neverAgent",
  "employer.neverInvite",
  "employer.neverSettings",
] as const;
