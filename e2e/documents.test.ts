/** The documents lead newcomers to folders and files: what they name exists, and the map has every topic. */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { ROOT } from "@quorvex/test-kit/buildOnce";
import { expect, test } from "vitest";

/** Folders of the server that hold no topic of their own. */
const NO_TOPICS = ["operations", "platform", "processes", "records"];

const read = (path: string) => readFileSync(join(ROOT, path), "utf8");

/**
 * A row counts only if its second cell holds a backtick, so the dashes under a table's heading
 * drop out.
 */
const rows = [...read("docs/map.md").matchAll(/^\| (.+?) +\| (.*`.*?) +\|$/gmu)].map(
  ([, words = "", places = ""]) => ({ words, places }),
);

/** The map's first table: "desktop" begins in `apps/desktop/src/features`. */
const roots = new Map(
  rows.flatMap(({ words, places }) => {
    // A cell that begins with a backtick defines a root. Cells of topics begin with the name of a
    // root instead.
    const [, root] = /^`([^`]+)`/u.exec(places) ?? [];
    return root ? [[words, root] as const] : [];
  }),
);

/**
 * With "desktop" as above, "desktop `a`, `b`" gives `apps/desktop/src/features/a` and
 * `apps/desktop/src/features/b`. Text in another form comes back as a message, which no file
 * matches, so the first test reports it.
 */
function placesOf(text: string): string[] {
  const [, name = "", paths = ""] = /^(\w+) (`[^`]+`(?:, `[^`]+`)*)$/u.exec(text) ?? [];
  const root = roots.get(name);
  if (!root) return [`not understood: ${text}`];
  return paths.split(", ").map((path) => `${root}/${path.slice(1, -1)}`);
}

const places = rows
  .filter(({ words }) => !roots.has(words))
  .flatMap((row) => row.places.split(" · ").flatMap(placesOf));

function foldersIn(folder: string): string[] {
  return readdirSync(join(ROOT, folder), { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => `${folder}/${name}`);
}

test("every place on the map exists", () => {
  expect([...roots.values(), ...places].filter((place) => !existsSync(join(ROOT, place)))).toEqual(
    [],
  );
});

test("every feature, topic and group of rules has a line on the map", () => {
  const server = "apps/server/src";
  const domains = foldersIn(server).filter(
    (path) => !NO_TOPICS.some((name) => path === `${server}/${name}`),
  );
  // If the map lost one of these roots, its value would be undefined and `join` would throw.
  const parents = [
    ...["desktop", "phone", "panel", "rules"].map((name) => roots.get(name)!),
    ...domains,
    ...["api", "desk", "services"].map((name) => `${server}/phone/${name}`),
  ];
  // A place inside a folder covers that folder too. The closing slashes keep `payroll` from
  // covering `pay`.
  const missing = parents
    .flatMap(foldersIn)
    .filter((folder) => !places.some((place) => `${place}/`.startsWith(`${folder}/`)));
  expect(missing).toEqual([]);
});

test("every source file that a document names exists", () => {
  // Only the keys are used, so the modules are listed without being loaded.
  const files = Object.keys(
    import.meta.glob(["/**/*.{ts,tsx,md}", "!/**/{dist,out}/**", "!/**/.*/**"]),
  );
  // A document may name just the end of a path, as long as it has a folder in it.
  const missing = files
    .filter((path) => path.endsWith(".md") && path !== "/docs/map.md")
    .flatMap((document) =>
      [...read(document).matchAll(/`([\w./-]+\/[\w.-]+\.(?:tsx?|md))`/gu)]
        .filter(([, name = ""]) => !files.some((file) => file.endsWith(`/${name}`)))
        .map(([, name]) => `${document}: ${name}`),
    );
  expect(missing).toEqual([]);
});
