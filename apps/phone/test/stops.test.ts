/*
 * Fails with the names of the screens under src/app that no stop of the tour shows.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { STOPS } from "./tour.ts";

/** Layouts, the fallback, and the gallery, which has its own tests. */
const NO_SCREEN = /_layout$|^\+|^gallery$/u;

// File names are cut down to the form that stops use: "(app)/employee/index.tsx" becomes
// "(app)/employee".
test("every route has a stop of the tour", () => {
  const routes = readdirSync(join(import.meta.dirname, "../src/app"), {
    recursive: true,
    encoding: "utf8",
  })
    .filter((file) => file.endsWith(".tsx"))
    .map((file) => file.replace(/(?:\/index)?\.tsx$/u, ""));
  expect(
    routes.filter((route) => !NO_SCREEN.test(route) && !STOPS.some((stop) => stop.route === route)),
  ).toEqual([]);
});
