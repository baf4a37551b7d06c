import { readdirSync } from "node:fs";
import { dirname, join } from "node:path";
import { LOGIN } from "@quorvex/demo";
import { launchBrowser, type WatchedPage, WINDOW_SIZE } from "@quorvex/test-kit/browser";
import { ROOT } from "@quorvex/test-kit/buildOnce";
import { TestPages } from "@quorvex/test-kit/testPages";
import {
  startSystemWithSite,
  type SystemWithSite,
} from "@quorvex/server/test/wholeSystem/systemWithSite";
import { inspectStop, type Look, LOOKS, settle } from "@quorvex/test-kit/tour";
import type { Browser, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { ERROR_SLUGS } from "../src/lib/errors.ts";
import { register, resetLink } from "./accounts.ts";
import { ACCESS_CODE, LEAVER_NI, type LinkMaker, linkMaker, TOM, UTR } from "./links.ts";
import { nextAddress, openVisitor, unlock } from "./visitor.ts";

let system: SystemWithSite;
let browser: Browser;
let links: LinkMaker;
let mailed: { verify: string; reset: string };

beforeAll(async () => {
  // After the tax year's end, so that there is a P60.
  [system, browser] = await Promise.all([
    startSystemWithSite({ today: "2027-04-20" }),
    launchBrowser(),
  ]);
  links = await linkMaker(system);
  const login = { email: "nora@weir.example", password: "four quiet harbours" };
  mailed = { verify: await register(system, login), reset: await resetLink(system, LOGIN.email) };
});
afterAll(() => Promise.all([browser.close(), system.stop()]));

interface Stop {
  name: string;
  route: string;
  open: (page: Page) => Promise<unknown>;
  isPhone?: boolean;
  opensMenu?: boolean;
}

const at = (path: string, route = path): Stop => ({
  name: path.slice(1).replaceAll("/", "-") || "landing",
  route,
  open: (page) => page.goto(system.site.url + path),
});

const DOCUMENTS: Stop[] = [
  {
    name: "payslip",
    route: "/[type]/[token]",
    opensMenu: true,
    open: async (page) => unlock(page, await links.payslip(), TOM.ni),
  },
  {
    name: "contract",
    route: "/[type]/[token]",
    open: async (page) => unlock(page, await links.contract(), UTR),
  },
  {
    name: "p60",
    route: "/[type]/[token]",
    open: async (page) => unlock(page, await links.p60(), TOM.ni),
  },
  {
    name: "p45",
    route: "/pfile/[token]",
    open: async (page) => unlock(page, await links.p45(), LEAVER_NI),
  },
  {
    name: "file",
    route: "/download/[token]",
    open: async (page) => unlock(page, await links.file("Hours"), ACCESS_CODE),
  },
  {
    name: "unlock",
    route: "/unlock/[type]/[token]",
    open: async (page) => {
      await page.goto(await links.payslip());
      await page.getByRole("textbox").fill("QQ 12");
    },
  },
  {
    name: "unlock-date",
    route: "/unlock/[type]/[token]",
    open: async (page) => {
      await page.goto(await links.payslip());
      await page.getByRole("radio").last().check();
    },
  },
  at("/"),
  at("/support"),
];

const STOPS: Stop[] = [
  ...DOCUMENTS,
  ...DOCUMENTS.map((stop) => ({ ...stop, name: `${stop.name}-phone`, isPhone: true })),
  { name: "reset-password", route: "/reset-password", open: (page) => page.goto(mailed.reset) },
  { name: "verify-email", route: "/verify-email", open: (page) => page.goto(mailed.verify) },
  ...ERROR_SLUGS.map((slug) => at(`/error/${slug}`, "/error/[slug]")),
  ...["invite", "reset-password", "delete-account"].map((name) => at(`/app/${name}`)),
  ...["", "/p60", "/p45", "/p45-part2", "/p45-part3"].map((name) => at(`/preview${name}`)),
  at("/pfile/render/without-a-grant", "/pfile/render/[id]"),
];

/** The forms' colours are HMRC's: white on orange bands, and grey "£" and "p" markers. */
const FORM_COLOURS = /^axe color-contrast: .*(?:#e8740c|foreground color: #777777)/u;

test("every page has a stop", () => {
  const pages = readdirSync(join(ROOT, "apps/site/src/app"), { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith("page.tsx"))
    .map((file) => dirname(`/${file}`));
  expect(new Set(STOPS.map(({ route }) => route))).toEqual(new Set(pages));
});

const visitors = new TestPages<WatchedPage>("site");
afterEach(({ task }) => visitors.endTest(task));

/** Goes on in the page of the stop before, as somebody who hasn't been there. */
function visit({ language, theme }: Look, viewport: typeof WINDOW_SIZE): Promise<WatchedPage> {
  return visitors.visit(language, {
    async open() {
      const storage = { origin: system.site.url, values: { theme } };
      const visitor = await openVisitor(browser, { locale: language, storage, viewport });
      visitors.add(visitor);
      visitor.allowProblem(/404 GET .*without-a-grant/u);
      return visitor;
    },
    async goOn({ page }) {
      const context = page.context();
      await page.goto("about:blank");
      await context.clearCookies();
      await context.setExtraHTTPHeaders(nextAddress());
      await page.setViewportSize(viewport);
    },
  });
}

describe.each(LOOKS)("$language $theme", (look) => {
  test.for(STOPS)("$name", async ({ name, open, isPhone, opensMenu }) => {
    const visitor = await visit(look, isPhone ? { width: 360, height: 740 } : WINDOW_SIZE);
    await open(visitor.page);
    await settle(visitor);
    if (opensMenu)
      await visitor.page.getByRole("button", { expanded: false, name: /Download|İndir/u }).click();
    const problems = await inspectStop(visitor, { app: "site", name, look });
    expect(problems.filter((problem) => !FORM_COLOURS.test(problem))).toEqual([]);
  });
});
