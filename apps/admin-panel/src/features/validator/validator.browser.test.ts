/*
 * Drives both validator pages in a real browser against a running system. The helpers choose a
 * file or paste XML and wait for the visible result, so each later step starts from a settled
 * page. The last test also creates pay runs through the API, to show that a schema set saved on
 * the page changes what their check reports.
 */
import { addCompany, addEmployee, createPayRun, staffOf, workOut } from "@quorvex/demo";
import { epsMessage, fpsMessage } from "@quorvex/server/test/rtiMessages";
import { schemaRelease, UPLOADED_RULE } from "@quorvex/server/test/schemaRelease";
import { expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";
import type { Tab } from "../../../test/tab.ts";

const panel = setUpPanel();
/**
 * Lies in the tax year 26-27, the year of the schema set uploaded below, so that set applies to
 * the new pay runs.
 */
const PAYDAY = "2026-10-28";

async function chooseFile(tab: Tab, button: string, name: string, text: string): Promise<void> {
  // The wait starts before the click and is awaited after it. Otherwise the chooser could open
  // before anything listens for it.
  const chooser = tab.page.waitForEvent("filechooser");
  await tab.button(button).click();
  await (await chooser).setFiles({ name, mimeType: "text/xml", buffer: Buffer.from(text) });
}

async function validate(tab: Tab, xml: string, verdict: string): Promise<void> {
  await tab.page.locator("textarea").fill(xml);
  await tab.button("Validate").click();
  // An exact match is needed because a loose one ignores case and accepts substrings, so "Invalid
  // EPS" would satisfy "Valid EPS".
  await tab.page.getByText(verdict, { exact: true }).waitFor();
}

test("a sound and a broken FPS are told apart, and an uploaded file selects its year", async () => {
  const tab = await panel.open("/fps-validator", { as: "admin" });
  await chooseFile(tab, "Upload XML", "fps.xml", fpsMessage("25-26"));
  // The page starts on 26-27. Waiting for the 25-26 label ensures that the request below is sent
  // with the file's year.
  await tab.page.getByRole("combobox").getByText("25-26 — RTI RIM 2026 v1-0").waitFor();
  await tab.button("Validate").click();
  await tab.sees("Passed schema (XSD) and business rules — RTI RIM 2026 v1-0.");
  // The exact match leaves out the sentence that begins with "Passed schema".
  expect(await tab.page.getByText("passed", { exact: true }).count()).toBe(3);
  await tab.sees("Checked with the bundled set");

  await validate(tab, fpsMessage("25-26").replace("AB123456C", "12"), "Invalid FPS");
  await tab.row("NINO").first().waitFor();
  // Pasting doesn't change the selected year, which is still 25-26 from the upload, so a 26-27
  // message mismatches.
  await validate(tab, fpsMessage("26-27"), "Version mismatch");
  await validate(tab, "<GovTalkMessage><open></GovTalkMessage>", "Not well-formed XML");
});

// The message is for 26-27, the page's initial selection, so no year has to be chosen first.
test("a sound EPS passes", async () => {
  const tab = await panel.open("/eps-validator");
  // Without the sample's items that HMRC doesn't take yet on the system's day.
  const eps = epsMessage("26-27").replaceAll(
    /<(PeriodOfInactivity|RecoverableAmountsYTD|FinalSubmission)>[^]*<\/\1>/gu,
    "",
  );
  await validate(tab, eps, "Valid EPS");
  expect(await tab.page.getByText("passed", { exact: true }).count()).toBe(3);
});

test("an uploaded set is used by the pay run's gate until it is removed", async () => {
  const { api } = await panel.system.signIn();
  const [, person] = staffOf(2026);
  // Each call makes its own company, employee and pay run. The result then reflects the schemas in
  // force at that moment, and the reference keeps names and emails distinct.
  async function checkOfNewRun(reference: string): Promise<string> {
    const client = await addCompany(api, {
      companyName: `${reference} Ltd`,
      payeReference2: reference,
    });
    await addEmployee(client, { form: { ...person?.form, email: `${reference}@example.com` } });
    const runId = await createPayRun(client, PAYDAY, await workOut(client, PAYDAY));
    // The whole answer becomes text, so the rule can be found wherever it is nested.
    return JSON.stringify(
      await api.call("GET", `/payroll/company/${client.companyId}/batch/${runId}`),
    );
  }

  const { xsd, xslt } = schemaRelease("FullPaymentSubmission", "26-27");
  const tab = await panel.open("/fps-validator");
  await chooseFile(tab, "Choose .xsd", "a.xsd", xsd);
  await tab.button("XSD: a.xsd").waitFor();
  // Only the .xsd has been chosen so far, so this first save must be refused.
  await tab.button("Save schema").click();
  await tab.sees("Choose both the .xsd and the .xslt file.");
  await chooseFile(tab, "Choose .xslt", "a.xslt", xslt);
  await tab.button("XSLT: a.xslt").waitFor();
  // Nothing was typed here: the label was filled in after the files were chosen.
  expect(await tab.field("RIM label").inputValue()).toBe("RTI RIM 2027 v1-0");
  await tab.button("Save schema").click();
  await tab.sees("Saved schema for 26-27.");
  expect(await checkOfNewRun("UP1")).toContain(UPLOADED_RULE);

  await tab.button("Remove 26-27").click();
  await tab.sees("In live mode no pay run of that year becomes ready");
  await tab.button("Remove").click();
  // The removal must be finished before the next run is created, or that run could still meet the
  // uploaded rule.
  await tab.row("26-27").getByText("bundled").waitFor();
  expect(await checkOfNewRun("UP2")).not.toContain(UPLOADED_RULE);
});
