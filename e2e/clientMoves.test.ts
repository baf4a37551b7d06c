/** A client moves to another bureau and back, as both bureaus and the Owner's phone see it. */
import type { FileBrowser } from "@quorvex/contracts/api/mobile/employerViews";
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { EmployeePhoneAccess } from "@quorvex/contracts/phoneAccess";
import type { TaskView } from "@quorvex/contracts/task";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import { type Api, DEMO_INSTALL_ID, openBureau, PHONE_LOGINS } from "@quorvex/demo";
import {
  type PhoneServers,
  startPhoneServers,
} from "@quorvex/server/test/wholeSystem/phoneServers";
import { startSystem, type System } from "@quorvex/server/test/wholeSystem/system";
import { afterAll, beforeAll, expect, test } from "vitest";

/**
 * Serves both the start of the servers in `beforeAll` and the test itself, so each gets up to 400
 * seconds.
 */
const START_MS = 400_000;
/**
 * The size announced here must fit the body sent later: "%PDF" is 4 bytes.
 */
const UPLOAD = { name: "Bank letter.pdf", mime: "application/pdf", size: 4 };

let system: System;
let servers: PhoneServers;
beforeAll(async () => {
  // With the director's approval off, the next bureau's acceptance alone completes the transfer,
  // which the check for `completed` right after it relies on.
  system = await startSystem({ settings: { TRANSFER_DIRECTOR_APPROVAL: "off" } });
  servers = await startPhoneServers(system);
}, START_MS);
afterAll(async () => {
  // The phone servers run on top of the system, so they stop first. The optional calls cover a
  // start that failed before either variable was set.
  await servers?.stop();
  await system?.stop();
});

