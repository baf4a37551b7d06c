/*
 * Walks one ticket through its whole life in the running app: validation, upload, sending, a staff
 * answer, a reply and closing. The steps build on each other, so their order matters.
 */
import { answerAsStaff } from "@quorvex/server/test/staffAnswer";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("a ticket with a file is sent, answered and closed", async () => {
  const app = await desktop.open("/support");
  await app.button("New ticket").click();
  // Nothing is filled in yet, so the first step must refuse to go on.
  await app.button("Next").click();
  await app.page.getByText("Choose a category.").waitFor();
  await app.page.getByRole("textbox", { name: "Subject" }).fill("FPS rejected");
  await app.page.getByRole("combobox", { name: "Category" }).click();
  await app.page.getByRole("option", { name: "RTI and FPS" }).click();
  await app.button("Next").click();
  await app.page.getByRole("textbox", { name: "Description" }).fill("HMRC answers 1046.");
  await app.page
    .locator("input[type=file]")
    .setInputFiles({ name: "answer.txt", mimeType: "text/plain", buffer: Buffer.from("1046") });
  // The remove button appears only after the upload has finished, and Send is disabled until then.
  await app.button("Remove: answer.txt").waitFor();
  await app.button("Send").click();
  await app.toast("Ticket sent");
  // In the thread the attachment is a button with the file's name, so this shows that the new
  // ticket was opened.
  await app.button("answer.txt").waitFor();

  const { api } = await desktop.session();
  // A second row to click later, which is what puts the unsent answer at risk.
  const other = { subject: "Payslip layout", category: "other", description: "Can it be wider?" };
  await api.call("POST", "/support/tickets", other);
  const { data } = await api.call<{ data: { tickets: { _id: string }[] } }>(
    "GET",
    "/support/tickets?search=rejected",
  );
  const id = data.tickets[0]?._id ?? "";
  await inDatabase(desktop.system, () => answerAsStaff(id));
  await app.goto(`/support?ticket=${id}`);
  await app.page.getByText("Please send it again.").waitFor();

  await app.enter({ "Your answer": "It works again." });
  // Leaving with an unsent answer must ask first; after staying, the text must still be there to
  // send.
  await app.button(/^Payslip layout/u).click();
  await app.button("Keep editing").click();
  await app.button("Send").click();
  await app.page.getByRole("article").getByText("It works again.").waitFor();
  await app.button("Close ticket").click();
  await app.button("Reopen ticket").waitFor();
  expect(await app.field("Your answer").count()).toBe(0);
});
