/** What an open app still shows after access has ended or shrunk. These tests remove the demonstration's links. */
import type {
  CompanyPhoneAccess,
  EmployeePhoneAccess,
  LinkedContact,
} from "@quorvex/contracts/phoneAccess";
import { idText } from "@quorvex/rules/rti/fieldText";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type PhoneApp, shown, startPhoneApp } from "./app.ts";
import { officeOf } from "./office.ts";

let app: PhoneApp;
beforeAll(async () => {
  app = await startPhoneApp();
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

// Access is first narrowed and then removed, both through the office, while the Viewer's page
// stays open. The page is never reloaded, so each change has to reach it by itself.
test("what a Viewer may no longer see leaves every open screen, also those behind", async () => {
  const { data, company } = await officeOf(app);
  const { contacts } = await data<CompanyPhoneAccess>(
    "GET",
    `/mobile-access/companies/${company._id}`,
  );
  const viewer = contacts.find(({ role }) => role === "viewer") as LinkedContact;
  const watched = await app.openAs("viewer", { path: "/employer/employees" });
  const { page } = watched;
  // The service refuses what the open screens ask for again.
  watched.allowProblem(/^40[34] GET /u);
  // Pay has to be on the screen before the change. Otherwise the later count of zero would also
  // hold for a list that never showed any.
  await shown(page, /^£/u).first().waitFor();
  await shown(page, "Tom Bailey").click();
  await shown(page, "Last 6 payslips").waitFor();
  // The request carries the whole list of permissions that remain, not just the one to drop.
  await data("PUT", `/mobile-access/links/${viewer.linkId}/permissions`, {
    permissions: viewer.permissions?.filter((key) => key !== "view.personPay"),
  });
  await shown(page, "Pay is hidden").waitFor();
  await page.goBack();
  await shown(page, "Tom Bailey").waitFor();
  // This uses `getByText` without the visible filter of `shown`, so amounts in hidden screens
  // count too. It polls because `count` doesn't wait.
  await expect.poll(() => page.getByText(/^£/u).count()).toBe(0);

  await shown(page, "Tom Bailey").click();
  await shown(page, "Pay is hidden").waitFor();
  await data("DELETE", `/mobile-access/links/${viewer.linkId}`);
  await shown(page, "No access").waitFor();
  await page.goBack();
  // Also unfiltered: the name has to be gone from the page, not merely covered by another screen.
  await expect.poll(() => page.getByText("Tom Bailey").count()).toBe(0);
});

test("an open payslip closes when the office removes the employee's access", async () => {
  const { data, employees } = await officeOf(app);
  const watched = await app.openAs("employee", { path: "/employee/payslips" });
  const { page } = watched;
  watched.allowProblem(/^40[34] GET /u);
  await shown(page, /^£/u).first().click();
  await shown(page, "Take-home pay").first().waitFor();
  await shown(page, "View full payslip").click();
  // The document must be open before the link goes, or its disappearance would prove nothing.
  await page.locator("iframe").waitFor();
  const tom = idText(employees.find(({ firstName }) => firstName === "Tom")?._id);
  const { link } = await data<EmployeePhoneAccess>("GET", `/mobile-access/employees/${tom}`);
  await data("DELETE", `/mobile-access/links/${link?.linkId}`);
  // Nobody presses anything after the removal, so both the document and the amounts behind it have
  // to go by themselves.
  await expect.poll(() => page.locator("iframe").count()).toBe(0);
  await expect.poll(() => page.getByText(/^£/u).count()).toBe(0);
});