test(
  "a client takes its uploads along, and the former bureau learns nothing new",
  async () => {
    const { api: former } = await system.signIn();
    const next = await openBureau(system.apiUrl, system.mailUrl, {
      email: "next@bureau.example",
      password: "the next bureau's password",
    });
    const phone = Object.assign(servers.phone(PHONE_LOGINS.owner), { installId: DEMO_INSTALL_ID });
    await phone.signIn();
    // Without a link, `companyId` would be an empty string and `area` would end in "undefined", so
    // the failure would show only in the calls further down.
    const { company, linkId } = (await phone.data<MeView>("GET /me")).links[0] ?? {};
    const companyId = company?.id ?? "";
    const area = `/companies/${linkId}`;
    // Unwraps the `data` field of a bureau's answer. Checks that expect a refusal use `bureau.ask`
    // instead, because they need the status.
    async function data<Data>(bureau: Api, method: string, path: string, body?: object) {
      return (await bureau.call<{ data: Data }>(method, path, body)).data;
    }

    // An upload takes three steps in this order: ask for a signed address, put the bytes there,
    // then report completion through the API.
    const { fileId, uploadUrl } = await phone.data(`POST ${area}/files/presign`, UPLOAD);
    const sent = { method: "PUT", headers: { "content-type": UPLOAD.mime }, body: "%PDF" };
    expect((await fetch(uploadUrl ?? "", sent)).status).toBe(200);
    await phone.data(`POST ${area}/files/${fileId}/complete`, {});
    const about = { company: companyId, template: "company", title: "Call the client" };
    const task = await data<TaskView>(former, "POST", "/tasks", about);
    const letter = { title: "Offer", html: "<p>Dear client</p>", company: companyId };
    // The client sees this letter on the phone as "Offer.pdf", but only once the visibility call
    // below has opened it to the employer.
    const { _id: letterId } = await data<{ _id: string }>(former, "POST", "/documents", letter);
    await former.call("PUT", `/documents/${letterId}/client-visibility`, { employer: true });

    const staff = await data<{ _id: string }[]>(former, "GET", `/employees/company/${companyId}`);
    const accessOf = (bureau: Api, id: string) =>
      data<EmployeePhoneAccess>(bureau, "GET", `/mobile-access/employees/${id}`);
    const states = await Promise.all(staff.map(({ _id }) => accessOf(former, _id)));
    // `Promise.all` keeps the order of `staff`, so a position in `states` is also the position of
    // the employee. The first one without a phone link is taken. If everybody had a link, the
    // index would be -1 and the ID empty.
    const newcomerId = staff[states.findIndex(({ link }) => !link)]?._id ?? "";
    const invite = `/mobile-access/employees/${newcomerId}/invite`;
    await former.call("POST", invite, { channel: "letter" });
    // Shows that an invitation is pending before the move. Otherwise its absence afterwards would
    // prove nothing.
    expect((await accessOf(former, newcomerId)).invite).toBeDefined();

    const uploadAt = async (bureau: Api) =>
      (await bureau.ask("GET", `/files/${fileId}/download`)).status;
    /** As the desktop lists the company's documents. */
    const listsUpload = async (bureau: Api) => {
      const query = `pool=documents&phoneUploads=true&companyId=${companyId}&search=${UPLOAD.name}`;
      return (await bureau.call<{ total: number }>("GET", `/files?${query}`)).total === 1;
    };
    const taskNames = async () =>
      (await data<TaskView>(former, "GET", `/tasks/${task._id}`)).company?.companyName;
    // Sorted, so that the comparison with `shown` doesn't depend on the order in which the server
    // lists the files.
    const onPhone = async () =>
      (await phone.data<FileBrowser>(`GET ${area}/files`)).items.map(({ name }) => name).toSorted();
    const shown = [UPLOAD.name, "Offer.pdf"];
    const oldName = await taskNames();
    // Establishes the starting point: the former bureau can download the file, and the next one
    // gets the same 404 that the former will get after the move.
    expect([await uploadAt(former), await uploadAt(next)]).toEqual([200, 404]);
    expect([await listsUpload(former), await listsUpload(next)]).toEqual([true, false]);
    expect(await onPhone()).toEqual(shown);

    const { agentCode } = await data<{ agentCode: string }>(
      next,
      "GET",
      "/company-transfers/agent-code",
    );
    // The former bureau starts the transfer and names the receiver by its agent code, which is why
    // the next bureau had to be asked for that code first.
    const { transfer } = await data<{ transfer: TransferView }>(
      former,
      "POST",
      "/company-transfers",
      {
        companyId,
        agentCode,
        clientInstruction: true,
        yearEndHandedOver: true,
      },
    );
    const path = `/company-transfers/${transfer.id}`;
    const accepted = await data<{ transfer: TransferView }>(next, "POST", `${path}/accept`, {
      hmrcAuthorisedDeclared: true,
    });
    expect(accepted.transfer.status).toBe("completed");
    // Renaming after the move separates the two views: the former bureau must keep seeing
    // `oldName`, while the new name has to appear once the move is undone.
    await next.call("PUT", `/companies/${companyId}`, { companyName: "Renamed Joinery Ltd" });

    expect([await uploadAt(former), await uploadAt(next)]).toEqual([404, 200]);
    expect([await listsUpload(former), await listsUpload(next)]).toEqual([false, true]);
    // The former bureau must not be able to delete what it handed over. The phone still opens this
    // file further down.
    expect((await former.ask("DELETE", `/files/${fileId}`, {})).status).toBe(404);
    expect(await taskNames()).toBe(oldName);
    // The letter is void, and the new bureau sees whom it can invite.
    expect(await accessOf(next, newcomerId)).toEqual({ enabled: true });
    await next.call("POST", invite, { channel: "letter" });
    const { transfer: seen } = await data<{ transfer: TransferView }>(former, "GET", path);
    // The former bureau's view of the transfer keeps the old company name and carries no employee
    // count.
    expect([seen.company?.name, seen.company?.employeeCount]).toEqual([oldName, undefined]);
    expect(await onPhone()).toEqual(shown);
    const items = (await phone.data<FileBrowser>(`GET ${area}/files`)).items;
    // Listing a file doesn't prove that it opens, so each one is fetched. The upload is just
    // "%PDF", and the letter's PDF begins with the same four characters.
    for (const { id } of items) {
      const { url } = await phone.data(`GET ${area}/files/${id}/url`);
      expect(await (await fetch(url ?? "")).text()).toMatch(/^%PDF/u);
    }

    // The requests go out one after the other, the former bureau's first, and the state is
    // compared only after both.
    for (const bureau of [former, next])
      await bureau.call("POST", `${path}/revert`, { reason: "Undo" });
    expect([await uploadAt(former), await uploadAt(next)]).toEqual([200, 404]);
    expect([await listsUpload(former), await listsUpload(next)]).toEqual([true, false]);
    // The undone move brings the company back as it is now, with the name that the other bureau
    // gave it, and not as it was when it left.
    expect(await taskNames()).toBe("Renamed Joinery Ltd");
    expect(await onPhone()).toEqual(shown);
    expect(system.databaseDenials).toEqual([]);
  },
  START_MS,
);
