import { expect, test } from "vitest";
import { MODULE_OF_PAGE, PAGES } from "./routes.ts";

/** Nothing leads to these empty pages. */
const SAMPLES = ["/departments", "/projects"];

const sources = Object.values(
  import.meta.glob<string>(
    ["../**/*.{ts,tsx}", "!../**/*.{test,tour}.ts", "!../features/guide/**", "!./routes.ts"],
    { query: "?raw", import: "default", eager: true },
  ),
).join("\n");

/** Finds "/tools", and `/eps/${companyId}` for the page "/eps/:companyId". */
function isLinked(path: string): boolean {
  const link = path.replace(/\/:\w+\?/u, "").replaceAll(/:\w+/gu, String.raw`\$\{[^\x60]+?\}`);
  return new RegExp(`["\`]${link}["\`?]`, "u").test(sources);
}

test("a menu entry, a button or a link leads to every page", () => {
  // The links to modules come from the server's list of modules.
  const isExempt = (path: string) => path in MODULE_OF_PAGE || SAMPLES.includes(path);
  expect(Object.keys(PAGES).filter((path) => !isExempt(path) && !isLinked(path))).toEqual([]);
});
