import type { PresenceState } from "@quorvex/contracts/live";
import { expect, test } from "vitest";
import { sharedTexts } from "../i18n/translate.ts";
import { presenceLabel, presenceSummary } from "./presenceLabel.ts";

test.each([
  [-300, "just now"],
  [29, "just now"],
  [45, "1 minute ago"],
  [89 * 60, "1 hour ago"],
  [90 * 60, "2 hours ago"],
  [1439 * 60, "24 hours ago"],
  [2160 * 60, "2 days ago"],
])("last seen %i s ago", (seconds, when) => {
  const person = { state: "offline", lastSeenAt: new Date(0).toISOString() } as const;
  expect(presenceLabel(person, sharedTexts.en, seconds * 1000)).toBe(`Last seen ${when}`);
});

test("the badge orders by state and name, and counts the person only while connected", () => {
  const states: Record<string, PresenceState> = {
    me: "offline",
    Zoe: "online",
    Ada: "offline",
    Çem: "online",
    Bo: "away",
  };
  const people = Object.fromEntries(
    Object.entries(states).map(([id, state]) => [
      id,
      { id, name: id, state, role: "team" as const, lastSeenAt: null },
    ]),
  );
  const summary = (isConnected: boolean) =>
    presenceSummary({ canSeeTeam: true, me: "me", people }, isConnected, "tr");
  expect(summary(true).others.map(({ name }) => name)).toEqual(["Çem", "Zoe", "Bo", "Ada"]);
  expect([summary(true), summary(false)]).toMatchObject([
    { ownState: "online", count: 4 },
    { ownState: "offline", count: 3 },
  ]);
});
