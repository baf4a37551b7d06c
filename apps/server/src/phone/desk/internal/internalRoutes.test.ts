/*
 * Calls the internal phone routes and the admin routes over HTTP and then checks the answers, the
 * database rows, the stored files and the mail. One API, one mail server, one object store and one
 * company are started for the whole run and shared by the tests. The first group calls as the
 * mobile API, with its secret and that company as the default; the second calls as administrators
 * that it creates itself. Rows stay between tests, so order matters: the upload test expects that
 * no file record exists yet, and the test that uploads for a transfer must come after it.
 */
import type { AdminRole } from "@quorvex/contracts/api/admin/shared";
import { MAX_UPLOAD } from "@quorvex/contracts/api/mobileInternal";
import { Types } from "mongoose";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { auditRowsOf, makeBureau } from "../../../../test/bureau.ts";
import { startTestMail, type TestMail } from "../../../../test/mail.ts";
import { startTestStore, type TestStore } from "../../../../test/objectStore.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { readPdf } from "../../../../test/pdfFiles.ts";
import { makeCompany, makeUser } from "../../../../test/people.ts";
import { makeLink, makePhoneAccount } from "../../../../test/phone.ts";
import { loadTestSettings, TEST_VALUES } from "../../../../test/settings.ts";
import { closePrinter } from "../../../documents/pdf/printPdf.ts";
import { readRenderGrant } from "../../../documents/publicLinks/grants.ts";
import { AdminUsers } from "../../../records/admin/adminUsers.ts";
import { Documents } from "../../../records/documents/documents.ts";
import { Files } from "../../../records/documents/files.ts";
import { P60Documents } from "../../../records/documents/p60Documents.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileDevices } from "../../../records/phone/mobileDevices.ts";
import { liveGroups, MobileInviteGroups } from "../../../records/phone/mobileInviteGroups.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { deviceState } from "../../services/devices/deviceState.ts";
import { createInviteGroup } from "../../services/invitations/createInviteGroup.ts";
import { onCompanyTransfer, onCompanyTransferReverted } from "../../services/onCompanyTransfer.ts";
import { publishBatch, republishPayroll } from "../../services/publication/publish.ts";
import { resolveAttachments } from "../../services/requests/attachments.ts";
import { createRequest } from "../../services/requests/createRequest.ts";
import { addMessage } from "../../services/requests/messages.ts";

/**
 * This header marks a request as passed on by a proxy, so it must be refused even with the right
 * secret.
 */
const FORWARDED = { "x-forwarded-for": "203.0.113.9" };

let api: TestApi;
let mail: TestMail;
let store: TestStore;
let settings: Record<string, string>;
let company: CompanyRecord;

beforeAll(async () => {
  // These two start first because the API needs their settings to reach them.
  [mail, store] = await Promise.all([startTestMail(), startTestStore()]);
  // The upload test declares one byte and then puts more, so an upload address must not be bound
  // to the declared length.
  settings = { ...mail.settings, ...store.settings, R2_SIGN_CONTENT_LENGTH: "0" };
  api = await startTestApi(settings);
  // The admin test relies on both values: it searches for "ledger" in lower case and expects the
  // address in lower case.
  company = await makeCompany({
    agentId: (await makeUser({ agentName: "Ledger & Co" }))._id,
    companyEmail: "Office@Example.com",
  });
});
afterAll(async () => {
  await closePrinter();
  await Promise.all([api.stop(), mail.stop(), store.stop()]);
});

