/** The inbox, presence and announcements against the real API and its socket server. */
import { raise, resolve } from "@quorvex/server/core/notifications/notify";
import { R } from "@quorvex/server/core/realtime/rooms";
import { toRooms } from "@quorvex/server/core/realtime/toRooms";
import { type Announcement, Announcements } from "@quorvex/server/records/office/announcements";
import { connect, type LiveApi, startLiveApi } from "@quorvex/server/test/live";
import { signedIn, type SignedInOwner } from "@quorvex/server/test/people";
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  describe,
  expect,
  onTestFinished,
  test,
  vi,
} from "vitest";
import { holdResponse, installPageGlobals, storeSignIn } from "../../../test/pageGlobals.ts";
import { startAnnouncementCenter } from "../announcements/announcementAlerts.ts";
import { announcements } from "../announcements/announcements.ts";
import { startInboxPoller } from "../notices/inboxPoller.ts";
import { type Notice, NotificationCenter } from "../notices/notificationCenter.ts";
import { presence } from "../presence/presence.ts";
import { clearAuthState } from "../state/asyncAction.ts";
import {
  dismissNotification,
  fetchInbox,
  fetchNotificationPrefs,
  fetchNotifications,
  saveNotificationPrefs,
} from "../state/slices/notifications.ts";
import { store } from "../state/store.ts";
import { realtime, type RealtimeStatus } from "./realtime.ts";
import { afterEachBurst } from "./useLive.ts";

let api: LiveApi;
let page: ReturnType<typeof installPageGlobals>;
let owner: SignedInOwner;
let alerts: Notice[];
let click: (id: string) => void;

const inbox = () => store.getState().notifications;
const titles = () => alerts.map(({ title }) => title);

/** A shell that shows every notice. */
function installBridge(): void {
  const handlers = new Set<(id: string) => void>();
  click = (id) => handlers.forEach((handler) => handler(id));
  const onClicked = (handler: typeof click) =>
    handlers.add(handler) && (() => handlers.delete(handler));
  const answer = (value: unknown) => () => Promise.resolve(value);
  vi.stubGlobal("api", {
    notifications: { isSupported: answer(true), show: answer({ ok: true }), onClicked },
  });
}

beforeAll(async () => {
  api = await startLiveApi();
});
afterAll(() => api.stop());

beforeEach(async () => {
  page = installPageGlobals(api.url);
  page.document.hasFocus.mockReturnValue(false);
  installBridge();
  store.dispatch(clearAuthState());
  owner = await signedIn("agent");
  storeSignIn(owner);
  alerts = [];
  const stopRecording = NotificationCenter.subscribe("*", (notice) => alerts.push(notice));
  realtime.start(owner.token);
  await vi.waitUntil(() => realtime.status() === "connected", { timeout: 30_000 });
  return stopRecording;
});
afterEach(() => {
  vi.useRealTimers();
  realtime.stop();
});

test("a refused token stops the connection, and a good one starts it again", async () => {
  realtime.start("not.a.token");
  await expect.poll(realtime.status).toBe("stopped");
  realtime.start(owner.token);
  await expect.poll(realtime.status).toBe("connected");
});

test("a burst of triggers causes one reload, 600 ms after the last", () => {
  vi.useFakeTimers();
  const reload = vi.fn();
  let trigger!: () => void;
  const stop = afterEachBurst(reload, (given) => ((trigger = given), () => undefined));
  for (const pauseMs of [50, 50, 50, 599]) {
    trigger();
    vi.advanceTimersByTime(pauseMs);
  }
  expect(reload).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  trigger();
  stop();
  vi.advanceTimersByTime(600);
  expect(reload).toHaveBeenCalledOnce();
});

