/*
 * Puts `takeTurns` in front of a small HTTP server and visits it under chosen addresses. A request
 * for "/" stays open in `drawn` until a test ends it, which is how a test keeps turns occupied.
 * The tests share the server and that list, so each uses addresses of its own.
 */
import { createServer, get, type RequestListener, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { takeTurns } from "./takeTurns.mjs";

const drawn: ServerResponse[] = [];
/** Answers "/rewritten" as the framework does: by a request to itself. */
const draw: RequestListener = ({ url, headers }, res) => {
  if (url === "/") drawn.push(res);
  else if (url !== "/rewritten") res.end();
  else {
    const { port } = server.address() as AddressInfo;
    // These headers include the mark that `takeTurns` put on the first request, so the second one
    // goes past the queue.
    get({ port, path: "/page", headers }, (page) => page.pipe(res));
  }
};
const server = createServer(takeTurns(draw));
beforeAll(() => new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve)));
afterAll(() => server.close());

function visit(address: string, path = ""): Promise<number> {
  const { port } = server.address() as AddressInfo;
  // A visitor can write only what comes before the last address.
  const headers = { "x-forwarded-for": `${Math.random()}, ${address}` };
  return fetch(`http://127.0.0.1:${port}/${path}`, { headers }).then(({ status }) => status);
}

test("six pages of one visitor are drawn at once, and nobody else waits for the others", async () => {
  // Six running and 200 waiting make 206, so exactly one of the 207 is refused. It is also the
  // first to be answered, as nothing ends the others yet.
  const visits = Array.from({ length: 207 }, () => visit("203.0.113.1"));
  expect(await Promise.race(visits)).toBe(503);
  expect(drawn).toHaveLength(6);
  const other = visit("203.0.113.2");
  await expect.poll(() => drawn.length).toBe(7);
  // The other visitor's page came last, so it is at the end of the list.
  drawn.pop()?.end();
  expect(await other).toBe(200);

  // Each page that ends lets a waiting one start, so the list has to be emptied repeatedly.
  const answering = setInterval(() => {
    for (const res of drawn.splice(0)) res.end();
  }, 1);
  const statuses = await Promise.all(visits);
  clearInterval(answering);
  expect(statuses.filter((status) => status !== 200)).toEqual([503]);
});

test("an address with thousands of parameters is refused", async () => {
  expect(await visit("203.0.113.3", `?${"a=b&".repeat(3_000)}`)).toBe(414);
});

test("a page that the site fetches from itself doesn't wait for its own visitor", async () => {
  // Twelve is twice the limit: if the inner requests had to queue, six outer ones would hold every
  // turn and wait forever.
  const visits = Array.from({ length: 12 }, () => visit("203.0.113.4", "rewritten"));
  expect(new Set(await Promise.all(visits))).toEqual(new Set([200]));
});