describe("for the mobile API", () => {
  const token = TEST_VALUES.MOBILE_INTERNAL_SECRET;
  // The default company comes before `body`, so a test can put another `companyId` in its place.
  const call = (path: string, body: object) =>
    api.call("POST", `/internal/mobile/${path}`, {
      token,
      body: { companyId: company.id, ...body },
    });

  test("only a caller on this machine with the right secret gets in, and each group of routes has a limit", async () => {
    const path = "/internal/mobile/file-download";
    expect((await api.call("POST", path, { token, headers: FORWARDED })).body.code).toBe(
      "MOBILE_INTERNAL_FORBIDDEN",
    );
    // The secret of the admin API is a valid secret, but not for these routes.
    expect(
      (await api.call("POST", path, { token: TEST_VALUES.ADMIN_INTERNAL_SECRET })).status,
    ).toBe(401);
    // With a limit of 1, the first download uses up the company's file requests. The completion
    // shares that count and gets 429, while another company and the PDF group have counts of their
    // own. Their 400 shows that the request passed the limit and was refused for its content.
    loadTestSettings({ ...settings, MOBILE_INTERNAL_FILE_MAX: "1" });
    const answers = [
      await call("file-download", {}),
      await call("file-complete", {}),
      await call("file-download", { companyId: "of another company" }),
      await call("document-pdf", {}),
    ];
    // The settings are put back before the check, so a failure here doesn't leave the limit of 1
    // to the tests that follow.
    loadTestSettings(settings);
    expect(answers.map(({ status }) => status)).toEqual([400, 429, 400, 400]);
  });

  test("121 PDFs for one company's phones don't stop another company's", async () => {
    const statuses = async (times: number, companyId: string) => {
      const asked = Array.from({ length: times }, () => call("document-pdf", { companyId }));
      return (await Promise.all(asked)).map(({ status }) => status);
    };
    // No other test uses these two ids, so their counts start at zero. They are well formed, but
    // the requests lack the other fields, so each one that passes the limit ends quickly with 400.
    const [busy, other] = ["a".repeat(24), "b".repeat(24)];
    const answers = await statuses(121, busy);
    // The limit lets 120 through in a minute, so exactly one of the 121 is refused, whichever
    // comes last.
    expect(answers.filter((status) => status === 429)).toHaveLength(1);
    expect(await statuses(1, other)).toEqual([400]);
  });

  test("a document is served only for its own company and employee, and while it is published", async () => {
    const employee = await makeEmployee(company);
    const { run, payrolls } = await makePayRun(company, {
      payDate: "2026-10-23",
      payrolls: [{ employee, payslipHtml: "<p>Net</p>" }],
    });
    // Phones ask for a payslip by the id of its publication, which `publishBatch` returns, not by
    // the id of the payroll.
    const payslip = {
      kind: "payslip",
      resourceId: (await publishBatch(run._id)).results[0]?.pubId,
      employeeId: employee.id,
    };
    const { headers } = await call("document-pdf", payslip);
    expect([headers.get("content-type"), headers.get("content-disposition")]).toEqual([
      "application/pdf",
      expect.stringMatching(/"Payslip-.+\.pdf"/u),
    ]);
    const otherId = String(new Types.ObjectId());
    // Each round changes one field of the request that has just succeeded, so the 404 can come
    // only from that field. Even the malformed employee id "x" gets 404 here, not 400.
    for (const change of [{ employeeId: otherId }, { employeeId: "x" }, { companyId: otherId }]) {
      expect((await call("document-pdf", { ...payslip, ...change })).status).toBe(404);
    }
    // Publishing the payroll again withdraws the earlier publication, so the id that worked above
    // stops working.
    await republishPayroll(String(payrolls[0]?._id), "auto", undefined, true);
    expect((await call("document-pdf", payslip)).status).toBe(404);

    // The driver's own `insertOne` goes past the Mongoose schema, so a row with just the two
    // fields that the access check needs is enough.
    const { insertedId } = await P60Documents.collection.insertOne({
      employee: employee._id,
      company: company._id,
    });
    const p60 = { kind: "p60", resourceId: String(insertedId) };
    // A wrong employee is refused, but the request below names no employee at all and is granted
    // within the company.
    expect((await call("document-render-grant", { ...p60, employeeId: otherId })).status).toBe(404);
    const { grant, path } = (await call("document-render-grant", p60)).body;
    expect([path, await readRenderGrant(grant)]).toMatchObject([
      `/pfile/render/${p60.resourceId}`,
      { k: "p60", cid: company.id },
    ]);
  });

  test("an upload completes at its real size, also when it is repeated, and only its uploader can complete and attach it", async () => {
    const link = await makeLink({ companyId: company._id });
    // The name ends in ".exe" and the declared size is 1, so the checks below can tell whether the
    // extension came from the type and the size from the stored object.
    const presign = (fields = {}) =>
      call("file-presign", {
        kind: "request_attachment",
        originalName: "p45.exe",
        mime: "image/png",
        size: 1,
        ownerAccountId: link.accountId,
        ...fields,
      });
    const complete = (fileId: string, ownerAccountId: unknown = link.accountId) =>
      call("file-complete", { fileId, ownerAccountId });
    async function upload(bytes: number | null) {
      const { fileId, uploadUrl } = (await presign()).body.data;
      // A stranger tries first. The 404 must also leave the record pending, or the uploader's own
      // completion below would fail.
      expect((await complete(fileId, String(new Types.ObjectId()))).status).toBe(404);
      // With `null` nothing is sent, which stands for a phone that completes an upload that never
      // arrived.
      if (bytes)
        await fetch(uploadUrl, {
          method: "PUT",
          headers: { "content-type": "image/png" },
          body: new Uint8Array(bytes),
        });
      return { fileId, completed: await complete(fileId) };
    }
    // Objects inherit a property called "constructor", so a careless lookup of the type would
    // accept it. The size is one byte over the limit.
    expect([
      (await presign({ mime: "constructor" })).status,
      (await presign({ size: MAX_UPLOAD + 1 })).status,
    ]).toEqual([415, 400]);
    // A refused presign must leave no record. The count covers the whole collection, so no earlier
    // test may create a file.
    expect(await Files.countDocuments()).toBe(0);
    // Three endings: nothing stored, one byte more than allowed although one byte was declared,
    // and a good upload of 3 bytes.
    const [missing, huge, { fileId, completed }] = [
      await upload(null),
      await upload(MAX_UPLOAD + 1),
      await upload(3),
    ];
    // The last status belongs to a second completion of the missing file: its record is already
    // failed, so it is no longer found.
    expect([
      missing.completed.status,
      huge.completed.status,
      (await complete(missing.fileId)).status,
    ]).toEqual([409, 413, 404]);
    expect(completed.body.data.file).toMatchObject({ size: 3, extension: "png" });
    // The repeat must give the same answer as the first completion, with the real size of 3 and
    // not the declared 1.
    expect((await complete(fileId)).body).toEqual(completed.body);
    // `not.toBe(true)` also accepts a record that has no visibility set at all, which is how a
    // request's attachment is stored.
    expect((await Files.findById(fileId))?.clientVisibility?.employer).not.toBe(true);
    expect(
      (await (await fetch((await call("file-download", { fileId })).body.data.url)).arrayBuffer())
        .byteLength,
    ).toBe(3);
    // The match also compares the length: the failed upload and the malformed id are left out
    // without an error, and one attachment remains.
    expect(await resolveAttachments(link, [fileId, huge.fileId, "x"])).toMatchObject([
      { name: "p45.exe" },
    ]);
    // The second link belongs to the same company but to another account, so the company alone
    // doesn't give the right to attach.
    expect(
      await resolveAttachments(await makeLink({ companyId: company._id }), [fileId]),
    ).toBeUndefined();
  });

  test("a letter is printed as its reader sees it, unless it is no longer meant for the phone app", async () => {
    // The visible text is still the placeholder and the value stands in the attribute, so the PDF
    // says "Ann" only if the highlights are resolved before printing.
    const html = '<p>Dear <span class="variable-highlight" data-value="Ann">{{name}}</span></p>';
    const { agentId, _id } = company;
    const owner = { agentId, ownerId: agentId, ownerType: "agent", company: _id } as const;
    const letter = await Documents.create({ ...owner, title: "Offer", html, inPhoneApp: true });
    const open = () => call("letter-download", { letterId: letter.id });
    const textAt = async (url: string) =>
      (await readPdf(Buffer.from(await (await fetch(url)).arrayBuffer()))).text;
    // This first address is kept and read again after the letter has changed.
    const { url, filename } = (await open()).body.data;
    expect(filename).toBe("Offer.pdf");
    // Ann's address stays open for a while. What is then written for Bob must not appear there.
    await letter.set({ html: "<p>Dear Bob</p>" }).save();
    // Saving moves `updatedAt`, which is part of the object's key, so the second PDF is stored
    // beside the first and doesn't replace it.
    expect(await textAt((await open()).body.data.url)).toContain("Dear Bob");
    expect(await textAt(url)).toContain("Dear Ann");
    // The old address is not asked again here: only the making of new ones must stop.
    await letter.set({ inPhoneApp: undefined }).save();
    expect((await open()).status).toBe(404);
  });

  test("what the client uploaded opens for the new office's owner after a transfer, until a revert", async () => {
    // Each office has an owner and a second person, Ann, with a company of her own. The first
    // office's company is the one that moves.
    const [previous, next] = [await makeBureau(api), await makeBureau(api)];
    const { _id: companyId } = previous.ann.company;
    const link = await makeLink({ companyId });
    async function upload(): Promise<string> {
      const file = { kind: "request_attachment", mime: "image/png", size: 1 };
      const { fileId } = (
        await call("file-presign", { ...file, companyId, ownerAccountId: link.accountId })
      ).body.data;
      // No bytes are put in the store. The status is set by hand, because this test asks only who
      // may open the record.
      await Files.updateOne({ _id: fileId }, { status: "uploaded" });
      return fileId;
    }
    // The three files differ in how a transfer can find them: through a request, through a reply,
    // or only through the company.
    const [onRequest, onReply, unattached] = [await upload(), await upload(), await upload()];
    const { request } = await createRequest({
      link,
      kind: "question",
      payload: { message: "Is this the right form?" },
      attachmentIds: [onRequest],
    });
    await addMessage({
      requestId: request.id,
      scope: {},
      authorKind: "client",
      actorLink: link,
      text: "And its second page",
      attachmentIds: [onReply],
    });
    // Without an argument the new office's owner asks. The statuses come back in the order
    // request, reply, unattached.
    const statuses = (person = next.owner) =>
      Promise.all(
        [onRequest, onReply, unattached].map(
          async (fileId) => (await person.call("GET", `/files/${fileId}/download`)).status,
        ),
      );
    const move = { companyId, fromAgentId: previous.owner.id, toAgentId: next.owner.id };

    expect(await statuses()).toEqual([404, 404, 404]);
    // The file is pending while the company moves, so the transfer must also reach files whose
    // upload isn't finished.
    await Files.updateOne({ _id: unattached }, { status: "pending" });
    await onCompanyTransfer(move);
    // The phone completes an upload that it had begun before the move.
    await Files.updateOne({ _id: unattached }, { status: "uploaded" });
    expect(await statuses()).toEqual([200, 200, 200]);
    // The transfer opens the files to the new office's owner, not to everyone who works there.
    expect(await statuses(next.ann)).toEqual([404, 404, 404]);
    expect(await statuses(previous.owner)).toEqual([404, 404, 404]);
    // The previous owner can't delete what can no longer be opened. If this succeeded, the last
    // check after the revert would fail.
    expect((await previous.owner.call("DELETE", `/files/${onRequest}`)).status).toBe(404);
    await onCompanyTransferReverted(move);
    expect(await statuses()).toEqual([404, 404, 404]);
    expect(await statuses(previous.owner)).toEqual([200, 200, 200]);
  });

  test("an office's unused letters stop inviting to a company that it loses, and go on for its others", async () => {
    const [{ _id: fromAgentId }, { _id: toAgentId }] = [await makeUser(), await makeUser()];
    const [moving, staying] = [
      await makeCompany({ agentId: fromAgentId }),
      await makeCompany({ agentId: fromAgentId }),
    ];
    // Makes one printed letter that can invite to several companies, with a new employee as the
    // target in each.
    const letter = async (agentId: Types.ObjectId, ...companies: CompanyRecord[]) => {
      const targets = await Promise.all(
        companies.map(async (one) => ({
          companyId: one._id,
          employeeId: (await makeEmployee(one))._id,
        })),
      );
      return createInviteGroup({ agentId, kind: "employee", letter: true, targets });
    };
    // One letter is only for the company that moves, the other also for a company that stays.
    const [only, shared] = [
      await letter(fromAgentId, moving),
      await letter(fromAgentId, moving, staying),
    ];
    const move = { companyId: moving._id, fromAgentId, toAgentId };
    await onCompanyTransfer(move);
    // The hook is repeated if it failed, perhaps after the new office has printed letters of its own.
    const next = await letter(toAgentId, moving);
    // The repeated call must leave the new office's letter alone, although it invites to the same
    // company.
    await onCompanyTransfer(move);
    // Gives `null` if the whole group is closed, because `exists` finds nothing, and otherwise the
    // companies whose invitations are still open.
    const openCompanies = async ({ group: { _id: groupId } }: typeof only) => {
      const isLive = await MobileInviteGroups.exists({ _id: groupId, ...liveGroups() });
      const rows = await MobileInvites.find({ groupId, ...openInvites() }).lean();
      return isLive && rows.map(({ companyId }) => String(companyId));
    };
    // A letter whose only company has moved is closed as a whole, while the shared one loses just
    // that company.
    expect(await openCompanies(only)).toBeNull();
    expect(await openCompanies(shared)).toEqual([staying.id]);
    expect(await openCompanies(next)).toEqual([moving.id]);
    // The revert closes the letter of the office that loses the company this time. It doesn't
    // reopen the first office's invitations: the shared letter still has only the company that
    // stayed.
    await onCompanyTransferReverted(move);
    expect(await openCompanies(next)).toBeNull();
    expect(await openCompanies(shared)).toEqual([staying.id]);
  });
});

