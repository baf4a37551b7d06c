/** An agent opens an account and takes on a client. */
import { openImport } from "../../apps/desktop/test/employeeImport.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { type AGENT, COMPANY, EMPLOYEE, LEAVER, OWNER } from "./cast.ts";
import { openCompany, openFromMenu, sees } from "./screens.ts";
import type { Stage } from "./stage.ts";

type Agent = typeof AGENT;

export async function register(app: ClientWindow, agent: Agent): Promise<void> {
  await app.page.getByRole("link", { name: /account/u }).click();
  await app.field("Agent").check();
  await app.button("Next").click();
  await app.choose("Title", "Mrs");
  await app.enter({
    "First name": agent.firstName,
    "Last name": agent.lastName,
    "Email address": agent.email,
    Password: agent.password,
    "Repeat password": agent.password,
  });
  await app.button("Next").click();
  await app.enter({
    "Agent name": agent.office,
    "HMRC agent ID": agent.hmrcAgentId,
    "Government Gateway user ID": "123456789012",
    "Government Gateway password": agent.gatewayPassword,
  });
  await app.button("Create account").click();
  await app.button("Back to sign in").click();
}

export async function confirmMail(stage: Stage, { email, firstName }: Agent): Promise<void> {
  const link = await stage.mailed(email, /(http\S+#t=[\w-]+)/u);
  const { page } = await stage.openSite(`${firstName}'s confirmation`, link);
  await page.getByRole("button", { name: "Confirm my email address" }).click();
  await sees(page, "Your email address is confirmed.");
  await page.close();
}

export async function signIn(app: ClientWindow, { email, password }: Agent): Promise<void> {
  await app.enter({ "Email address": email, Password: password });
  await app.button("Sign in").click();
  await app.button(/^Account/u).waitFor();
}

export async function createCompany(app: ClientWindow): Promise<void> {
  await openFromMenu(app, "Companies");
  await app.button("New company").first().click();
  await app.page.getByRole("radio", { name: "Limited company" }).check();
  await app.button("Next").click();
  await app.enter({ "Company name": COMPANY.name });
  await app.button("Next").click();
  await app.enter({
    "Tax office number": "123",
    "Employer reference": "WC246",
    "Accounts Office reference": "123PA00012345",
    UTR: COMPANY.utr,
  });
  await app.button("Next").click();
  // An Owner with the company's own address needs no administrator's approval.
  await app.enter({ Email: OWNER.email, City: "Otley" });
  await app.button("Create company").click();
  await app.toast("Company created");
}

function staffFile(): string {
  const people = [
    { ...OWNER, email: "", pay: "F,Fixed,36000,," },
    { ...EMPLOYEE, pay: "M,Hourly,,14,160" },
    { ...LEAVER, pay: "M,Fixed,30000,," },
  ];
  return [
    "payrollId,firstName,lastName,nicNumber,email,gender,salaryType,fixedSalary,hourlyPrice,hoursTotal," +
      "dateOfBirth,fullAddress,city,postcode,payrollType,hoursBand,dateStarted," +
      "taxCode,basisNonCumulative,nicCategory,workplacePension",
    ...people.map(
      ({ name, nino, email, pay }, index) =>
        `W${index + 1},${name.replace(" ", ",")},${nino},${email},${pay},` +
        "14/05/1990,8 Moor Road,Leeds,LS6 4BJ,M1,D,01/06/2021,1257L,yes,A,opt-out",
    ),
  ].join("\n");
}

export async function importStaff(app: ClientWindow): Promise<void> {
  await openCompany(app, "Employees");
  await openImport(app, "CSV", staffFile());
  await app.page.getByRole("radio", { name: /^Moving from other/u }).click();
  await app.button("Import").click();
  await sees(app.page, "3 of 3 employees were added.");
  await app.button("Done").click();
}
