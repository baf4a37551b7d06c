import { notice } from "@quorvex/ui/toast.ts";
import { expect, test, vi } from "vitest";
import { NotificationCenter, type NotifyOptions } from "./notificationCenter.ts";

const SHELLS = {
  working: { isSupported: () => Promise.resolve(true), show: () => Promise.resolve({ ok: true }) },
  failing: {
    isSupported: () => Promise.resolve(true),
    show: () => Promise.reject(new Error("busy")),
  },
  missing: undefined,
};

test.each<[Partial<NotifyOptions>, keyof typeof SHELLS, object | undefined, string[]]>([
  [{}, "working", { ok: true }, []],
  [{ urgency: "low" }, "working", undefined, ["info Payday"]],
  [{ urgency: "critical", body: "Today" }, "working", { ok: true }, ["error Payday\nToday"]],
  [{ transports: ["toast"], toastType: "warning" }, "working", undefined, ["warning Payday"]],
  [{}, "missing", { ok: false, reason: "unsupported", fallback: "toast" }, ["success Payday"]],
  [{}, "failing", { ok: false, reason: "busy" }, []],
])("%j with a %s shell", async (options, shell, desktop, expectedToasts) => {
  vi.stubGlobal("api", SHELLS[shell] && { notifications: SHELLS[shell] });
  const toasts: string[] = [];
  for (const type of ["success", "error", "info", "warning"] as const) {
    vi.spyOn(notice, type).mockImplementation((text) => void toasts.push(`${type} ${text}`));
  }
  const result = await NotificationCenter.notify({ title: "Payday", ...options });
  expect([result.ok && result.results.desktop, toasts]).toEqual([desktop, expectedToasts]);
});

test("subscribers hear their channels, even after one has thrown; a notice without a title goes nowhere", async () => {
  const heard: string[] = [];
  NotificationCenter.subscribe("chat.*", () => expect.unreachable("this subscriber fails"));
  for (const pattern of ["chat.*", "chat.message", "chat"])
    NotificationCenter.subscribe(pattern, () => heard.push(pattern));
  await NotificationCenter.notify({ title: "Hi", channel: "chat.message", transports: [] });
  expect(await NotificationCenter.notify({ title: "", channel: "chat.message" })).toEqual({
    ok: false,
    reason: "missing-title",
  });
  expect(heard).toEqual(["chat.*", "chat.message"]);
});
