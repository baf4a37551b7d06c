/*
 * Checks both ways in which `routesOf` mounts a group: on demand, through a real server, and at
 * the start, by its promise alone. The settings that each test loads first choose the way, so they
 * must be in place before `routesOf` is called.
 */
import { EventEmitter, once } from "node:events";
import express from "express";
import { expect, test, vi } from "vitest";
import { callerAt } from "../../../test/httpCaller.ts";
import { ALL_ROUTES, loadTestSettings } from "../../../test/settings.ts";
import { listen } from "./httpServer.ts";
import { routesOf } from "./routeGroups.ts";

const notes = express.Router().get("/:id", (req, res) => {
  res.json({ id: req.params["id"], path: req.originalUrl });
});

test("a group is loaded once, by the first requests for it, and they are answered in its place", async () => {
  loadTestSettings();
  const file = new EventEmitter();
  const load = vi.fn(async () => {
    await once(file, "read");
    return notes;
  });
  const app = express();
  app.use("/notes", await routesOf(load));
  app.use("/notes", (_req, res) => void res.json("later"));
  app.use("/broken", await routesOf(() => Promise.reject(new Error("no"))));
  const server = await listen(app, 0, "127.0.0.1");
  const call = callerAt(`http://127.0.0.1:${server.port}`);
  expect((await call("GET", "/elsewhere")).status).toBe(404);
  expect(load).not.toHaveBeenCalled();

  // `/notes` has no id, so the loaded router passes it on and the handler mounted after the group
  // answers `later`.
  const answers = Promise.all(["/notes/1", "/notes/2", "/notes"].map((path) => call("GET", path)));
  // `once` would miss an event emitted before `load` has begun to listen.
  await vi.waitFor(() => expect(load).toHaveBeenCalled());
  file.emit("read");
  expect((await answers).map(({ body }) => body)).toEqual([
    { id: "1", path: "/notes/1" },
    { id: "2", path: "/notes/2" },
    "later",
  ]);
  expect(load).toHaveBeenCalledTimes(1);

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Mounting the failing group raised nothing: its load first runs for this request.
  expect((await call("GET", "/broken")).status).toBe(500);
  expect(log).toHaveBeenCalledWith("[routes] not loaded:", new Error("no"));
  await server.stop();
});

test("in production, a group is loaded before it is mounted, and a fault in it stops the start", async () => {
  loadTestSettings(ALL_ROUTES);
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The router itself is mounted here, not a handler that waits for it.
  expect(await routesOf(() => Promise.resolve(notes))).toBe(notes);
  await expect(routesOf(() => Promise.reject(new Error("no")))).rejects.toThrow("no");
});
