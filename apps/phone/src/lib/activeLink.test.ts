import type { AccountLink, MeView } from "@quorvex/contracts/api/mobile/me";
import { expect, test } from "vitest";
import { actionFlags, hasRequestsClosed, isFormer, resolveLink } from "./activeLink";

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

test("a leaver is former although the link is active", () => {
  const leaver = link("leaver", { employee: { state: "left" } as AccountLink["employee"] });
  expect([leaver, suspended, link("job"), null].map(isFormer)).toEqual([true, true, false, false]);
});

test.each([
  ["2025-10-06T00:00:00.000Z", "left", false],
  ["2025-10-05T00:00:00.000Z", "left", true],
  ["2025-10-05T00:00:00.000Z", "active", false],
  [null, "left", false],
] as const)("with the last day %s (%s), new requests are closed: %s", (end, state, isClosed) => {
  const leaver = link("leaver", { employee: { state, end } as AccountLink["employee"] });
  expect(hasRequestsClosed(leaver, "2026-10-06")).toBe(isClosed);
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
