import {
  addCompany,
  addEmployee,
  type Client,
  createPayRun,
  type Person,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Profile } from "./profile.ts";

const desktop = setUpDesktop();
let people = 0;

async function newEmployee(details: Person["form"] = {}) {
  people += 1;
  const client = await addCompany((await desktop.session()).api, {
    companyName: `Profile ${people} Ltd`,
    payeReference2: `PR${people}`,
  });
  const id = await addEmployee(
    client,
    personOf(people, { firstName: "Ivy", lastName: "Stone", ...details }),
  );
  const stored = async () =>
    (await client.bureau.call<{ data: Profile }>("GET", `/employees/${id}`)).data.employee;
  return { client, stored, path: `/employee/${id}` };
}

async function pay(client: Client): Promise<string> {
  const day = desktop.system.today();
  return createPayRun(client, day, await workOut(client, day));
}

const openTab = (app: ClientWindow, name: string) => app.page.getByRole("tab", { name }).click();

test("a field shows what the server stored, and a refused value is undone", async () => {
  const app = await desktop.open((await newEmployee()).path, { allow: [/400/u] });
  async function edit(label: string, text: string) {
    await app.button(new RegExp(`^Edit ${label}:`, "u")).click();
    await app.field(label).fill(text);
    await app.page.keyboard.press("Enter");
  }
  await edit("Tax code", "1100l w1");
  await app.button("Edit Tax code: 1100L W1/M1").waitFor();
  await edit("Postcode", "nowhere");
  await app.toast(/postcode/iu);
  await expect.poll(() => app.button("Edit Postcode: LS6 4BJ").count()).toBe(1);
});

test.each([
  ["Statutory Adoption Pay", "statutoryAdoptionPay", { "Date of the match": "01/10/2026" }],
  ["Statutory Paternity Pay", "statutoryPaternityPay", { "Date the baby is due": "01/10/2026" }],
  [
    "Statutory Neonatal Care Pay",
    "statutoryNeonatalCarePay",
    { "Date neonatal care began": "01/10/2026" },
  ],
  [
    "Statutory Parental Bereavement Pay",
    "statutoryParentalBereavementPay",
    { "Date of the child's death": "01/10/2026" },
  ],
  [
    "Shared Parental Pay",
    "sharedParentalPay",
    { "Date the baby is due": "01/10/2026", Forename: "Öykü", Surname: "Stone" },
  ],
] as const)("%s is entered with its days and weeks", async (card, record, inputs) => {
  const { path, stored } = await newEmployee();
  const app = await desktop.open(path);
  await app.button("Statutory pay").click();
  await app.button(card).click();
  await app.enter({
    "First day": "05/10/2026",
    "Last day": "18/10/2026",
    "Average weekly earnings, by hand": "500",
    ...inputs,
  });
  await app.button("Save").click();
  await app.toast("pay saved");
  expect((await stored())[record]).toMatchObject({
    status: true,
    startDate: "2026-10-05T00:00:00.000Z",
    totalWeeks: 2,
  });
});

test("a car, a van and a benefit are entered", async () => {
  const { path, stored } = await newEmployee();
  const app = await desktop.open(path);
  await openTab(app, "Benefits");
  await app.button("Company cars").click();
  await app.page.getByRole("radio", { name: "New car" }).and(app.page.locator(":focus")).waitFor();
  await app.enter({
    "Make and model": "Kia Ceed",
    "First registered": "01/03/2026",
    "CO2 emissions": "120",
    "List price": "25000",
    "Available from": "06/04/2027",
  });
  await app.page.getByText("Preview for 2027-28").waitFor();
  await app.page.keyboard.press("Tab");
  expect(await app.field("Available to").and(app.page.locator(":focus")).count()).toBe(1);
  await app.page.keyboard.press("Enter");
  await app.button("Done").click();

  await app.button("Company vans").click();
  await app.enter({ "Available from": "06/04/2027" });
  await app.button("Save").click();
  await app.toast("Saved");

  await app.button("Add a benefit").click();
  await app.choose("Benefit", "Gym membership");
  await app.enter({ Amount: "30", "First day": "01/10/2026" });
  await app.button("Save").click();
  await app.page.getByRole("cell", { name: "£30.00" }).waitFor();
  expect(await stored()).toMatchObject({
    benefits: { cars: [{ carID: "CAR01", carCO2: 120 }] },
    companyVans: [{ status: true }],
  });
});