test("with a pause, triggers that never stop cause one reload at its end", () => {
  vi.useFakeTimers();
  const reload = vi.fn();
  let trigger!: () => void;
  onTestFinished(afterEachBurst(reload, (given) => ((trigger = given), () => undefined), 10_000));
  const reloads = Array.from({ length: 25 }, () => {
    trigger();
    vi.advanceTimersByTime(1_000);
    return reload.mock.calls.length;
  });
  expect(reloads.map((count, n) => count - (reloads[n - 1] ?? 0))).toEqual(
    Array.from({ length: 25 }, (_, n) => (n % 10 === 0 ? 1 : 0)),
  );
});

test.each([
  { lost: false, afterMs: 500, reloads: 0 },
  { lost: false, afterMs: 5000, reloads: 1 },
  { lost: true, afterMs: 500, reloads: 1 },
])("connected $afterMs ms after the first load (lost: $lost): $reloads", (connection) => {
  vi.useFakeTimers();
  let setStatus!: (status: RealtimeStatus) => void;
  const onStatus = vi.spyOn(realtime, "onStatus").mockImplementation((listener) => {
    setStatus = listener;
    return () => undefined;
  });
  onTestFinished(() => onStatus.mockRestore());
  const reload = vi.fn();
  afterEachBurst(reload, () => () => undefined);
  setStatus(connection.lost ? "offline" : "connecting");
  vi.advanceTimersByTime(connection.afterMs);
  setStatus("connected");
  vi.advanceTimersByTime(600);
  expect(reload).toHaveBeenCalledTimes(connection.reloads);
});

describe("the inbox poller", () => {
  const navigate = vi.fn();

  function raiseItem(name: string, fields: object = {}) {
    const about = { agentId: owner.user._id, companyId: owner.company._id, link: "/companies" };
    return raise({
      ...about,
      code: name as never,
      dedupeKey: `${owner.user.id}:${name}`,
      channel: "hmrc.fps",
      ...fields,
    });
  }

  async function startPoller(unreadCount: number) {
    const stop = startInboxPoller(owner.user.id, {
      describe: ({ code }) => ({ title: code }),
      navigate,
    });
    onTestFinished(stop);
    await expect.poll(() => inbox().counts && inbox().unreadCount).toBe(unreadCount);
    return stop;
  }

  test("alerts what is new and wanted, not the backlog; a click opens the item and marks it read", async () => {
    await store
      .dispatch(saveNotificationPrefs({ sound: false, categories: { reminders: false } }))
      .unwrap();
    await raiseItem("backlog");
    await startPoller(1);
    await raiseItem("own_action", { actorId: owner.user._id });
    await raiseItem("switched_off", { channel: "reminder.note" });
    await raiseItem("rejected", { severity: "critical" });
    await expect.poll(titles).toEqual(["rejected"]);
    expect(alerts[0]).toMatchObject({ urgency: "critical", silent: true, transports: ["desktop"] });

    await expect.poll(() => inbox().unreadCount).toBe(4);
    click(alerts[0]?.id ?? "");
    expect(navigate).toHaveBeenCalledWith("/companies", { state: {} });
    await expect.poll(() => inbox().unreadCount).toBe(3);
  });

  test("after a restart, five new items make three alerts and a summary, once", async () => {
    (await startPoller(0))();
    for (const code of ["a", "b", "c", "d", "e"]) await raiseItem(code);
    (await startPoller(5))();
    expect(titles()).toEqual(["c", "d", "e", "2 yeni bildirim daha"]);
    store.dispatch(clearAuthState());
    await startPoller(5);
    expect(alerts).toHaveLength(4);
  });

  test("what HMRC's answer has settled leaves the count shortly after, without a signal", async () => {
    // The item's own signal would also read the inbox again.
    const signalled = new Promise<void>((done) =>
      onTestFinished(realtime.onNotification(() => done())),
    );
    await raiseItem("payday", { channel: "deadline.payroll" });
    await signalled;
    await startPoller(1);
    const dedupeKey = `${owner.user.id}:payday`;
    expect(await resolve({ agentId: owner.user._id, dedupeKey })).toBe(1);
    const answer = {
      type: "fps",
      id: "1",
      companyId: owner.company.id,
      status: "accepted",
    } as const;
    await toRooms([R.user(owner.user.id)], "submission:update", answer);
    await expect.poll(() => inbox().unreadCount, { timeout: 30_000 }).toBe(0);
  });

  test("the inbox has all open work, however much news has come since", async () => {
    await raiseItem("rejected", { channel: "hmrc.fps.rejected", severity: "critical" });
    await raiseItem("payday", { channel: "deadline.payroll" });
    for (let number = 1; number <= 30; number += 1) await raiseItem(`accepted${number}`);
    await store.dispatch(fetchInbox());
    expect(inbox().items.map(({ code }) => code)).toEqual(
      expect.arrayContaining(["rejected", "payday"]),
    );
  });

  test("older pages and live items merge into the list, newest first", async () => {
    for (const code of ["a", "b", "c"]) await raiseItem(code);
    await store.dispatch(fetchNotifications({ limit: 2 }));
    await store.dispatch(fetchNotifications({ limit: 2, before: inbox().nextCursor ?? "" }));
    await startPoller(3);
    await raiseItem("d");
    await expect.poll(() => inbox().items.map(({ code }) => code)).toEqual(["d", "c", "b", "a"]);
    await store.dispatch(dismissNotification(inbox().items[0]?._id ?? ""));
    expect(inbox()).toMatchObject({ unreadCount: 3, nextCursor: null, items: { length: 3 } });
  });
});

