import { readdirSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { builtSiteServer } from "@quorvex/server/test/wholeSystem/site";
import { expect, test } from "vitest";

/** A page takes no answer if the browser can't read its scripts. Some iPhones in use get none newer than Safari 15. */
const MISSING_IN_SAFARI_15 = /\bstatic\s*\{|\.(?:toReversed|toSorted|toSpliced)\(|\(\?<[=!]/u;

test("the pages' scripts run on phones that get no newer browser", async () => {
  const folder = dirname(await builtSiteServer());
  const scripts = readdirSync(folder, { recursive: true, encoding: "utf8" }).filter((path) =>
    /static\/chunks\/[^/]+\.js$/u.test(path),
  );
  expect(scripts).not.toEqual([]);
  const isUnreadable = (path: string) =>
    MISSING_IN_SAFARI_15.test(readFileSync(join(folder, path), "utf8"));
  expect(scripts.filter(isUnreadable)).toEqual([]);
});
