/*
 * Exercises the app's controls and looks on its gallery and appearance screens, with one offline
 * phone for the whole run. Each test opens its own page and passes the stored settings, time zone
 * or screen size it needs. The pickers, sheets and code fields run twice, by touch and by
 * keyboard, with the same steps. At the end the gallery pages are inspected in four looks, where
 * an empty list of findings is a pass.
 */
import { inspectStop, screenshot } from "@quorvex/test-kit/tour";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { type OfflinePhone, startOfflinePhone } from "./look.ts";

let phone: OfflinePhone;
beforeAll(async () => {
  phone = await startOfflinePhone();
});
afterAll(() => phone.stop());

/**
 * Named after the text, not the theme: dark text means that the light look is on.
 */
const [DARK_TEXT, LIGHT_TEXT] = ["rgb(20, 22, 43)", "rgb(241, 242, 248)"];
/**
 * An exact name keeps "Remove" from matching "Remove device", and "15" from matching a longer
 * label that contains it.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const titleColor = (page: Page) =>
  page
    .getByRole("heading", { name: "Choose your look" })
    .evaluate((title) => getComputedStyle(title).color);

describe("the look", () => {
  test("a tap changes the screen at once, and a reload keeps it", async () => {
    const { page } = await phone.open("/appearance-setup");
    await page.getByRole("radio", { name: "Dark · Green", checked: true }).waitFor();
    expect(await page.getByRole("radio").count()).toBe(4);
    await page.getByRole("radio", { name: "Light · Purple" }).tap();
    await expect.poll(() => titleColor(page)).toBe(DARK_TEXT);
    await page.reload();
    await page.getByRole("radio", { name: "Light · Purple", checked: true }).waitFor();
  });

  test("System follows the device while the app runs", async () => {
    const { page } = await phone.open("/appearance-setup", { colorScheme: "light" });
    await page.getByRole("button", { name: /Use system theme/u }).tap();
    // The default look is dark, so dark text here can only come from the device's light scheme.
    await expect.poll(() => titleColor(page)).toBe(DARK_TEXT);
    await page.emulateMedia({ colorScheme: "dark" });
    await expect.poll(() => titleColor(page)).toBe(LIGHT_TEXT);
  });

  test("a broken stored look and language give the defaults", async () => {
    const { page } = await phone.open("/appearance-setup", {
      stored: { appearance: "{", "qv.locale": "de" },
    });
    // One check covers both defaults: the radio is ticked for the look, and its English name shows
    // the language.
    await expect
      .poll(() => page.getByRole("radio", { name: "Dark · Green" }).isChecked())
      .toBe(true);
  });

  test("Turkish changes the mounted texts, and is remembered", async () => {
    const { page } = await phone.open("/gallery?page=controls");
    await button(page, "Türkçe").tap();
    await button(page, "Tekrar dene").waitFor();
    await page.reload();
    await expect.poll(() => button(page, "Devam").count()).toBe(1);
    await page.goto(page.url().replace("controls", "codes"));
    await button(page, "Sil").first().waitFor();
  });
});

describe.each([
  ["touch", (target: Locator) => target.tap()],
  ["keyboard", (target: Locator) => target.press("Enter")],
])("by %s", (_name, activate) => {
  // In July local midnight in London and Auckland is still the 14th in UTC, and UTC midnight is
  // still the 14th in Los Angeles. A date that passed through UTC would show up as 1998-07-14 in
  // at least one of them.
  test.each(["Europe/London", "America/Los_Angeles", "Pacific/Auckland"])(
    "a date stays the picked day in %s",
    async (timezoneId) => {
      const { page } = await phone.open("/gallery?page=controls", { timezoneId });
      for (const name of ["Date of birth Select date", "15", "Jul", "1998"])
        await activate(button(page, name));
      await page.getByText("Day 1998-07-15").waitFor();
      expect(await button(page, "Date of birth 15 Jul 1998").count()).toBe(1);
    },
  );

  test("one of 500 is found and chosen; a multiple choice counts only after Done", async () => {
    const { page } = await phone.open("/gallery?page=controls");
    await activate(button(page, "Employee Search"));
    // Lower-casing "İ" in JavaScript leaves an extra combining dot behind the i, so a plain
    // lower-case comparison would not find this name.
    await page.getByRole("textbox", { name: "Search" }).fill("ismail");
    await activate(page.getByRole("radio", { name: "İsmail Kaya" }));
    await button(page, "Employee İsmail Kaya").waitFor();
    await page.getByRole("radio", { name: "İsmail Kaya" }).waitFor({ state: "detached" });
    await page.getByRole("dialog").waitFor({ state: "detached" });

    await activate(button(page, "Team Search"));
    await activate(page.getByRole("checkbox", { name: "Employee 3" }));
    await page.getByRole("dialog").waitFor();
    // Employee 3 is ticked but not confirmed. The field must still read "Team Search" afterwards,
    // and in the end name Employee 2 alone.
    await page.keyboard.press("Escape");
    await page.getByRole("checkbox").first().waitFor({ state: "detached" });
    await activate(button(page, "Team Search"));
    await activate(page.getByRole("checkbox", { name: "Employee 2" }));
    await activate(button(page, "Done"));
    await expect.poll(() => button(page, "Team Employee 2").count()).toBe(1);
  });

  test("a destructive confirmation closes only by its buttons, and the next sheet follows it", async () => {
    const { page } = await phone.open("/gallery?page=controls");
    await activate(button(page, "Remove device"));
    await page.getByRole("dialog", { name: "Remove this device?" }).waitFor();
    await page.keyboard.press("Escape");
    // A tap lands in the middle by default, where the dialog may cover this button, so it is aimed
    // at the corner. Neither this nor Escape may close the sheet, or Remove could not be pressed
    // next.
    await button(page, "Close").tap({ position: { x: 20, y: 20 } });
    await activate(button(page, "Remove"));
    await page.getByRole("dialog", { name: "Invite a new device?" }).waitFor();
    await expect.poll(() => page.getByText("Remove this device?").count()).toBe(0);
  });

  test("a pasted code with a blank is complete, once; the keypad types", async () => {
    const { page } = await phone.open("/gallery?page=codes");
    const code = page.getByRole("textbox", { name: "Code" });
    // Seven characters with the blank, six digits without it. The 7 typed afterwards must neither
    // change the code nor complete it again.
    await code.fill("123 456");
    await code.press("7");
    expect(await page.getByText("Completed").textContent()).toBe("Completed 123456");
    await activate(button(page, "5"));
    await page.getByRole("img", { name: "3 / 6" }).waitFor();
  });
});

test.each([
  { fontScale: 1, isCut: true },
  { fontScale: 1.4, isCut: false },
])(
  "in a narrow row, a date is cut: $isCut at text size $fontScale",
  async ({ fontScale, isCut }) => {
    const { page } = await phone.open("/gallery?page=home", {
      viewport: { width: 250, height: 800 },
    });
    // A browser has no text size of its own.
    await page.route(/\.js$/u, async (route) => {
      const response = await route.fetch();
      const code = (await response.text()).replaceAll(
        /fontScale: ?1\b/gu,
        `fontScale:${fontScale}`,
      );
      await route.fulfill({ response, body: code });
    });
    // The route was set after the first load, so the scripts have to be fetched again to get the
    // new text size.
    await page.reload();
    const date = page.getByText("Paid 28 Oct 2026");
    await date.waitFor();
    // A cut text keeps its full width in scrollWidth, while clientWidth is the room it got. The
    // larger text is the one that must be whole.
    expect(await date.evaluate((text) => text.scrollWidth > text.clientWidth)).toBe(isCut);
  },
);

test("a large amount that is missing shows a dash, not £0.00", async () => {
  const { page } = await phone.open("/gallery?page=home");
  expect(await page.getByTestId("money.missing").textContent()).toBe("—");
});

test("a list of 500 draws only the rows near the screen", async () => {
  const { page } = await phone.open("/gallery?page=list&rows=500");
  await button(page, "Fill the list").tap();
  await page.getByText("Employee 12", { exact: true }).waitFor();
  // This counts rows in the document, on the screen or not, so a list that mounted all 500 would
  // go over the limit.
  expect(await page.getByText("Joiner").count()).toBeLessThan(60);
});

// Four combinations stand for sixteen: each accent appears in both themes and at both widths,
// while the language goes with the accent.
describe.each([
  { theme: "light", accent: "indigo", language: "en", width: 430 },
  { theme: "light", accent: "teal", language: "tr", width: 320 },
  { theme: "dark", accent: "indigo", language: "en", width: 320 },
  { theme: "dark", accent: "teal", language: "tr", width: 430 },
] as const)(
  "the gallery in $theme $accent, $language, $width points wide",
  ({ theme, accent, language, width }) => {
    const stored = { appearance: JSON.stringify({ mode: theme, accent }), "qv.locale": language };
    const look =
      theme === "light"
        ? ({ language: "en", theme } as const)
        : ({ language: "tr", theme } as const);

    test.each(["home", "controls", "codes", "states", "appearance", "setup"])(
      "%s",
      async (name) => {
        const path = name === "setup" ? "/appearance-setup" : `/gallery?page=${name}`;
        const watched = await phone.open(path, { stored, viewport: { width, height: 1320 } });
        await watched.page.getByRole("button").first().waitFor();
        expect(
          await inspectStop(watched, { app: "phone", name: `gallery-${name}.${accent}`, look }),
        ).toEqual([]);
        if (name === "controls") {
          // Matched by a part of the name, because the button's full name also contains its value.
          await watched.page.getByRole("button", { name: "Date of birth" }).tap();
          await watched.page.getByRole("dialog").waitFor();
          await screenshot(watched.page, "phone", `gallery-date.${accent}.${theme}`);
        }
        // This block opens 24 pages on the one shared phone, so each is closed when it is done.
        await watched.close();
      },
    );
  },
);