test("presence follows a colleague and this window, and is emptied by stop", async () => {
  const member = await signedIn("team", { agentId: owner.user._id });
  const stateOf = (id: string) => () => presence.get().people[id]?.state;
  presence.start();
  onTestFinished(presence.stop);
  await expect.poll(stateOf(member.user.id)).toBe("offline");
  const colleague = await connect(api.url, member.token);
  await expect.poll(stateOf(member.user.id)).toBe("online");

  page.document.hidden = true;
  page.document.dispatchEvent(new Event("visibilitychange"));
  await expect
    .poll(() => colleague.events("presence:update"))
    .toContainEqual(expect.objectContaining({ id: owner.user.id, state: "away" }));
  presence.stop();
  expect(presence.get().people).toEqual({});
});

describe("announcements", () => {
  async function publish(title: string, level: Announcement["level"]) {
    const { id } = await Announcements.create({
      title,
      level,
      target: { kind: "agent", agentId: owner.user._id },
    });
    await toRooms([R.user(owner.user.id)], "announcement:new", { id });
    return id;
  }

  async function startCenter() {
    const stop = startAnnouncementCenter(owner.user.id);
    onTestFinished(stop);
    await expect.poll(() => announcements.get().loaded).toBe(true);
    return stop;
  }

  test("the newest three that matter wait for the preferences, and alert once on this device", async () => {
    for (const title of ["a", "b", "c", "d"]) await publish(title, "important");
    await publish("by the way", "info");
    const stop = await startCenter();
    expect(alerts).toEqual([]);
    await store.dispatch(fetchNotificationPrefs());
    expect(titles()).toEqual(["d", "c", "b"]);
    click(alerts[0]?.id ?? "");
    expect(inbox().drawerOpen).toBe(true);

    stop();
    await startCenter();
    await publish("urgent", "urgent");
    await expect.poll(titles).toEqual(["d", "c", "b", "urgent"]);
  });

  test("a load that began before the mark doesn't make an announcement unread again", async () => {
    const id = await publish("urgent", "urgent");
    await startCenter();
    const held = holdResponse(/announcements$/u);
    await publish("later", "info");
    await held.answered;
    await announcements.markRead(id);
    held.release();
    await expect
      .poll(() => announcements.get().items.map(({ read }) => read))
      .toEqual([false, true]);
  });
});
