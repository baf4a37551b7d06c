/** For tests and tour stops of the Documents and Files pages. */
import { addLibrary } from "@quorvex/demo";
import type { Desktop } from "./desktop.ts";
import type { ClientWindow } from "./window.ts";

/** The demonstration's documents and files, which a test system doesn't start with. */
export async function fillLibrary(desktop: Desktop): Promise<void> {
  const [{ api }, { companyId }] = await Promise.all([desktop.session(), desktop.demo()]);
  await addLibrary({ bureau: api, companyId });
}

/** Opens a menu and picks one of its items, ticked ones included. */
export async function pick(app: ClientWindow, menu: string, item: string): Promise<void> {
  await app.button(menu).click();
  const named = { name: item, exact: true };
  await app.page
    .getByRole("menuitem", named)
    .or(app.page.getByRole("menuitemcheckbox", named))
    .click();
  await app.page.getByRole("menu").waitFor({ state: "hidden" });
}
