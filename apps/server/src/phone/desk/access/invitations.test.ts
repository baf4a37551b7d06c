import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Employee } from "@quorvex/contracts/employee";
import { PERMISSION_KEYS } from "@quorvex/contracts/phoneAccess";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { auditRowsOf, type Bureau, makeBureau } from "../../../../test/bureau.ts";
import { type LiveApi, startLiveApi } from "../../../../test/live.ts";
import { startTestMail, type TestMail } from "../../../../test/mail.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { makeCompany } from "../../../../test/people.ts";
import {
  makeLink,
  makePhoneAccount,
  notifiedTypes,
  openTransferOf,
  refusalOf,
  switchAppsOn,
} from "../../../../test/phone.ts";
import { closePrinter } from "../../../documents/pdf/printPdf.ts";
import { LOCK_MS } from "../../../platform/limits/lockout.ts";
import { ninoHmac } from "../../../platform/mobileNino.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileDiscoveredAttempts } from "../../../records/phone/mobileDiscoveredAttempts.ts";
import { MobileInviteGroups } from "../../../records/phone/mobileInviteGroups.ts";
import { MobileInvites } from "../../../records/phone/mobileInvites.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { deleteAccount } from "../../api/me/deleteAccount.ts";
import { acceptInviteItem } from "../../services/invitations/acceptInvite.ts";
import { createInviteGroup } from "../../services/invitations/createInviteGroup.ts";
import { hashToken } from "../../services/invitations/inviteSecrets.ts";
import {
  inviteTokenLive,
  resolveInvite,
  resolveInviteByCode,
} from "../../services/invitations/resolveInvite.ts";
import { confirmDiscovered, discoveredCandidates } from "../../services/links/discovery.ts";
import { leaveLink } from "../../services/links/links.ts";

const RIGHT = { dob: "1990-01-01", nino: "ab 12 34 56 c" };

let api: LiveApi;
let mail: TestMail;
let bureau: Bureau;
let company: CompanyRecord;
let made = 0;

beforeAll(async () => {
  mail = await startTestMail();
  api = await startLiveApi({ ...mail.settings, MOBILE_LINK_BASE: "https://site.example/app/" });
});
beforeEach(async () => {
  bureau = await makeBureau(api);
  ({ company } = bureau.ann);
  await switchAppsOn(company);
});
afterAll(async () => {
  await closePrinter();
  await Promise.all([api.stop(), mail.stop()]);
});

const newAddress = () => `person-${(made += 1)}@example.com`;
const hire = (fields: Partial<Employee> = {}, at = company) =>
  makeEmployee(at, { email: newAddress(), nicNumber: "AB123456C", ...fields });
const ofCompany = (path = "") => `/mobile-access/companies/${company.id}${path}`;
const inviteEmployee = (employee: { id: string }, body = {}) =>
  bureau.owner.call("POST", `/mobile-access/employees/${employee.id}/invite`, body);

/** The `remaining` of the refusals that didn't report a lock, in rising order. */
function triesLeftIn(refusals: readonly Record<string, unknown>[]): number[] {
  const wrong = refusals.filter(({ status }) => status !== 423);
  return wrong.map(({ remaining }) => Number(remaining)).toSorted((one, other) => one - other);
}

async function mailedToken(to = ""): Promise<string> {
  return /site\.example\/app\/invite\/([\w-]{43})/u.exec((await mail.next(to)).text)?.[1] ?? "";
}

async function inviteContact(email: string, role: string, fields = {}): Promise<string> {
  expect(
    (await bureau.owner.call("POST", ofCompany("/contacts/invite"), { email, role, ...fields }))
      .status,
  ).toBe(200);
  return mailedToken(email);
}

/** Accepts the invitation's first company, with a new account unless one is given. */
async function accept(token: string, answers: unknown, account?: { _id: CompanyRecord["_id"] }) {
  const inviteId = (await resolveInvite(token))?.items[0]?.inviteId;
  return acceptInviteItem({
    account: account ?? (await makePhoneAccount()),
    token,
    inviteId,
    answers,
  });
}

