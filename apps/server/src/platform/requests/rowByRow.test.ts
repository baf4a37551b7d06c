/*
 * Requests answers from a real server whose responses pass through `answerRowByRow`, and compares
 * what arrives with `JSON.stringify` or watches how the connection ends. Each path in `bodies`
 * builds its body when it is requested. The server runs in the tests' own process, so its handlers
 * report back through `written` and `timersLeft`.
 */
import { connect } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import compression from "compression";
import express from "express";
import { afterAll, beforeAll, expect, test } from "vitest";
import { loadTestSettings } from "../../../test/settings.ts";
import { type ListeningServer, listen } from "./httpServer.ts";
import { answerRowByRow, Rows } from "./rowByRow.ts";

const rowsOf = (values: readonly unknown[]) =>
  new Rows<unknown>(async (write) => {
    for (const value of values) await write(value);
  });
const failing = (values: readonly unknown[]) =>
  new Rows<unknown>(async (write) => {
    for (const value of values) await write(value);
    throw new Error("the database is away");
  });

/**
 * In a list, `undefined` and the function become `null`. In an object the field is left out, so
 * the sixth value gives `{"b":[null]}`.
 */
const ODD = [1, "ş", null, undefined, new Date(0), { a: undefined, b: [undefined] }, () => 1];
const many = Array.from({ length: 5_000 }, (_, index) => ({ index, name: "Ünal", odd: ODD }));

/** Some of its pieces end within an emoji. */
const LETTER = `"${'😀"ş\\\n'.repeat(50_000)}`;

let server: ListeningServer;
let written = 0;
let timersLeft: number | undefined;
const timers = () => process.getActiveResourcesInfo().filter((kind) => kind === "Timeout").length;
beforeAll(async () => {
  loadTestSettings({ ANSWER_TIMEOUT_MS: "300" });
  const app = express();
  // Has to come before `answerRowByRow`, which then binds the compressing `write` and sends its
  // pieces through it.
  app.use("/many", compression());
  app.use((_req, res, next) => {
    answerRowByRow(res);
    next();
  });
  const bodies: Record<string, () => unknown> = {
    "/many": () => ({ success: true, data: { left: undefined, items: many }, page: 1 }),
    "/rows": () => ({ success: true, data: { left: undefined, items: rowsOf(many) }, page: 1 }),
    "/few": () => ({ data: rowsOf(ODD), count: ODD.length }),
    "/letter": () => ({ success: true, data: { html: LETTER } }),
    "/none": () => ({ data: rowsOf([]) }),
    "/fails": () => ({ data: failing([]) }),
    "/fails-late": () => ({ data: failing(many) }),
    "/endless": () => ({
      data: new Rows(async (write) => {
        // Has no end of its own: `write` rejects once the client is gone, and that ends the loop.
        // Each row is longer than a piece of 16,384 characters, so none is held back.
        for (;;) {
          await write("x".repeat(100_000));
          written += 1;
        }
      }),
    }),
  };
  for (const [path, body] of Object.entries(bodies)) {
    app.get(path, (_req, res) => void res.json(body()));
  }
  app.get("/late", (_req, res) => {
    res.once("close", () => {
      // Both counts are taken in the same turn, so only a timer that `res.end` starts can make a
      // difference.
      const before = timers();
      res.end();
      timersLeft = timers() - before;
    });
    res.write(" ");
  });
  server = await listen(app, 0, "127.0.0.1");
});
afterAll(() => server.stop());

const get = (path: string) => fetch(`http://127.0.0.1:${server.port}${path}`);

test("a list has the same text as if it were written as a whole", async () => {
  const whole = JSON.stringify({ success: true, data: { items: many }, page: 1 });
  const compressed = await get("/many");
  expect(compressed.headers.get("content-encoding")).not.toBeNull();
  expect(await compressed.text()).toBe(whole);
  expect(await (await get("/rows")).text()).toBe(whole);
  expect(await (await get("/none")).text()).toBe('{"data":[]}');
  // Seven short rows don't fill a piece, so nothing is sent before the end and `res.send` can
  // still set the length.
  const few = await get("/few");
  expect(await few.text()).toBe(JSON.stringify({ data: ODD, count: ODD.length }));
  expect(few.headers.get("content-type")).toBe("application/json; charset=utf-8");
  expect(few.headers.get("content-length")).not.toBeNull();
});

test("a letter is read as it was", async () => {
  expect(await (await get("/letter")).json()).toEqual({ success: true, data: { html: LETTER } });
});

test("an error is answered, or ends a connection that has a part of the list already", async () => {
  // Fails before anything is sent, so the status can still be 500. `/fails-late` has sent its
  // headers by then and can only break off.
  const early = await get("/fails");
  expect([early.status, await early.json()]).toMatchObject([500, { code: "SERVER_ERROR" }]);
  await expect(get("/fails-late").then((late) => late.text())).rejects.toThrow("terminated");
});

test("a client that doesn't read its answer is cut off, and no more rows are made for it", async () => {
  // A paused socket stops taking data, so the buffers fill up, `res.write` returns false and the
  // 300 ms of `ANSWER_TIMEOUT_MS` begin.
  const socket = connect(server.port, "127.0.0.1").pause();
  socket.write("GET /endless HTTP/1.1\r\nHost: a\r\n\r\n");
  const openConnections = () =>
    new Promise((resolve) => {
      server.server.getConnections((_error, count) => resolve(count));
    });
  await expect.poll(() => written).toBeGreaterThan(0);
  // Connections that `fetch` keeps open from earlier tests would hold the count above 0.
  server.server.closeIdleConnections();
  await expect.poll(openConnections, { timeout: 10_000 }).toBe(0);
  const last = written;
  await delay(50);
  expect(written).toBe(last);
  socket.destroy();
});

test("an answer to a client that has gone isn't kept", async () => {
  const { body } = await get("/late");
  await body?.cancel();
  await expect.poll(() => timersLeft).toBe(0);
});