test("a contribution is paid in two parts", async () => {
  const { client, path } = await newEmployee({ workplacePension: "opt-in" });
  await pay(client);
  const app = await desktop.open(path);
  await openTab(app, "Pension");
  await app.button("Mark as paid").click();
  await app.field("Amount paid").clear();
  await app.field("Amount paid").pressSequentially("12.05");
  await app.button("Record payment").click();
  await app.page.getByRole("cell", { name: "£12.05" }).waitFor();
  await app.button("Mark as paid").click();
  await app.button("Record payment").click();
  await app.page.getByRole("cell", { name: "Paid", exact: true }).waitFor();
  expect(await app.button("Mark as paid").count()).toBe(0);
});

test("a pension payee's lump sum goes into the next pay run and is then locked", async () => {
  const { client, path } = await newEmployee({ pensionPayee: true });
  const app = await desktop.open(path);
  await openTab(app, "Pension");
  await app.button("Trivial commutation").click();
  await app.enter({ Amount: "1234" });
  await app.button("Add").click();
  await app.toast("Lump sum added");
  await pay(client);
  await app.page.reload();
  await openTab(app, "Pension");
  await app.button("Trivial commutation").click();
  await app.page.getByText("In a pay run").waitFor();
  expect(await app.page.getByText("Tax-free £308.50").count()).toBe(1);
  expect(await app.button(/^Delete/u).count()).toBe(0);
});

test("a leaver is marked in the list and reported from the profile, and the P45 is then ready", async () => {
  const { client, path } = await newEmployee();
  await sendPayRun(client, await pay(client));
  const app = await desktop.open(`/employees/${client.companyId}`);
  async function pick(name: string) {
    await app.button("Actions for Ivy Stone").click();
    await app.page.getByRole("menuitem", { name }).click();
  }
  await pick("Mark as leaver");
  await app.enter({ "Leaving date": desktop.system.today().split("-").toReversed().join("/") });
  await app.button("Mark as leaver").click();
  await app.toast("Marked as a leaver");
  await app.goto(path);
  await app.button("Create leaver FPS").click();
  await app.button("Open Payroll").waitFor();
  await app.goto(`/employees/${client.companyId}`);
  await pick("Email P45");
  await expect.poll(() => app.page.getByRole("dialog").textContent()).toContain("P45");
});

test("an employee is invited by mail and by letter", async () => {
  const { client, path } = await newEmployee({ email: "ivy@stone.example" });
  await client.bureau.call("PUT", `/mobile-access/companies/${client.companyId}/settings`, {
    employeeApp: true,
  });
  const app = await desktop.open(path);
  await app.button("Invite by email").click();
  await desktop.system.mail.next("ivy@stone.example");
  const download = app.page.waitForEvent("download");
  await app.button("Invitation letter").click();
  expect((await download).suggestedFilename()).toBe("Quorvex-invite.pdf");
});

test("a team member's removal is a request, and the profile stays open", async () => {
  const { client, path, stored } = await newEmployee({
    starter: { source: "none" },
    dateStarted: "2026-10-01",
  });
  const app = await desktop.open(path, {
    as: await desktop.activate(await desktop.addMember("Max", "Field", client.companyId)),
  });
  await app.button("More actions").click();
  await app.page.getByRole("menuitem", { name: "Request removal" }).click();
  await app.button("Send request").click();
  await app.page.getByText("Removal requested").waitFor();
  expect(await stored()).toMatchObject({
    status: "active",
    deletionRequest: { status: "pending" },
  });
});