describe("for the admin API", () => {
  // `claimedRole` goes into the header and `role` into the database, so a test can send a role
  // that the account doesn't have.
  async function signedInAdmin(role: AdminRole, claimedRole = role) {
    const admin = await AdminUsers.create({
      email: `${String(new Types.ObjectId())}@example.com`,
      name: "Admin",
      passwordHash: "-",
      role,
    });
    const headers = { "x-admin-id": admin.id, "x-admin-role": claimedRole };
    return (method: string, path: string, more = {}) =>
      api.call(method, `/internal/mobile-admin${path}`, {
        token: TEST_VALUES.ADMIN_INTERNAL_SECRET,
        headers: { ...headers, ...more },
      });
  }

  test("an admin approves a waiting Owner, once; a viewer and an impostor can't", async () => {
    const account = await makePhoneAccount({ email: "waiting@example.com" });
    const { _id } = await makeLink({
      companyId: company._id,
      accountId: account._id,
      status: "pending_admin",
    });
    // The Director's address must appear beside the company's own, so that an admin can compare
    // both with the invited one.
    await makeEmployee(company, { jobTitle: "Director", email: "boss@example.com" });
    const [admin, viewer, impostor] = [
      await signedInAdmin("admin"),
      await signedInAdmin("viewer"),
      await signedInAdmin("viewer", "admin"),
    ];
    // The search finds the office by its name. A total of 1 requires that no earlier test has left
    // another waiting Owner for this office.
    expect((await viewer("GET", "/pending-owners?q=ledger&page=0")).body.data).toMatchObject({
      total: 1,
      items: [
        {
          agentOffice: "Ledger & Co",
          invitedEmail: account.email,
          companyEmails: ["office@example.com", "boss@example.com"],
        },
      ],
    });
    const approve = `/pending-owners/${String(_id)}/approve`;
    // The viewer is honest but lacks the right, the impostor claims more than the record says, and
    // the admin comes through a proxy. None of them may change the link, which must still be
    // waiting below.
    const refused = [
      await viewer("POST", approve),
      await impostor("POST", approve),
      await admin("POST", approve, FORWARDED),
    ];
    expect(refused.map(({ body }) => body.code)).toEqual([
      "FORBIDDEN_ROLE",
      "MOBILE_ADMIN_FORBIDDEN",
      "MOBILE_ADMIN_FORBIDDEN",
    ]);

    // Either of the two may win, so the answers are compared as a set: one approval and one
    // refusal.
    const both = await Promise.all([admin("POST", approve), admin("POST", approve)]);
    expect(new Set(both.map(({ body }) => body.code ?? body.data.decision))).toEqual(
      new Set(["approved", "MOBILE_NOT_PENDING"]),
    );
    expect(await MobileLinks.findById(_id).lean()).toMatchObject({
      status: "active",
      linkedAt: expect.any(Date),
    });
    expect((await mail.next("waiting@example.com")).subject).toContain("approved");
    // The match also compares the length, so two approvals at once leave a single audit row. The
    // invited address is stored masked.
    expect(await auditRowsOf(String(_id))).toMatchObject([
      { actorType: "system", meta: { invitedEmailMasked: "w••••••@example.com" } },
    ]);
  });

  test("whoever waits as Owner stays a Viewer until the approval, and after a rejection", async () => {
    const admin = await signedInAdmin("super_admin");
    // One account gets two links to the same company: an active one as Viewer and one that waits.
    // `roles` lists only the roles of active links.
    async function waitingViewer() {
      const { accountId } = await makeLink({ companyId: company._id, role: "viewer" });
      const waiting = { companyId: company._id, accountId, status: "pending_admin" } as const;
      const path = `/pending-owners/${String((await makeLink(waiting))._id)}`;
      const roles = () => MobileLinks.distinct("role", { accountId, status: "active" });
      return { path, roles };
    }
    const approved = await waitingViewer();
    expect((await admin("POST", `${approved.path}/approve`)).body.data.status).toBe("active");
    // The Owner link replaces the Viewer link: had both stayed active, two roles would be listed.
    expect(await approved.roles()).toEqual(["owner"]);

    const rejected = await waitingViewer();
    expect((await admin("POST", `${rejected.path}/reject`)).body.data).toMatchObject({
      status: "revoked",
      decision: "rejected",
    });
    expect((await admin("POST", `${rejected.path}/approve`)).body.code).toBe("MOBILE_NOT_PENDING");
    // The rejection touches only the waiting link, and the refused approval after it changes
    // nothing either.
    expect(await rejected.roles()).toEqual(["viewer"]);

    // Whichever decision comes first, the person keeps one active link.
    for (let round = 0; round < 5; round += 1) {
      // Each round has a new account, and the rounds give the three requests a chance to finish in
      // different orders.
      const both = await waitingViewer();
      const answers = await Promise.all(
        ["approve", "reject", "approve"].map((decision) =>
          admin("POST", `${both.path}/${decision}`),
        ),
      );
      // A refused request has no `data`, and the empty array drops it from the list, so one entry
      // means that exactly one decision was accepted.
      const decisions = answers.flatMap(({ body }) => body.data?.decision ?? []);
      expect(decisions).toHaveLength(1);
      expect(await both.roles()).toEqual([decisions[0] === "approved" ? "owner" : "viewer"]);
    }
  });

  test("suspending an account signs its devices out at once; a deleted account can't be changed", async () => {
    const { _id: accountId } = await makePhoneAccount({ email: "lost@example.com" });
    const device = await MobileDevices.create({ accountId, installId: "a", refreshHash: "1" });
    await MobileDevices.create({ accountId, installId: "b", refreshHash: "2" });
    const [admin, path] = [await signedInAdmin("admin"), `/accounts/${String(accountId)}`];
    // The address was stored in lower case, so the look-up must ignore case.
    const lookUp = async () => (await admin("GET", "/accounts?email=LOST@example.com")).body.data;
    // The state is read once before the suspension, so an answer kept from this call would show up
    // as a wrong `false` afterwards.
    expect((await deviceState(device._id)).revoked).toBe(false);
    // The answer counts the devices that were signed out, here both "a" and "b".
    expect((await admin("POST", `${path}/suspend`)).body.data.revoked).toBe(2);
    expect((await deviceState(device._id)).revoked).toBe(true);
    expect(await lookUp()).toMatchObject({
      status: "locked",
      lockedReason: "admin",
      deviceCount: 0,
    });
    // Unlocking also clears the reason for the lock.
    await admin("POST", `${path}/unlock`);
    expect(await lookUp()).toMatchObject({ status: "active", lockedReason: null });
    // The status is set directly in the database, since only the refusal to change such an account
    // is tested.
    await MobileAccounts.updateOne({ _id: accountId }, { status: "deleted" });
    expect((await admin("POST", `${path}/unlock`)).body.code).toBe("MOBILE_ACCOUNT_DELETED");
  });
});
