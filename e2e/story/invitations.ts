/** The owner and an employee are invited, and set up the phone app. */
import { MAILED_CODE } from "@quorvex/server/test/testPhone";
import type { Page } from "playwright-core";
import { openPageMenuItem } from "../../apps/desktop/test/employeeForms.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { button, field, pressKeys } from "../../apps/phone/test/app.ts";
import { pickDate } from "../../apps/phone/test/conversations.ts";
import { choosePin, createAccount, reaches } from "../../apps/phone/test/steps.ts";
import { COMPANY, EMPLOYEE, OWNER } from "./cast.ts";
import { openCompany, sees } from "./screens.ts";
import type { Stage } from "./stage.ts";

export const INVITATION_LINK = /(http\S+\/invite\/[\w-]+)/u;

export async function inviteOwner(app: ClientWindow): Promise<void> {
  await openCompany(app, "Details");
  await app.page.getByRole("tab", { name: "Phone app" }).click();
  for (const name of ["Employee app", "Employer app"]) {
    await app.page.getByRole("switch", { name, checked: false }).click();
    await app.settle();
  }
  await app.button("Invite an owner").click();
  await app.enter({ "Owner's email address": OWNER.email });
  await app.button("Send invitation").click();
  await app.toast("Invitation sent");
}

export async function inviteEmployee(app: ClientWindow): Promise<void> {
  await openCompany(app, "Employees");
  await openPageMenuItem(app, "bulkInvite");
  await app.page.getByRole("dialog").getByRole("checkbox", { name: EMPLOYEE.name }).check();
  await app.button("Send invitations (1)").click();
  await sees(app.page, "1 invited, 0 not invited.");
  await app.page.keyboard.press("Escape");
}

export async function openPhoneAccount(stage: Stage, page: Page, person: typeof OWNER) {
  await button(page, "Create account").click();
  await createAccount(page, person);
  await sees(page, "We sent a code to");
  await pressKeys(page, await stage.mailed(person.email, MAILED_CODE));
  await choosePin(page, person.pin);
  await sees(page, "Know when you’re paid");
  await button(page, "Continue").click();
}

export async function acceptAsOwner(page: Page): Promise<void> {
  await field(page, "Unique Taxpayer Reference (UTR)").fill(COMPANY.utr);
  await button(page, "Confirm").click();
  await button(page, "Open company").click();
  await reaches(page, "/employer");
}

export async function acceptAsEmployee(page: Page): Promise<void> {
  await pickDate(page, "Date of birth", "14 May 1990");
  await field(page, "National Insurance number").fill(EMPLOYEE.nino);
  await button(page, "Confirm").click();
  await button(page, "Open my payslips").click();
  await sees(page, "No payslips yet");
}
