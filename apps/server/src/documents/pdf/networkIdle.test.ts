/*
 * Drives the network watcher with a bare event emitter, through one request that finishes and one
 * that fails.
 */
import { EventEmitter } from "node:events";
import { setTimeout as delay } from "node:timers/promises";
import { expect, test } from "vitest";
import { watchNetwork } from "./networkIdle.ts";

test("a page is idle once its requests have ended, whether or not the browser says so", async () => {
  const page = new EventEmitter();
  const networkIdle = watchNetwork(page as never);
  const [font, picture] = [{}, {}];
  page.emit("request", font);
  page.emit("request", picture);
  page.emit("requestfinished", font);
  await expect(networkIdle({ timeout: 1 })).rejects.toMatchObject({ code: "TimeoutError" });
  const idle = networkIdle({ timeout: 600_000 }).then(() => "idle");
  // 700 ms outlasts the 500 ms of quiet, so only the open picture can hold the wait back.
  expect(await Promise.race([idle, delay(700, "open")])).toBe("open");
  page.emit("requestfailed", picture);
  expect(await idle).toBe("idle");
});
