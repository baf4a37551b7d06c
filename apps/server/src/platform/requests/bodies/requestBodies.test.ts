import { once } from "node:events";
import { connect } from "node:net";
import { MAIN_API } from "@quorvex/contracts/api/mainApi";
import { type BodyLimit, USUAL_BODY } from "@quorvex/contracts/api/route";
import express, { type ErrorRequestHandler, type RequestHandler, type Response } from "express";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { loadTestSettings } from "../../../../test/settings.ts";
import { type ListeningServer, listen } from "../httpServer.ts";
import { bodyLimits } from "./bodyLimits.ts";
import { measureJson } from "./measureJson.ts";
import { readBodies } from "./readBodies.ts";

const measure = (json: string, limit: Partial<BodyLimit> = {}) =>
  measureJson(Buffer.from(json), { ...USUAL_BODY, ...limit });

test.each([
  ["7", 0],
  ["[]", 1],
  ['{"a":1,"b":[2,3]}', 4],
  ["[{},{},{}]", 6],
  [String.raw`{"text":"[{,\"[{,\\","next":1}`, 2],
  ['{"açık":"é,ş"}', 1],
  ['["cut off, [', 1],
])("%s has %i values", (json, values) => {
  expect(measure(json)).toBe(values);
});

describe("a text has at most 20,000 characters", () => {
  const long = "x".repeat(20_001);
  const limit = { longTexts: ["html"] };

  test.each([
    ["as JavaScript counts them", `["${"ş".repeat(20_000)}", "${"😀".repeat(10_000)}"]`],
    ["however they are written", `["${String.raw`\u015f\"`.repeat(10_000)}"]`],
    ["unless its field is named", `{"items":[{"id":1,"html":"${long}"}],"html":"${long}"}`],
  ])("%s", (_title, json) => {
    expect(measure(json, limit)).toBeGreaterThan(0);
  });

  test.each([
    ["[LONG]", undefined],
    ['{"html":"","firstName":LONG}', "firstName"],
    ['{"html":{"firstName":LONG}}', "firstName"],
    ['{"html":{"a":1},"tags":["a",{"html":1},LONG]}', "tags"],
    ['{"html":{LONG:1}}', undefined],
    [String.raw`{"ht\u006dl":LONG}`, String.raw`ht\u006dl`],
  ])("%s is refused", (json, field) => {
    expect(() => measure(json.replace("LONG", `"${long}"`), limit)).toThrow(
      expect.objectContaining({ type: "text.too.long", field }),
    );
  });
});

test("a list has at most 5,000 items, unless its field is named", () => {
  const limit = { maxValues: 100_000, longLists: ["ids"] };
  const items = (count: number) => `[${"{},".repeat(count - 1)}{}]`;
  expect(measure(`{"rows":${items(5_000)},"ids":${items(5_001)}}`, limit)).toBeGreaterThan(20_000);
  const tooLong = expect.objectContaining({ type: "list.too.long", field: "rows" });
  expect(() => measure(`{"ids":[],"rows":${items(5_001)}}`, limit)).toThrow(tooLong);
});

test("a route's limit is found by its method and path, as Express finds the route", () => {
  const limitOf = bodyLimits(MAIN_API);
  const company = "/payroll/company/0123456789abcdef01234567";
  expect(limitOf("POST", `${company}/multi`).maxValues).toBeGreaterThan(100_000);
  expect(limitOf("POST", `${company.toUpperCase()}/Multi/`)).toEqual(
    limitOf("POST", `${company}/multi`),
  );
  expect(limitOf("POST", "/employees/bulk-import").maxMb).toBe(16);
  for (const [method, path] of [
    ["PUT", `${company}/multi`],
    ["PUT", "/employees/bulk-import"],
    ["POST", "/nowhere"],
  ] as const) {
    expect(limitOf(method, path)).toEqual(USUAL_BODY);
  }
});

describe("the reader", () => {
  let server: ListeningServer;
  /** Requests for "/large" that aren't answered yet. */
  const held: Response[] = [];
  let files = 0;
  beforeAll(async () => {
    loadTestSettings({ BODY_TIMEOUT_MS: "200" });
    const app = express();
    const reader = readBodies({
      routes: MAIN_API,
      accountOf: (req) => Promise.resolve(req.get("authorization") === "valid" ? "ann" : undefined),
      authenticate: (_req, res) => void res.status(401).json("ended"),
    });
    const answerFault: ErrorRequestHandler = ({ status, type }, _req, res, _next) =>
      void res.status(status).json(type);
    const repeat: RequestHandler = (req, res) => void res.json(req.body ?? "none");
    app.use(reader);
    app.get("/large", (_req, res) => void held.push(res));
    app.get("/file", (_req, res) => {
      files += 1;
      res.end(Buffer.alloc(20_000_000));
    });
    app.use(repeat, answerFault);
    server = await listen(app, 0, "127.0.0.1");
  });
  afterAll(() => server.stop());

  async function send(
    body: string | Buffer,
    { authorization = "", type = "application/json", path = "/notes" } = {},
  ) {
    const answer = await fetch(`http://127.0.0.1:${server.port}${path}`, {
      method: "POST",
      headers: { "content-type": type, ...(authorization && { authorization }) },
      body,
    });
    return [answer.status, await answer.json()];
  }
  const list = (length: number) => JSON.stringify(Array.from({ length }, () => 1));

  test("a stranger's body has at most 200 values, a signed-in person's as many as its form", async () => {
    const valid = { authorization: "valid" };
    expect((await send(list(200)))[0]).toBe(200);
    expect(await send(list(201))).toEqual([413, "entity.too.large"]);
    expect((await send(list(201), valid))[0]).toBe(200);
    expect(await send(list(10_000), valid)).toEqual([413, "entity.too.large"]);
    const path = "/companies/0123456789abcdef01234567/payroll-id-check-bulk";
    expect((await send(`{"ids":${list(10_000)}}`, { ...valid, path }))[0]).toBe(200);
  });

  test("somebody whose session has ended learns that, and not that the form is too large", async () => {
    expect(await send(list(201), { authorization: "ended" })).toEqual([401, "ended"]);
    expect(await send("x".repeat(200_000), { authorization: "ended" })).toEqual([401, "ended"]);
    const letter = JSON.stringify({ html: "x".repeat(20_001) });
    const path = "/documents";
    expect(await send(letter, { authorization: "ended", path })).toEqual([401, "ended"]);
    expect(await send(letter, { path })).toEqual([400, "text.too.long"]);
    expect((await send(letter, { authorization: "valid", path }))[0]).toBe(200);
    expect((await send(list(20), { authorization: "ended" }))[0]).toBe(200);
  });

  test("what could hide brackets or overflow the stack is refused before it is parsed", async () => {
    const utf16 = { type: "application/json; charset=utf-16le" };
    expect(await send(Buffer.from(list(5), "utf16le"), utf16)).toEqual([
      415,
      "charset.unsupported",
    ]);
    expect(await send("[".repeat(101) + "]".repeat(101))).toEqual([400, "entity.too.deep"]);
  });

  test("other content isn't read", async () => {
    expect(await send(list(500), { type: "text/plain" })).toEqual([200, "none"]);
  });

  test("a person has ten reads at once, and the others don't wait for them", async () => {
    const read = (authorization: string, signal?: AbortSignal) =>
      fetch(`http://127.0.0.1:${server.port}/large`, {
        headers: { authorization },
        ...(signal && { signal }),
      }).then(
        ({ status }) => status,
        () => "gone",
      );
    const reads = Array.from({ length: 11 }, () => read("valid"));
    await expect.poll(() => held.length).toBe(10);
    const leaving = new AbortController();
    const left = read("valid", leaving.signal);
    const other = read("none");
    await expect.poll(() => held.length).toBe(11);
    leaving.abort();
    expect(await left).toBe("gone");
    held.shift()?.json("large");
    await expect.poll(() => held.length).toBe(11);
    for (const res of held.splice(0)) res.json("large");
    expect(new Set(await Promise.all([...reads, other]))).toEqual(new Set([200]));
  });

  test("an answer that nobody reads counts until its client has gone", async () => {
    // A read that has a body is still a read.
    const body = "Content-Type: application/json\r\nContent-Length: 2\r\n\r\n{}";
    const request = `GET /file HTTP/1.1\r\nHost: a\r\nAuthorization: valid\r\n${body}`;
    const sockets = Array.from({ length: 11 }, () => connect(server.port, "127.0.0.1").pause());
    for (const socket of sockets) socket.write(request);
    await expect.poll(() => files).toBe(10);
    expect((await send(list(20)))[0]).toBe(200);
    expect(files).toBe(10);
    sockets[0]?.destroy();
    sockets[1]?.destroy();
    await expect.poll(() => files).toBe(11);
    for (const socket of sockets) socket.destroy();
  });

  test("a body that doesn't arrive in time ends its connection", async () => {
    const socket = connect(server.port, "127.0.0.1");
    let answer = "";
    socket.on("data", (chunk: Buffer) => (answer += chunk.toString()));
    const header = "POST /notes HTTP/1.1\r\nHost: a\r\nContent-Type: application/json\r\n";
    socket.write(`${header}Content-Length: 10\r\n\r\n[1,`);
    await once(socket, "close");
    expect(answer).toMatch(/^HTTP\/1\.1 408 /u);
  });
});
