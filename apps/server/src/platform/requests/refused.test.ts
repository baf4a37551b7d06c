import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

const ROOT = join(import.meta.dirname, "../../../../..");

/** The same text for both languages, one after the other. */
const SAME_TEXT = /\b(?:tr|en):\s*("(?:[^"\\]|\\.)*"|`[^`]*`),\s*(?:tr|en):\s*\1/gu;

test.each(["apps/server/src", "packages/rules/src", "packages/contracts/src"])(
  "no refusal in %s says the same in both languages, but for short terms",
  (folder) => {
    const files = readdirSync(join(ROOT, folder), { recursive: true, encoding: "utf8" });
    const same = files
      .filter((file) => file.endsWith(".ts"))
      .flatMap((file) => [...readFileSync(join(ROOT, folder, file), "utf8").matchAll(SAME_TEXT)])
      .map(([, text = ""]) => text);
    expect(same.filter((text) => text.split(" ").length > 2)).toEqual([]);
  },
);
