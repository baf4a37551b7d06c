import { readdirSync } from "node:fs";
import { join } from "node:path";
import { startSystem } from "@quorvex/e2e/system";
import { inspectStop, LOOKS } from "@quorvex/e2e/tour";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { resources, TRANSLATORS } from "../src/i18n/translate.ts";
import { type PhoneApp, startPhoneApp } from "./app.ts";
import { addDemoConversations } from "./conversations.ts";
import type { Stop } from "./stop.ts";

const STOPS_FOLDER = join(import.meta.dirname, "stops");
const modules = await Promise.all(
  readdirSync(STOPS_FOLDER).map(
    (file) => import(join(STOPS_FOLDER, file)) as Promise<{ stops: Stop[] }>,
  ),
);
const STOPS = modules.flatMap(({ stops }) => stops);
const TEXT_KEY = new RegExp(
  `(?<![\\w@.])(?:${Object.keys(resources.en).join("|")})\\.[a-z]\\w+|\\{\\w+\\}`,
  "gu",
);

/** Layouts, the fallback, and the gallery, which has its own tests. */
const NO_SCREEN = /_layout$|^\+|^gallery$/u;

test("every route has a stop", () => {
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

describe("the tour", () => {
  let app: PhoneApp;
  beforeAll(async () => {
    const settings = { TRANSFER_DIRECTOR_APPROVAL: "on" };
    app = await startPhoneApp({ start: () => startSystem({ settings }) });
    await addDemoConversations(app);
  });
  afterEach(() => app.closePages());
  afterAll(() => app.stop());

  const visits = STOPS.flatMap((stop) =>
    LOOKS.map((look) => [stop.name, look.language, stop, look] as const),
  );

  test.each(visits)("%s (%s)", async (name, language, stop, look) => {
    const { as, isLocked, today, path: given = `/${stop.route.replace(/^\(\w+\)\//u, "")}` } = stop;
    const path = typeof given === "string" ? given : await given(app);
    const watched = await (as
      ? app[isLocked ? "openLocked" : "openAs"](as, { path, look, today })
      : app.open(path, { look }));
    await watched.page.getByRole("heading").first().waitFor();
    await stop.act?.({ ...watched, t: TRANSLATORS[language], app });
    const problems = await inspectStop(watched, { app: "phone", name, look });
    const untranslated = (await watched.page.locator("body").innerText()).match(TEXT_KEY) ?? [];
    expect([...problems, ...untranslated]).toEqual([]);
  });
});