describe("an employee", () => {
  test("is invited by mail for two companies, and the right answers make one link each", async () => {
    await Companies.updateOne({ _id: company._id }, { $unset: { mobileSettings: 1 } });
    const employee = await hire();
    expect((await inviteEmployee(employee)).body.code).toBe("MOBILE_APP_DISABLED");
    const switched = await bureau.owner.call("PUT", ofCompany("/settings"), {
      employeeApp: true,
      chat: "no",
    });
    expect(switched.body.data.settings).toEqual({
      employeeApp: true,
      employerApp: false,
      payslipPublish: "auto",
      chat: true,
    });

    await switchAppsOn(bureau.ben.company);
    const [second, appOff] = [
      await hire({}, bureau.ben.company),
      await hire({}, bureau.owner.company),
    ];
    await hire({}, (await makeBureau(api)).owner.company);
    const related = `/mobile-access/employees/${employee.id}/related`;
    const { items } = (await bureau.owner.call("GET", related)).body.data;
    expect(items).toHaveLength(2);
    expect(items).toContainEqual(
      expect.objectContaining({ employeeId: appOff.id, reason: "app_off" }),
    );
    expect((await bureau.ann.call("GET", related)).body.data.items).toEqual([]);
    expect((await inviteEmployee(employee, { includeEmployeeIds: [appOff.id] })).body.code).toBe(
      "MOBILE_RELATED_INVALID",
    );
    expect(await MobileInvites.countDocuments({ employeeId: employee._id })).toBe(0);

    expect(
      (await inviteEmployee(employee, { includeEmployeeIds: [second.id] })).body.data.group
        .companies,
    ).toBe(2);
    const token = await mailedToken(employee.email);
    const account = await makePhoneAccount();
    const accepted = await accept(token, RIGHT, account);
    expect(accepted.link).toMatchObject({ employeeId: employee.id, status: "active" });
    // The answer was lost, so the phone accepts again.
    expect(await accept(token, RIGHT, account)).toEqual(accepted);
    expect(await resolveInvite(token)).toMatchObject({
      email: "p••••••@example.com",
      items: [{ state: "linked" }, { state: "pending", needs: ["dob", "nino"] }],
    });
    expect((await MobileAccounts.findById(account._id))?.ninoHmac).toEqual([ninoHmac("AB123456C")]);
    const state = await bureau.ann.call("GET", `/mobile-access/employees/${employee.id}`);
    expect(state.body.data).toEqual({
      enabled: true,
      link: expect.objectContaining({ status: "active" }),
    });

    // A used row stays used, even after its link has been removed.
    await bureau.ann.call("DELETE", `/mobile-access/links/${state.body.data.link.linkId}`);
    expect(await refusalOf(accept(token, RIGHT, account))).toEqual({
      status: 404,
      code: "MOBILE_INVITE_INVALID",
    });
    expect(await refusalOf(accept(token, RIGHT))).toEqual({
      status: 409,
      code: "MOBILE_LINK_TAKEN",
    });
    expect((await mail.next(employee.email ?? "")).subject).toContain("could not be accepted");
  });

  test("answers with the whole NI number where the record lacks its suffix letter", async () => {
    const employee = await hire({ nicNumber: "AB123456" });
    await inviteEmployee(employee);
    const token = await mailedToken(employee.email);
    await expect(accept(token, { ...RIGHT, nino: "AB 12 34 57 C" })).rejects.toThrow(
      "do not match our records",
    );
    expect((await accept(token, { ...RIGHT, nino: "AB 12 34 56 C" })).item.state).toBe("linked");
  });

  test("gets five guesses however many are sent at once, and sending again doesn't lift the lock", async () => {
    const employee = await hire();
    await inviteEmployee(employee);
    const first = await mailedToken(employee.email);
    const guesses = await Promise.all(
      Array.from({ length: 20 }, () => refusalOf(accept(first, { ...RIGHT, nino: "" }))),
    );
    expect(triesLeftIn(guesses)).toEqual([1, 2, 3, 4]);

    await inviteEmployee(employee);
    const token = await mailedToken(employee.email);
    expect(await resolveInvite(first)).toBeNull();
    expect(await refusalOf(accept(token, RIGHT))).toMatchObject({ status: 423 });

    const row = { employeeId: employee._id };
    const nearlyLocked = {
      "attempts.lockedUntil": new Date(0),
      "attempts.failCount": 4,
      "attempts.windowStart": new Date(),
    };
    await MobileInvites.updateOne(row, nearlyLocked);
    const before = Date.now();
    expect(Number((await refusalOf(accept(token, {})))["lockedUntil"])).toBeGreaterThanOrEqual(
      before + 2 * LOCK_MS,
    );
    await MobileInvites.updateOne(row, nearlyLocked);
    await accept(token, RIGHT);
    expect((await MobileInvites.findOne(row).lean())?.attempts).toMatchObject({
      lockedUntil: null,
      lockCount: 0,
    });
  });

  test("whose record somebody else holds leaves the invitation open", async () => {
    const employee = await hire();
    await makeLink({ companyId: company._id, employeeId: employee._id });
    await inviteEmployee(employee);
    const token = await mailedToken(employee.email);
    expect(await refusalOf(accept(token, RIGHT))).toMatchObject({ code: "MOBILE_LINK_TAKEN" });
    expect((await resolveInvite(token))?.items[0]?.state).toBe("pending");
  });

  test("without an address gets a letter whose QR code and printed code both open the invitation", async () => {
    const employee = await hire({ email: undefined });
    expect((await inviteEmployee(employee)).body.code).toBe("MOBILE_NO_EMAIL");
    const { letter } = (await inviteEmployee(employee, { channel: "letter" })).body.data;
    const print = (body: object) =>
      fetch(`${api.url}/mobile-access/invite-letter/pdf`, {
        method: "POST",
        headers: {
          authorization: `Bearer ${bureau.ann.token}`,
          "content-type": "application/json",
        },
        body: JSON.stringify(body),
      });
    expect((await print({ ...letter, url: "https://site.example/app/other" })).status).toBe(400);
    // Such a page would take a printer for a minute.
    expect((await print({ ...letter, name: "x".repeat(900_000) })).status).toBe(400);
    const pdf = await print({
      ...letter,
      name: "Şule Çelik",
      companies: ["A <b>& B Ltd", "Mill Lane Bakery Ltd"],
    });
    const folder = mkdtempSync(join(tmpdir(), "letter-"));
    const run = (tool: string, ...args: string[]) =>
      execFileSync(tool, args, { cwd: folder, encoding: "utf8", stdio: "pipe" });
    writeFileSync(join(folder, "letter.pdf"), Buffer.from(await pdf.arrayBuffer()));
    run("pdftoppm", "-png", "-r", "150", "letter.pdf", "page");
    const [scanned, text] = [
      run("zbarimg", "--raw", "-q", "page-1.png").trim(),
      run("pdftotext", "letter.pdf", "-"),
    ];
    rmSync(folder, { recursive: true });
    expect(scanned).toBe(letter.url);
    expect(text).toMatch(/Dear Şule Çelik,.*A <b>& B Ltd/su);
    expect(text.replaceAll(/\s/gu, "")).toContain(letter.code);
    const group = await MobileInviteGroups.findOne({ tokenHash: hashToken(letter.url.slice(-43)) });
    const lastDay = group?.expiresAt.toLocaleDateString("en-GB", {
      dateStyle: "long",
      timeZone: "Europe/London",
    });
    expect(text.replaceAll(/\s+/gu, " ")).toContain(`valid until ${lastDay}`);

    expect(await resolveInviteByCode("AAAA-AAAA-AAAA")).toBeNull();
    const stale = await resolveInviteByCode(letter.code);
    const exchangeToken =
      (await resolveInviteByCode(letter.code.toLowerCase().replaceAll("-", " ")))?.exchangeToken ??
      "";
    expect(await resolveInvite(stale?.exchangeToken)).toBeNull();
    await accept(exchangeToken, RIGHT);
    expect(await resolveInvite(exchangeToken)).toBeNull();
    expect(await resolveInvite(scanned.slice(-43))).toMatchObject({ items: [{ state: "linked" }] });
    expect(JSON.stringify(await MobileInviteGroups.find().lean())).not.toContain(
      scanned.slice(-43),
    );
  });

  test("by a member's letter is offered only that member's companies; the rest of the earlier mail stays open", async () => {
    await switchAppsOn(bureau.ben.company);
    const [employee, atBens] = [await hire(), await hire({}, bureau.ben.company)];
    await inviteEmployee(employee, { includeEmployeeIds: [atBens.id] });
    const mailed = await mailedToken(employee.email);
    const companiesOf = async (token: string) =>
      (await resolveInvite(token))?.items.map(({ companyName }) => companyName);
    const letterBy = async (person: Bureau["ann"]) => {
      const path = `/mobile-access/employees/${employee.id}/invite`;
      const { letter } = (await person.call("POST", path, { channel: "letter" })).body.data;
      return companiesOf(letter.url.slice(-43));
    };
    const [own, other] = [company.companyName, bureau.ben.company.companyName];
    expect(own).not.toBe(other);

    expect(await letterBy(bureau.ann)).toEqual([own]);
    expect(await companiesOf(mailed)).toEqual([other]);
    await inviteEmployee(employee, { includeEmployeeIds: [atBens.id] });
    expect(await letterBy(bureau.owner)).toHaveLength(2);
  });

  test("is skipped by a bulk invitation with the first reason that applies", async () => {
    const people = {
      NOT_FOUND: await hire({}, bureau.ben.company),
      NO_EMAIL: await hire({ email: undefined }),
      LEFT: await hire({ leavingDetails: { status: true } }),
      LINKED: await hire(),
    };
    await makeLink({ companyId: company._id, employeeId: people.LINKED._id });
    const invited = await hire();
    const employeeIds = [invited.id, ...Object.values(people).map(({ id }) => id)];
    const { body } = await bureau.ann.call("POST", ofCompany("/invite-employees"), { employeeIds });
    expect(body.data).toEqual({
      sent: 1,
      skipped: Object.entries(people).map(([code, { id }]) => ({ employeeId: id, code })),
    });
    expect(await resolveInvite(await mailedToken(invited.email))).not.toBeNull();
    expect((await bureau.ann.call("GET", ofCompany())).body.data.counts).toEqual({
      employeesLinked: 1,
      invited: 1,
    });
  });

  test("discovers a job by a verified address, under the same lockout", async () => {
    const employee = await hire({
      email: "Found.Me@example.com",
      dateStarted: new Date("2025-03-01"),
    });
    const account = await makePhoneAccount({
      email: "found.me@example.com",
      emailVerifiedAt: undefined,
    });
    const confirm = (answers: object) =>
      confirmDiscovered({ account, candidateId: employee.id, answers });
    expect(await refusalOf(confirm(RIGHT))).toMatchObject({ status: 404 });
    await MobileAccounts.updateOne({ _id: account._id }, { emailVerifiedAt: new Date() });
    expect(await discoveredCandidates({ account })).toMatchObject([
      { candidateId: employee.id, startMonth: "2025-03" },
    ]);

    const guesses = await Promise.all(
      Array.from({ length: 20 }, () => refusalOf(confirm({ dob: RIGHT.dob }))),
    );
    expect(triesLeftIn(guesses)).toEqual([1, 2, 3, 4]);
    expect(await refusalOf(confirm(RIGHT))).toMatchObject({
      status: 423,
      retryAfter: expect.any(Number),
    });
    await MobileDiscoveredAttempts.updateMany({}, { lockedUntil: new Date(0) });
    const { link } = await confirm(RIGHT);
    expect((await confirm(RIGHT)).link).toEqual(link);
    await inviteEmployee(employee);
    expect((await accept(await mailedToken(employee.email), RIGHT, account)).link).toEqual(link);
    expect([
      await discoveredCandidates({ account }),
      await MobileDiscoveredAttempts.countDocuments(),
    ]).toEqual([[], 0]);
    await leaveLink({ account, linkId: link.id });
    expect(await discoveredCandidates({ account })).toHaveLength(1);
  });
});

