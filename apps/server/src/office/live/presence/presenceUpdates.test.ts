/*
 * Real presence code runs here from `touch` and `leave` through to the announcement, with only the
 * database write replaced. The presence maps belong to the module and outlive a test, so each test
 * uses its own user id.
 */
import { afterEach, expect, test, vi } from "vitest";
import { loadTestSettings } from "../../../../test/settings.ts";
import * as live from "../../../core/realtime/toRooms.ts";
import { Users } from "../../../records/accounts/users.ts";
import { leave, stateOf, touch } from "./presence.ts";
import { announceChange, PRESENCE_GAP_MS } from "./presenceUpdates.ts";

loadTestSettings();
afterEach(() => void vi.useRealTimers());

/** An agent whose last-seen writes are counted instead of stored. */
function agent(userId: string) {
  const saves = vi.spyOn(Users, "updateOne").mockResolvedValue({} as never);
  return { ident: { userId, tenantId: userId, role: "agent", ownerType: "agent" } as const, saves };
}

test("a client that flips every second causes one update every 3 s and one database write", async () => {
  vi.useFakeTimers();
  const sent = vi.spyOn(live, "toRooms");
  const { ident, saves } = agent("flipping");
  // The touches come at 0, 1, 2, 3, 4 and 5 seconds, each followed by a third of the gap.
  for (const state of ["online", "away", "online", "away", "online", "away"] as const) {
    announceChange(ident, await touch(ident, "socket", state));
    await vi.advanceTimersByTimeAsync(PRESENCE_GAP_MS / 3);
  }
  // The first goes out at once. The change at 1 s sets a timer for 3 s, which reads the state of
  // that moment, set at 2 s: online. The change at 3 s does the same for 6 s and finds away.
  expect(sent.mock.calls.map(([, , payload]) => payload)).toMatchObject([
    { state: "online" },
    { state: "online" },
    { state: "away" },
  ]);
  // The first touch saves, and the others fall within the five minutes between saves.
  expect(saves).toHaveBeenCalledOnce();
});

test("a connection that closes while its entry is being written ends offline", async () => {
  const { ident } = agent("hasty");
  // `touch` stores its local entry before it first awaits, so `leave` finds that entry and deletes
  // it, and nothing puts it back afterwards.
  await Promise.all([touch(ident, "socket", "online"), leave(ident, "socket")]);
  expect(await stateOf(ident.userId)).toBe("offline");
});
