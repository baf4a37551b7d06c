/*
 * Tries two shared controls, step-up and file upload, in the app's gallery page instead of in a
 * real screen. Both tests start at the employee's lock through `openLocked`, so no PIN is entered
 * on the way. One server serves them both, and the pages are closed after each test.
 */
import { PHONE_LOGINS } from "@quorvex/demo";
import { screenshot } from "@quorvex/test-kit/tour";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { button, field, type PhoneApp, shown, startPhoneApp } from "./app.ts";
import { openStepUp } from "./steps.ts";

let app: PhoneApp;
beforeAll(async () => {
  app = await startPhoneApp();
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

const openGallery = () => app.openLocked("employee", { path: "/gallery?page=session" });

test("step-up keeps what was typed after a wrong password, and its token allows the request", async () => {
  const { page } = await openGallery();
  const code = await openStepUp(app, button(page, "Export"), PHONE_LOGINS.employee.email);
  await field(page, "Password").fill("not the password");
  // Filling in the code is enough to send the form: the error follows without a press of
  // "Confirm". The password therefore has to be filled in first.
  await field(page, "Code from your email").fill(code);
  await shown(page, "The password or the code is wrong.").waitFor();
  await screenshot(page, "phone", "step-up.light");
  expect(await field(page, "Code from your email").inputValue()).toBe(code);
  // The code stays in its field, so only the password is replaced, and this time "Confirm" sends
  // them.
  await field(page, "Password").fill(PHONE_LOGINS.employee.password);
  await button(page, "Confirm").click();
  await shown(page, "Export queued").waitFor();
});

test("a file is uploaded; one that the server refuses stays as failed, and one that is too big isn't added", async () => {
  const { page } = await openGallery();
  async function attach(name: string, mimeType: string, buffer: Buffer): Promise<void> {
    // The wait for the chooser starts before the click. Started afterwards, it could miss the
    // event.
    const [chooser] = await Promise.all([
      page.waitForEvent("filechooser"),
      button(page, "Attach").click(),
    ]);
    await chooser.setFiles({ name, mimeType, buffer });
  }
  await attach("letter.pdf", "application/pdf", Buffer.from("%PDF-1.4\n%%EOF\n"));
  await shown(page, "letter.pdf done").waitFor();
  await attach("setup.exe", "application/x-msdownload", Buffer.from("MZ"));
  await shown(page, "setup.exe error").waitFor();
  // One byte more than 10 MiB, so 10,485,761 bytes.
  await attach("scan.pdf", "application/pdf", Buffer.alloc(10 * 1024 * 1024 + 1));
  await shown(page, "toobig").waitFor();
  expect(await shown(page, "scan.pdf").count()).toBe(0);
});
