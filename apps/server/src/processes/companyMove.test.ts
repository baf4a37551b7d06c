/** A client moves to another bureau, with the API, the worker and HMRC as processes of their own. */
import * as demo from "@quorvex/demo";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestSystem, type TestSystem } from "../../test/system.ts";
import { linkFields, newVisitor } from "../../test/visitor.ts";

let system: TestSystem;

beforeAll(async () => {
  system = await startTestSystem("2026-04-28");
});
afterAll(() => system.stop());

async function pay(client: demo.Client, payDay: string): Promise<string> {
  return demo.createPayRun(client, payDay, await demo.workOut(client, payDay));
}

test("the new bureau reviews and sends the carried run, links still open, and the old one has only its archive", async () => {
  const oldBureau = await demo.openBureau(system.url(), system.mailUrl, demo.LOGIN);
  const { bureau, agentCode } = await demo.openSecondBureau(system.url(), system.mailUrl);
  const client = await demo.addCompany(oldBureau);
  const { companyId } = client;
  const [person] = demo.staffOf(2026);
  if (!person) throw new Error("the demonstration has no staff");
  await demo.addEmployee(client, person);
  const acceptedId = await pay(client, "2026-04-28");
  expect(await demo.sendPayRun(client, acceptedId)).toBe("accepted");
  const runs = `/payroll/company/${companyId}/batch`;
  type Run = { data: { payrolls: { _id: string }[] } };
  const [payroll] = (await oldBureau.call<Run>("GET", `${runs}/${acceptedId}`)).data.payrolls;
  const shared = await oldBureau.call<{ url: string }>(
    "POST",
    `/payroll/${payroll?._id}/share-link`,
    { payslipHtml: "<p>April</p>" },
  );
  const carriedId = await pay(client, "2026-05-28");

  type Transfer = { data: { transfer: { id: string; status: string } } };
  const request = { companyId, agentCode, clientInstruction: true };
  const { id } = (await oldBureau.call<Transfer>("POST", "/company-transfers", request)).data
    .transfer;
  const accepted = await bureau.call<Transfer>("POST", `/company-transfers/${id}/accept`, {
    hmrcAuthorisedDeclared: true,
  });
  expect(accepted.data.transfer.status).toBe("completed");

  expect((await oldBureau.ask("GET", runs)).status).toBe(403);
  expect(await oldBureau.call("GET", `/company-archive/${companyId}/payrolls`)).toMatchObject({
    data: { total: 2 },
  });
  const visitor = newVisitor(system.url());
  const unlocked = await visitor.ask("unlock", {
    ...linkFields(shared.url),
    method: "ni",
    value: person.form["nicNumber"],
  });
  expect(unlocked.status).toBe(200);

  const review = `/company-transfers/carried/${carriedId}/review`;
  expect((await oldBureau.ask("POST", review)).status).toBe(404);
  expect((await bureau.ask("POST", `${runs}/${carriedId}/submit`)).body).toMatchObject({
    code: "BATCH_CARRIED_REVIEW",
  });
  await bureau.call("POST", review);
  expect(await demo.sendPayRun({ bureau, companyId }, carriedId)).toBe("accepted");
});
