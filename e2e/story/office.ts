/** What follows a payday: a question about the payslip, a P45, a support ticket and next year's rates. */
import { ADMIN_TEST_VALUES } from "@quorvex/server/test/adminProcess";
import type { Page } from "playwright-core";
import type { Tab } from "../../apps/admin-panel/test/tab.ts";
import { pick } from "../../apps/desktop/test/library.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { button, field } from "../../apps/phone/test/app.ts";
import { openedRequest, select } from "../../apps/phone/test/conversations.ts";
import { LEAVER } from "./cast.ts";
import { openCompany, openFromMenu, sees } from "./screens.ts";

/**
 * Plays the office work around a payday on three kinds of screen: the employee's phone, the
 * agent's desktop window and the administrator's panel. The caller passes the same question or
 * subject to the asking and the answering side, so that it is recognised there by its words. The
 * phone must already show a payslip, and the panel must be signed in before rates or tickets are
 * handled.
 */
export async function askAboutPayslip(page: Page, question: string): Promise<void> {
  await button(page, "Ask about this payslip").click();
  await select(page, "Category", "Hours");
  await field(page, "Message").fill(question);
  await button(page, "Send").click();
  await openedRequest(page);
}

export async function answerRequest(app: ClientWindow, question: string, answer: string) {
  await openFromMenu(app, "Requests");
  // Playwright refuses to click when a locator matches more than one element, so this needs
  // exactly one request in the list.
  await app.page
    .getByRole("main")
    .getByRole("list", { name: "Requests" })
    .getByRole("button")
    .click();
  await sees(app.page, question);
  await app.enter({ Reply: answer });
  await app.button("Send reply").click();
  // Waits for the new status, so that the caller doesn't look for the answer on the phone too
  // early.
  await sees(app.page, "Waiting for client");
}

export async function mailP45(app: ClientWindow): Promise<void> {
  await openCompany(app, "Employees");
  // The pattern fixes only the start of the label, so text after the word doesn't matter. The
  // employee must have been marked as a leaver by now to be listed here.
  await app.page.getByRole("radio", { name: /^Leavers/u }).click();
  await pick(app, `Actions for ${LEAVER.name}`, "Email P45");
  await app.page.getByRole("radio", { name: "A protected link" }).check();
  await app.button("Send").click();
  // The toast is recognised by the leaver's address, which also shows where the mail went.
  await app.toast(LEAVER.email);
}

export async function openTicket(app: ClientWindow, subject: string): Promise<void> {
  await openFromMenu(app, "Support");
  await app.button("New ticket").first().click();
  await app.page.getByRole("textbox", { name: "Subject" }).fill(subject);
  await app.page.getByRole("combobox", { name: "Category" }).click();
  await app.page.getByRole("option", { name: "RTI and FPS" }).click();
  await app.button("Next").click();
  await app.page.getByRole("textbox", { name: "Description" }).fill("A client wants to budget.");
  await app.button("Send").click();
  await app.toast("Ticket sent");
}

export async function signInAsAdministrator(tab: Tab): Promise<void> {
  await tab.enter({
    Email: ADMIN_TEST_VALUES.SEED_ADMIN_EMAIL,
    Password: ADMIN_TEST_VALUES.SEED_ADMIN_PASSWORD,
  });
  await tab.button("Sign in").click();
}

export async function publishNextYear(tab: Tab, primaryThreshold: number): Promise<void> {
  await tab.menu("Tax Year Config");
  await tab.button("New tax year").click();
  await tab.choose("Copy from", "27-28");
  await tab.enter({ "New year": "27-28" });
  await tab.button("Create draft").click();
  await tab.page.getByRole("tab", { name: "NIC" }).click();
  await tab.enter({ "Primary Threshold": String(primaryThreshold) });
  await tab.button("Save").click();
  // Waits for the save to finish, so that the draft holds the new threshold when it is published.
  await tab.sees("Saved.");
  await tab.button("Publish…").click();
  await tab.button("Publish").click();
  await tab.row("Cloned from 27-28").getByText("active").waitFor();
}

export async function answerTicket(tab: Tab, subject: string, answer: string): Promise<void> {
  await tab.menu("Support");
  // The click needs the row's "Unread" mark, so a ticket without it isn't found.
  await tab.row(subject).getByText("Unread").click();
  await tab.enter({ Answer: answer });
  await tab.button("Send answer").click();
  await tab.page.getByRole("listitem").filter({ hasText: answer }).waitFor();
}
