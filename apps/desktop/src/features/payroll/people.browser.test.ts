import { createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { companyWith } from "../../../test/payRun.ts";

const desktop = setUpDesktop();
const PAYDAY = "2026-10-28";
const JOHN = { firstName: "John", lastName: "Smith" };

/** A company that pays a father and a son with the same name, and the run that does. */
async function companyOfSmiths() {
  const client = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Lee" },
    { ...JOHN, city: "Ilkley" },
    { ...JOHN, city: "Otley", fixedSalary: 24_000 },
  ]);
  const runId = await createPayRun(client, PAYDAY, await workOut(client, PAYDAY));
  return { ...client, runId };
}

test("a rejection names the person and opens the record, unless HMRC refused the message unread", async () => {
  const client = await companyOfSmiths();
  const text = "The National Insurance number is not that of this person.";
  const location =
    "/hd:GovTalkMessage[1]/hd:Body[1]/r:IRenvelope[1]/r:FullPaymentSubmission[1]/r:Employee[2]/r:EmployeeDetails[1]/r:NINO[1]";
  desktop.system.hmrc.next({ errors: [{ number: "7801", text, location }] });
  const app = await desktop.open(`/payroll/${client.companyId}`);
  const banner = app.page.getByRole("region", { name: "Pay runs that HMRC doesn't have" });
  await app.button("Send to HMRC").click();
  await app.toast(`HMRC rejected: John Smith (T02): ${text}`);
  await banner.getByText(`[7801] John Smith (T02): ${text}`).waitFor();
  await app.button("Edit employee").click();
  expect(await app.field("Town or city").inputValue()).toBe("Ilkley");
  await app.button("Finish").click();
  await app.toast("FPS is valid");

  const refused = { number: "1046", type: "fatal", text: "Authentication Failure" };
  desktop.system.hmrc.next({ errors: [refused] });
  await app.button("Send to HMRC").click();
  await banner.getByText(/^HMRC refused the sign-in for this PAYE reference/u).waitFor();
  await banner.getByText(/HMRC names no employee\. Check the run again/u).waitFor();
  expect(await app.button("Edit an employee").count()).toBe(0);
});

test("two people with one name are told apart in the sent run, its PDF, the payslips and a choice", async () => {
  const client = await companyOfSmiths();
  await sendPayRun(client, client.runId);
  const app = await desktop.open(`/payroll/${client.companyId}/run/${client.runId}`);
  for (const name of [/Ann Lee £/u, /John Smith \(T02\)/u, /John Smith \(T03\)/u])
    await app.page.getByRole("row", { name }).waitFor();
  async function download(start: () => Promise<void>) {
    const [file] = await Promise.all([
      app.page.waitForEvent("download", { timeout: 120_000 }),
      start(),
    ]);
    return { name: file.suggestedFilename(), path: await file.path() };
  }
  const pdf = await download(() => app.button("Download PDF").click());
  expect((await readPdf(await readFile(pdf.path))).text).toMatch(
    /Ann Lee.*John Smith \(T02\).*John Smith \(T03\)/su,
  );

  await app.goto(`/payroll/${client.companyId}`);
  await app.page.getByRole("tab", { name: "Payslips" }).click();
  await app.page.getByText("John Smith (T03)").waitFor();
  await app.button("Payslip actions: John Smith (T03)").click();
  const payslip = await download(() =>
    app.page.getByRole("menuitem", { name: "Download image" }).click(),
  );
  expect(payslip.name).toContain("John Smith T03");

  const { companyName } = await inDatabase(desktop.system, () =>
    Companies.findById(client.companyId).orFail().lean(),
  );
  await desktop.switchOn(["document"]);
  await app.goto("/document-editor");
  await app.button("Save").click();
  await app.choose("Company", companyName ?? "");
  await app.field("Employee").click();
  await app.page.getByRole("option", { name: "John Smith (T03)" }).waitFor();
});

test("a leaver FPS that waits is called what it is, and discarding it says what that means", async () => {
  const client = await companyOfSmiths();
  await sendPayRun(client, client.runId);
  const leaver = { dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" };
  await client.bureau.call("PUT", `/employees/${client.ids[0]}/mark-leaver`, leaver);
  const app = await desktop.open(`/employee/${client.ids[0]}`);
  await app.button("Create leaver FPS").click();
  await app.button("Open Payroll").click();
  const report = app.page.getByRole("listitem", { name: "Leaver FPS of 28 October 2026" });
  await report.getByText("Ann Lee, left on 16/10/2026").waitFor();
  await app.button("More actions").click();
  expect(await app.page.getByRole("menuitem", { name: "Make again" }).count()).toBe(0);
  await app.page.getByRole("menuitem", { name: "Discard leaver FPS" }).click();
  await app.page
    .getByText("HMRC isn't told that Ann Lee has left until you create it again.")
    .waitFor();
});
