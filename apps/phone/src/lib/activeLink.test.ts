import type { AccountLink, MeView } from "@quorvex/contracts/api/mobile/me";
import { expect, test } from "vitest";
import { actionFlags, hasLeft, hasRequestsClosed, isFormer, resolveLink } from "./activeLink";

const link = (linkId: string, rest: Partial<AccountLink> = {}) =>
  ({ linkId, kind: "employee", status: "active", ...rest }) as AccountLink;
const owner = link("owner", { kind: "employer", role: "owner" });
const suspended = link("suspended", { status: "suspended" });
const me = {
  links: [
    suspended,
    link("waiting", { kind: "employer", status: "pending_admin" }),
    link("job"),
    owner,
  ],
  defaultLinkId: "owner",
} as MeView;

test.each([
  ["either", "job", "job"],
  ["either", "suspended", "owner"],
  ["employee", "suspended", "suspended"],
  ["employee", "owner", "job"],
  ["employer", "waiting", "owner"],
] as const)("%s screens with %s remembered use %s", (scope, remembered, linkId) => {
  expect(resolveLink(me, scope, remembered)?.linkId).toBe(linkId);
});

test.each([
  ["2026-11-20T00:00:00.000Z", false, false],
  ["2026-10-06T00:00:00.000Z", false, false],
  ["2026-10-05T00:00:00.000Z", true, false],
  ["2025-10-06T00:00:00.000Z", true, false],
  ["2025-10-05T00:00:00.000Z", true, true],
  [null, false, false],
])("with the last day %s, the person has left: %s; new requests are closed: %s", (end, ...is) => {
  const leaver = link("leaver", { employee: { end } as AccountLink["employee"] });
  expect([hasLeft(leaver, "2026-10-06"), hasRequestsClosed(leaver, "2026-10-06")]).toEqual(is);
  expect([leaver, suspended].map(isFormer)).toEqual([false, true]);
});

test.each([
  [owner, "canStaffChanges canHours canUpload canRequests canChat"],
  [
    link("viewer", { kind: "employer", role: "viewer", permissions: ["act.requests"] }),
    "isViewer canRequests",
  ],
  [link("job"), "canUpload canRequests canChat"],
  [null, ""],
])("the flags of link %#", (given, flags) => {
  const set = Object.entries(actionFlags(given)).flatMap(([name, isSet]) => (isSet ? name : []));
  expect(set.join(" ")).toBe(flags);
});
