/** The company moves to a second bureau, with its owner's approval. */
import type { Page } from "playwright-core";
import { menuItem, openCardMenu } from "../../apps/desktop/test/companies.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { button, shown } from "../../apps/phone/test/app.ts";
import { stepUp } from "../../apps/phone/test/steps.ts";
import { COMPANY, NEXT_AGENT, OWNER } from "./cast.ts";
import { openFromMenu, openTab, sees } from "./screens.ts";
import type { Stage } from "./stage.ts";

/**
 * Drives the transfer of a company between two agents' desktop apps and the owner's phone. The
 * code read in the new agent's window goes into the old agent's offer, the new agent accepts it,
 * and the owner approves last with a step-up. The functions share no state, so the caller must
 * keep that order and leave the new agent's window on Transfers, where the offer appears.
 */
export async function readAgentCode(app: ClientWindow): Promise<string> {
  await openFromMenu(app, "Transfers");
  await app.button("My agent code").click();
  const code = await app.page.locator("code", { hasText: "QV-" }).innerText();
  // Closes the code with Escape, and the window stays on Transfers for `acceptCompany`.
  await app.page.keyboard.press("Escape");
  return code;
}

export async function offerCompany(app: ClientWindow, agentCode: string): Promise<void> {
  await openFromMenu(app, "Companies");
  await openCardMenu(app, COMPANY.name);
  await menuItem(app, "Transfer to another agent").click();
  await app.enter({ "The new agent's code": agentCode });
  await app.button("Next").click();
  // Seeing the other office confirms that the code led to the right agent before the request goes
  // out.
  await sees(app.page, NEXT_AGENT.office);
  await app.button("Next").click();
  await sees(app.page, "The company's director will be asked to approve");
  await app.button("Send").click();
  await app.toast("Transfer request sent");
}

export async function acceptCompany(app: ClientWindow): Promise<void> {
  await app.page.getByRole("cell", { name: COMPANY.name }).click();
  await app.page.getByRole("checkbox", { name: /authorised/u }).check();
  await app.button("Accept").click();
  await app.toast("Transfer accepted");
}

export async function approveMove(stage: Stage, page: Page): Promise<void> {
  await openTab(page, "More");
  await shown(page, "Payroll agent").click();
  await shown(page, "Needs you").click();
  await stepUp(stage, button(page, "Approve"), OWNER);
}
