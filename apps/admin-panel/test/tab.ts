/** One browser tab of the panel, with the few actions that take more than one Playwright call. */
import type { WatchedPage } from "@quorvex/test-kit/browser";
import { goOnTo } from "@quorvex/test-kit/testPages";
import { settle } from "@quorvex/test-kit/tour";

const CONTROLS = "input, textarea, [role=combobox], [role=switch], [role=textbox]";

export type Tab = ReturnType<typeof tabOf>;

/** `button`, `field`, `enter` and `choose` find by exact name, inside the topmost dialog if one is open. */
export function tabOf(watched: WatchedPage, origin: string) {
  const { page } = watched;
  const top = page.locator("body").or(page.locator("[role=dialog]:visible")).last();
  const field = (label: string | RegExp) =>
    top.getByLabel(label, { exact: true }).and(page.locator(CONTROLS));

  return {
    ...watched,
    field,
    button: (name: string | RegExp) => top.getByRole("button", { name, exact: true }),
    /** The table row that contains this text. */
    row: (text: string | RegExp) => top.getByRole("row").filter({ hasText: text }),
    /** Waits until this text is on the page. */
    sees: (text: string | RegExp) => page.getByText(text).first().waitFor(),
    path: () => new URL(page.url()).pathname,
    settle: () => settle(watched),
    /** Loads the page afresh. */
    async goto(path: string): Promise<void> {
      await page.goto(origin + path);
      await settle(watched);
    },
    /** Goes to another page, and loads the panel afresh only if it must. */
    goOn: (path: string, options: { reload: boolean }) => goOnTo(watched, origin + path, options),
    /** Follows a link of the side navigation, without a reload. */
    async menu(label: string): Promise<void> {
      await page
        .getByRole("navigation", { name: "Main" })
        .getByRole("link", { name: label })
        .click();
      await settle(watched);
    },
    async enter(values: Record<string, string>): Promise<void> {
      for (const [label, value] of Object.entries(values)) await field(label).fill(value);
    },
    async choose(label: string, option: string | RegExp): Promise<void> {
      await top.getByRole("combobox", { name: label, exact: true }).click();
      await page.getByRole("option", { name: option, exact: true }).click();
      await page.getByRole("listbox").waitFor({ state: "hidden" });
    },
  };
}