describe("an employer", () => {
  test("goes active as Owner with a director's address, and waits for an admin with any other", async () => {
    await Companies.updateOne(
      { _id: company._id },
      { companyNo: "01234567", utrNumber: "1234567890" },
    );
    const { email = "" } = await hire({ jobTitle: "Director" });
    const other = await makeCompany({
      agentId: company.agentId,
      companyEmail: email,
      mobileSettings: { employerApp: true },
    });
    const related = await bureau.owner.call(
      "GET",
      ofCompany(`/contacts/related?email=${email.toUpperCase()}`),
    );
    expect(related.body.data.items).toMatchObject([{ companyId: other.id, selectable: true }]);
    const token = await inviteContact(email, "owner", { includeCompanyIds: [other.id] });
    expect((await resolveInvite(token))?.items.map(({ needs }) => needs)).toEqual([
      ["companyNo", "utr"],
      [],
    ]);
    expect(await refusalOf(accept(token, { companyNo: "" }))).toMatchObject({ remaining: 4 });
    expect(
      (await accept(token, { utr: "12345 67890" }, await makePhoneAccount({ email }))).item.state,
    ).toBe("linked");
    expect(
      (await accept(await inviteContact(newAddress(), "owner"), { companyNo: "01234567" })).item
        .state,
    ).toBe("pending_admin");
  });

  test("invited as Owner and then as Viewer becomes a Viewer; with no number on record, only by the invited address", async () => {
    const email = newAddress();
    await inviteContact(email, "owner");
    const token = await inviteContact(email, "viewer", {
      permissions: ["act.chat", "view.payments"],
    });
    expect(await refusalOf(accept(token, {}))).toMatchObject({
      status: 404,
      email: "p••••••@example.com",
    });
    const { link } = await accept(token, {}, await makePhoneAccount({ email }));
    expect(link).toMatchObject({
      role: "viewer",
      status: "active",
      permissions: ["view.payments", "act.chat"],
    });
  });

  test("invited as Owner, a Viewer becomes one in place, without a Viewer's keys, and stays one", async () => {
    const { email = "" } = await hire({ jobTitle: "Director" });
    const account = await makePhoneAccount({ email });
    const present = { companyId: company._id, accountId: account._id };
    const viewer = await makeLink({ ...present, role: "viewer", permissions: ["act.chat"] });
    const token = await inviteContact(email, "owner");
    expect(await resolveInvite(token)).toMatchObject({ items: [{ role: "owner" }] });
    const accepted = await accept(token, {}, account);
    expect(accepted).toMatchObject({
      item: { state: "linked" },
      link: { id: String(viewer._id), role: "owner", permissions: PERMISSION_KEYS },
    });
    const stored = await MobileLinks.findById(viewer._id).lean();
    expect([stored?.permissions, stored?.permissionsVersion]).toEqual([undefined, 1]);
    // The answer was lost, so the phone accepts again.
    expect(await accept(token, {}, account)).toEqual(accepted);
    const later = await accept(await inviteContact(email, "viewer"), {}, account);
    expect(later.link).toEqual(accepted.link);
  });

  test("who needs approval as Owner waits in one place, goes on as Viewer, and needs none once the record is corrected", async () => {
    const account = await makePhoneAccount();
    const { email = "" } = account;
    const present = { companyId: company._id, accountId: account._id };
    const viewer = await makeLink({ ...present, role: "viewer" });
    const states = async () =>
      (await MobileLinks.find(present).sort({ _id: 1 }).lean()).map(
        ({ role, status }) => `${role} ${status}`,
      );
    const token = await inviteContact(email, "owner");
    const waiting = await accept(token, {}, account);
    expect(waiting.item.state).toBe("pending_admin");
    expect(await accept(token, {}, account)).toEqual(waiting);
    expect((await accept(await inviteContact(email, "owner"), {}, account)).link).toEqual(
      waiting.link,
    );
    expect(await states()).toEqual(["viewer active", "owner pending_admin"]);

    await Companies.updateOne({ _id: company._id }, { companyEmail: email });
    const opened = await accept(await inviteContact(email, "owner"), {}, account);
    expect(opened).toMatchObject({ item: { state: "linked" }, link: { id: String(viewer._id) } });
    expect(await states()).toEqual(["owner active", "owner revoked"]);
  });

  test("invitation can be taken back for one company; the mail goes on for the others, and then opens nothing", async () => {
    const { email = "" } = await hire({ jobTitle: "Director" });
    const other = await makeCompany({
      agentId: company.agentId,
      companyEmail: email,
      mobileSettings: { employerApp: true },
    });
    const token = await inviteContact(email, "owner", { includeCompanyIds: [other.id] });
    const [first, second] = (await resolveInvite(token))?.items ?? [];
    const takeBack = async (item = first, person = bureau.owner) => {
      const { status, body } = await person.call(
        "DELETE",
        `/mobile-access/links/${item?.inviteId}`,
      );
      return `${status} ${body.code ?? ""}`.trim();
    };
    expect([
      await takeBack(first, bureau.ann),
      await takeBack(first, (await makeBureau(api)).owner),
    ]).toEqual(["403 MOBILE_FORBIDDEN", "404 MOBILE_NOT_FOUND"]);
    const endTransfer = await openTransferOf(company);
    expect(await takeBack()).toBe("409 MOBILE_LINKS_FROZEN");
    await endTransfer();

    expect([await takeBack(), await takeBack()]).toEqual(["200", "404 MOBILE_NOT_FOUND"]);
    expect((await bureau.owner.call("GET", ofCompany())).body.data.contacts).toEqual([]);
    const account = await makePhoneAccount({ email });
    const acceptIt = (item = first) =>
      acceptInviteItem({ account, token, inviteId: item?.inviteId, answers: {} });
    expect(await refusalOf(acceptIt())).toMatchObject({ code: "MOBILE_INVITE_INVALID" });
    expect((await resolveInvite(token))?.items).toEqual([second]);
    await acceptIt(second);
    // Whoever still sees it in the list learns that the person has access.
    expect(await takeBack(second)).toBe("409 MOBILE_INVITE_ACCEPTED");

    const single = await inviteContact(newAddress(), "viewer");
    await takeBack((await resolveInvite(single))?.items[0]);
    expect([await resolveInvite(single), await inviteTokenLive(single)]).toEqual([null, false]);
  });

  test.for([
    [
      "removed by the office",
      ({ _id }: MobileLink) => bureau.owner.call("DELETE", `/mobile-access/links/${String(_id)}`),
    ],
    [
      "who leaves",
      ({ _id, accountId }: MobileLink) =>
        leaveLink({ account: { _id: accountId }, linkId: String(_id) }),
    ],
    ["who deletes the account", ({ accountId }: MobileLink) => deleteAccount(String(accountId))],
  ] as const)(
    "%s takes along the own open invitations, but no repeated one of the office",
    async ([, end]) => {
      const owner = await makeLink({ companyId: company._id });
      const job = await makeLink({
        companyId: company._id,
        accountId: owner.accountId,
        employeeId: (await hire())._id,
      });
      const inviteViewer = async (email: string) => {
        const { token } = await createInviteGroup({
          agentId: company.agentId,
          kind: "employer",
          email,
          targets: [{ companyId: company._id, role: "viewer" }],
          createdBy: owner.accountId,
          createdByType: "owner",
        });
        return token;
      };
      const own = await inviteViewer(newAddress());
      const repeated = newAddress();
      await inviteViewer(repeated);
      const ofOffice = await inviteContact(repeated, "viewer");
      await leaveLink({ account: { _id: owner.accountId }, linkId: String(job._id) });
      expect(await resolveInvite(own)).not.toBeNull();

      await end(owner);
      expect(await resolveInvite(own)).toBeNull();
      // The request was under way when the access ended.
      const late = await inviteViewer(newAddress());
      expect(await refusalOf(accept(late, {}))).toMatchObject({ code: "MOBILE_INVITE_INVALID" });
      expect(await resolveInvite(ofOffice)).not.toBeNull();
    },
  );

  test("links can't change during a transfer", async () => {
    const account = await makePhoneAccount();
    const token = await inviteContact(account.email ?? "", "viewer");
    const viewer = await makeLink({ companyId: company._id, role: "viewer" });
    const linkPath = `/mobile-access/links/${String(viewer._id)}`;
    await openTransferOf(company);
    const refusals = [
      await refusalOf(accept(token, {}, account)),
      await refusalOf(
        leaveLink({ account: { _id: viewer.accountId }, linkId: String(viewer._id) }),
      ),
      (
        await bureau.owner.call("POST", ofCompany("/contacts/invite"), {
          email: newAddress(),
          role: "owner",
        })
      ).body,
      (await bureau.owner.call("PUT", `${linkPath}/permissions`, { permissions: [] })).body,
      (await bureau.owner.call("DELETE", linkPath)).body,
    ];
    expect(new Set(refusals.map(({ code }) => code))).toEqual(new Set(["MOBILE_LINKS_FROZEN"]));
  });

  test("a Viewer's keys change once for each version, and only by the account owner", async () => {
    const viewer = await makeLink({ companyId: company._id, role: "viewer" });
    const linkPath = `/mobile-access/links/${String(viewer._id)}`;
    const change = (body: object, person = bureau.owner) =>
      person.call("PUT", `${linkPath}/permissions`, body);
    const ownerOnly = [
      await change({ permissions: [] }, bureau.ann),
      await bureau.ann.call("DELETE", linkPath),
      await bureau.ann.call("PUT", ofCompany("/settings"), {}),
      await bureau.ben.call("GET", ofCompany()),
      await (await makeBureau(api)).owner.call("DELETE", linkPath),
    ];
    expect(ownerOnly.map(({ status }) => status)).toEqual([404, 403, 403, 404, 404]);
    expect((await change({ permissions: ["transfer_start"] })).body).toMatchObject({
      code: "MOBILE_PERMISSION_UNKNOWN",
      key: "transfer_start",
    });

    const both = await Promise.all(
      [1, 2].map(() => change({ permissions: ["act.chat"], expectedVersion: 0 })),
    );
    expect(both.find(({ status }) => status === 409)?.body).toMatchObject({
      code: "MOBILE_PERMISSIONS_STALE",
      permissionsVersion: 1,
    });
    expect(await MobileLinks.findById(viewer._id).lean()).toMatchObject({
      permissions: ["act.chat"],
      permissionsVersion: 1,
    });
    await expect.poll(() => notifiedTypes(viewer)).toEqual(["permissions_updated"]);
    await expect
      .poll(() => auditRowsOf(String(viewer._id)))
      .toMatchObject([{ meta: { by: "agent", version: 1 } }]);
  });
});
