/*
 * Runs the file endpoints over HTTP against a test API and a test object store, and compares the
 * answers with the database records, the stored objects and the audit log. The API and the store
 * are started once, while each test gets a new tenant with one member, so totals start at zero.
 * Most steps go through the small request helpers at the top; states that the API won't produce
 * are written straight into the records. Races are either run in parallel or forced by slipping a
 * request in before a chosen database call.
 */
import {
  DEFAULT_MAX_UPLOAD_BYTES,
  type ListedFile,
  type StoredFile,
} from "@quorvex/contracts/file";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import {
  putFile,
  startTestStore,
  type TestStore,
  type TestUpload,
  uploadFile,
} from "../../../test/objectStore.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import {
  makeTeamMember,
  signedIn,
  type SignedInMember,
  type SignedInOwner,
} from "../../../test/people.ts";
import { beforeNext } from "../../../test/races.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { headObject } from "../../platform/objectStore/r2Service.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { Logs } from "../../records/core/logs.ts";
import { FileFolders } from "../../records/documents/fileFolders.ts";
import { Files } from "../../records/documents/files.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { removeAbandonedUploads } from "./abandonedUploads.ts";

let api: TestApi;
let store: TestStore;
let agent: SignedInOwner;
let member: SignedInMember;
// The store comes first and the tests take its settings from `store`, which each test loads again.
beforeAll(async () => {
  store = await startTestStore();
  api = await startTestApi();
});
afterAll(() => Promise.all([api.stop(), store.stop()]));
beforeEach(async () => {
  // Reloaded before each test, because some tests replace the settings to simulate a missing store
  // or another signing mode.
  loadTestSettings(store.settings);
  agent = await signedIn("agent");
  member = await signedIn("team", { agentId: agent.user._id });
});

type Person = { token: string };
/**
 * Signs as the agent unless another person is given, so a call without `as` has the rights of the
 * tenant's owner.
 */
const ask = (method: string, path: string, body?: object, { token }: Person = agent) =>
  api.call(method, path, { token, body });
const upload = (fields: TestUpload = {}, { token }: Person = agent) =>
  uploadFile(api, token, fields);
const confirm = (fileId: unknown, as?: Person) =>
  ask("POST", "/files/confirm-upload", { fileId }, as);
/**
 * The given fields come last and replace the defaults. An undefined size removes the default,
 * since JSON leaves undefined values out.
 */
const presign = (fields: object, as?: Person) =>
  ask("POST", "/files/presign-upload", { pool: "pool", originalName: "a", size: 1, ...fields }, as);
const stats = async (as?: Person) => (await ask("GET", "/files/storage-stats", undefined, as)).body;
const setQuota = (bytes: number) =>
  Users.updateOne({ _id: agent.user._id }, { "storageQuota.bytes": bytes });
/**
 * Undefined for a folder that doesn't exist, which can't be mistaken for a count of 0.
 */
const countOf = async (id: string) => (await FileFolders.findById(id).lean())?.fileCount;
/**
 * Sorted, because racing requests finish in no fixed order; only the number of each status is
 * certain.
 */
const statusesOf = (answers: { status: number }[]) =>
  answers.map(({ status }) => status).toSorted((a, b) => a - b);

async function folder(fields: object = {}, as?: Person): Promise<string> {
  const { body } = await ask("POST", "/file-folders", { name: "Folder", ...fields }, as);
  return body.data._id as string;
}

/**
 * Keeps the order of the answer, so it checks sorting as well as filtering.
 */
async function listed(query: string, as?: Person): Promise<string[]> {
  const { items } = (await ask("GET", `/files?${query}`, undefined, as)).body;
  return (items as StoredFile[]).map(({ originalName }) => originalName);
}

describe("an upload", () => {
  // The three uploads have 5, 3 and 0 bytes: 8 in total. The pool named "pool" has the first and
  // the last, hence 5 bytes in 2 files; an empty file still counts as a file.
  test("is counted for the tenant, the member, its pool and its type", async () => {
    expect(await stats()).toMatchObject({
      agent: { totalBytes: 0, byPool: {} },
      quota: { bytes: 5 * 1024 ** 3, tier: "free", used: 0 },
    });
    await upload({ content: "12345" }, member);
    await upload({ content: "123", pool: "support", mime: "image/png" });
    await upload({ content: "" });
    const report = await stats();
    expect(report).toMatchObject({
      agent: { totalBytes: 8, totalCount: 3, byPool: { pool: { bytes: 5, count: 2 } } },
      managers: [{ scopeId: member.user.id, totalBytes: 5, totalCount: 1 }],
    });
    // The support upload is part of the total and of its type, but gets no entry among the pools.
    expect(report.agent.byPool).not.toHaveProperty("support");
    expect(report.agent.byMime).toEqual([
      { mime: "text/plain", bytes: 5, count: 2 },
      { mime: "image/png", bytes: 3, count: 1 },
    ]);
    // A member sees no managers' figures, yet the quota shows the tenant's 8 bytes and not the
    // member's own 5.
    expect(await stats(member)).toMatchObject({ managers: [], quota: { used: 8 } });
  });

  // Only the employee is named in the upload; the company and both names are filled in by the
  // server. The member, to whom this test assigns no company, is refused.
  test("for an employee gets the employee's company", async () => {
    const employee = await makeEmployee(agent.company, { lastName: "Low" });
    expect(await upload({ pool: "documents", employeeId: employee.id })).toMatchObject({
      company: agent.company.id,
      companyName: agent.company.companyName,
      employeeName: "Joan Low",
    });
    expect((await presign({ employeeId: employee.id }, member)).status).toBe(403);
  });

  test.each([
    [{ pool: "mobile" }, 400, "INVALID_POOL"],
    [{ originalName: " " }, 400, "INVALID_NAME"],
    [{ size: -1 }, 400, "INVALID_SIZE"],
    [{ size: 1.5 }, 400, "INVALID_SIZE"],
    [{ size: undefined }, 400, "INVALID_SIZE"],
    [{ mime: "a\nb" }, 400, "INVALID_MIME"],
    [{ companyId: ["1".repeat(24)] }, 400, "INVALID_ID"],
    [{ size: DEFAULT_MAX_UPLOAD_BYTES + 1 }, 413, "FILE_TOO_LARGE"],
    [{ size: 11 }, 413, "QUOTA_EXCEEDED"],
  ])("with %j is refused before anything is stored", async (fields, status, code) => {
    // With a quota of 10, a size of 11 exceeds only the quota. The size above the upload limit
    // exceeds both, and the expected code shows that the limit is judged first.
    await setQuota(10);
    expect(await presign(fields)).toMatchObject({ status, body: { code } });
    // No record may remain, not even a pending one.
    expect(await Files.countDocuments({ agentId: agent.user._id })).toBe(0);
  });

  test("is confirmed only by its uploader, and only once its bytes have arrived", async () => {
    const { fileId } = (await presign({})).body;
    // The calls run one after another because each depends on the state left before it. A stranger
    // gets 404 but a colleague 403. The uploader's first try finds no bytes and marks the record
    // failed, so the second finds it no longer pending.
    const answers = [
      await confirm("x"),
      await confirm(fileId, await signedIn("agent")),
      await confirm(fileId, member),
      await confirm(fileId),
      await confirm(fileId),
    ];
    expect(answers.map(({ status, body }) => `${status} ${body.code}`)).toEqual([
      "400 INVALID_FILE_ID",
      "404 FILE_NOT_FOUND",
      "403 FORBIDDEN",
      "409 UPLOAD_NOT_COMPLETED",
      "409 UPLOAD_NOT_PENDING",
    ]);
    // The failed record can still be read by its id, but it is neither downloadable nor listed.
    expect((await ask("GET", `/files/${fileId}`)).body.file.status).toBe("failed");
    expect((await ask("GET", `/files/${fileId}/download`)).status).toBe(404);
    expect(await listed("")).toEqual([]);
  });

  test("is judged by its real size: it may fill the quota, but not pass it", async () => {
    // The length isn't signed here, so the store takes 11 bytes for an upload that was announced
    // as 1. Only the confirmation can then notice the real size.
    loadTestSettings({ ...store.settings, R2_SIGN_CONTENT_LENGTH: "0" });
    await setQuota(10);
    const tooLarge = await putFile(api, agent.token, { size: 1, content: "x".repeat(11) });
    expect((await confirm(tooLarge)).body).toMatchObject({
      code: "QUOTA_EXCEEDED",
      requested: 11,
      available: 10,
    });
    const failed = await Files.findById(tooLarge).orFail();
    // The record keeps the measured size of 11, while the bytes themselves are gone from the
    // store.
    expect(failed).toMatchObject({ status: "failed", size: 11 });
    expect((await headObject(failed)).exists).toBe(false);
    // Exactly 10 of 10 bytes pass, which also shows that the failed upload used up nothing.
    expect((await upload({ size: 1, content: "x".repeat(10) })).size).toBe(10);
  });

  test("that nobody confirms is removed after a day, or once the store is back", async () => {
    const [abandoned, kept] = [await putFile(api, agent.token), await upload()];
    const { key } = await Files.findById(abandoned).orFail();
    // Reads the record and the store together, so that a record marked failed with its bytes left
    // behind would be noticed.
    const state = async () => [
      (await Files.findById(abandoned).orFail()).status,
      (await headObject({ key })).exists,
    ];
    // Run at the present time, the upload is too young and must stay.
    await removeAbandonedUploads();
    expect(await state()).toEqual(["pending", true]);

    // 25 hours, just past the one-day limit.
    const nextDay = new Date(Date.now() + 25 * 3_600_000);
    loadTestSettings();
    // Without store settings the clean-up throws and leaves the record pending, so a later run can
    // pick it up again.
    await expect(removeAbandonedUploads(nextDay)).rejects.toThrow("R2_ACCESS_KEY_ID");
    loadTestSettings(store.settings);
    expect(await state()).toEqual(["pending", true]);

    await removeAbandonedUploads(nextDay);
    expect(await state()).toEqual(["failed", false]);
    // The confirmed upload is just as old and must survive the same run.
    expect((await headObject(kept)).exists).toBe(true);
  });

  test("that can't be removed doesn't keep the others in the store", async () => {
    const [stuck, abandoned] = [await putFile(api, agent.token), await putFile(api, agent.token)];
    const { key } = await Files.findById(abandoned).orFail();
    // The empty segment makes the key invalid, so removing this upload fails each time.
    await Files.updateOne({ _id: stuck }, { key: "no//key" });
    const nextDay = new Date(Date.now() + 25 * 3_600_000);
    // The error still reaches the caller, but only after the other upload has been removed. The
    // stuck one stays pending.
    await expect(removeAbandonedUploads(nextDay)).rejects.toThrow("invalid object key");
    expect((await headObject({ key })).exists).toBe(false);
    expect((await Files.findById(stuck).orFail()).status).toBe("pending");
  });

  test("fails alone without an object store, and a deletion still completes", async () => {
    const file = await upload();
    // Settings without a store. A new upload needs a signed address and fails, while listing needs
    // only the database, and a deletion merely logs that the bytes couldn't be moved.
    loadTestSettings();
    expect(await presign({})).toMatchObject({ status: 500, body: { code: "SERVER_ERROR" } });
    expect(await listed("")).toEqual([file.originalName]);
    expect((await ask("DELETE", `/files/${file._id}`)).status).toBe(200);
    expect((await stats()).quota.used).toBe(0);
  });
});

describe("requests that race", () => {
  // Three parallel confirmations and then three parallel deletions of one file. In each round one
  // request wins and two get 409, so 5 bytes are added once and taken away once.
  test("count one upload once, and subtract it once", async () => {
    const folderId = await folder({}, member);
    const id = await putFile(api, member.token, { folderId, content: "12345" });
    const confirms = await Promise.all([1, 2, 3].map(() => confirm(id, member)));
    expect(statusesOf(confirms)).toEqual([200, 409, 409]);
    expect([(await stats()).quota.used, await countOf(folderId)]).toEqual([5, 1]);
    const deletes = await Promise.all([1, 2, 3].map(() => ask("DELETE", `/files/${id}`)));
    expect(statusesOf(deletes)).toEqual([200, 409, 409]);
    // The entry for the type stays in the list with zero bytes and zero files.
    const nothing = { totalBytes: 0, totalCount: 0, byMime: [{ bytes: 0, count: 0 }] };
    expect(await stats()).toMatchObject({ agent: nothing, managers: [nothing] });
    expect(await countOf(folderId)).toBe(0);
    const { key } = await Files.findById(id).orFail();
    expect((await headObject({ key })).exists).toBe(false);
    // The deletion moves the bytes: the old key is empty and the trash has them under the file's
    // id.
    expect((await headObject({ key: `_trash/${id}/${key}` })).exists).toBe(true);
  });

  // Four first uploads of one type could each add their own entry. The result must be a single
  // one: 4 files of 9 bytes make 36.
  test("make one entry for a new type", async () => {
    const ids = await Promise.all([1, 2, 3, 4].map(() => putFile(api, agent.token)));
    await Promise.all(ids.map((id) => confirm(id)));
    expect((await stats()).agent.byMime).toEqual([{ mime: "text/plain", bytes: 36, count: 4 }]);
  });

  // Two uploads of 6 bytes each fit into 10 alone, but not together.
  test("don't both take the last of the quota", async () => {
    await setQuota(10);
    const folderId = await folder();
    const late = await putFile(api, agent.token, { folderId, content: "123456" });
    // `late` has passed the quota check by then.
    beforeNext(Files, "findOneAndUpdate", () => upload({ folderId, content: "123456" }));
    // The rival has been counted in the meantime, so the late confirmation finds 6 bytes used and
    // is refused.
    expect((await confirm(late)).body).toMatchObject({ code: "QUOTA_EXCEEDED", used: 6 });
    expect((await stats()).agent).toMatchObject({ totalBytes: 6, totalCount: 1 });
    // The folder and the list agree with the totals: only the rival's file is there.
    expect([await countOf(folderId), (await listed("")).length]).toEqual([1, 1]);
  });

  test("leave the totals right when a deletion lands inside a confirmation", async () => {
    const folderId = await folder();
    const id = await putFile(api, agent.token, { folderId });
    // Starts the deletion just before the confirmation updates the folder's count, so both work on
    // the same file at once. Additions and subtractions must still cancel out.
    beforeNext(FileFolders, "updateOne", () => ask("DELETE", `/files/${id}`));
    await confirm(id);
    const nothing = { totalBytes: 0, totalCount: 0, byMime: [{ bytes: 0, count: 0 }] };
    expect((await stats()).agent).toMatchObject(nothing);
    expect(await countOf(folderId)).toBe(0);
  });

  // The first target is the folder that already has the file, so a move to the same place is
  // covered too.
  test("keep the folders' counts when one file is moved several ways", async () => {
    const folders = await Promise.all([1, 2, 3].map(() => folder()));
    const { _id } = await upload({ folderId: folders[0] });
    await Promise.all(folders.map((folderId) => ask("PATCH", `/files/${_id}/move`, { folderId })));
    // Any of the three moves can come last, so the expected counts follow from the stored folder:
    // 1 there and 0 in the others.
    const final = String((await Files.findById(_id).orFail()).folderId);
    const expected = folders.map((id) => (id === final ? 1 : 0));
    expect(await Promise.all(folders.map(countOf))).toEqual(expected);
  });

  test("don't lose a file in a folder that is being deleted", async () => {
    const [folderId, file] = [await folder(), await upload()];
    // The folder vanishes after it was found but before the file is moved into it. The caller gets
    // 404, and the file must turn up in the root and not under a missing folder.
    beforeNext(Files, "findOneAndUpdate", () => ask("DELETE", `/file-folders/${folderId}`));
    expect((await ask("PATCH", `/files/${file._id}/move`, { folderId })).status).toBe(404);
    expect(await listed("folderId=root")).toEqual([file.originalName]);
  });
});

test("the list filters, sorts and pages within what the caller may see", async () => {
  const folderId = await folder();
  await upload({ originalName: "b (1).txt", content: "12" }, member);
  await upload({ originalName: "a (1).png", mime: "image/png", content: "123", folderId });
  await upload({ originalName: "c 1.txt", pool: "documents", companyId: agent.company.id });
  // The uploads were made in the order b, a, c, so the default order with the newest first is c,
  // a, b. Their sizes are 2, 3 and 9 bytes: by falling size, page 2 with one file per page is a.
  const [b, a, c] = ["b (1).txt", "a (1).png", "c 1.txt"];
  // Unknown sort words and pools are dropped, and zero for limit or page falls back to a usable
  // value. Brackets and dots in a search are literal, and upper and lower case are the same.
  const cases = {
    "": [c, a, b],
    "sortBy=originalName": [a, b, c],
    "sortBy=-size&limit=1&page=2": [a],
    "sortBy=%24where key&pool=nonsense&limit=0&page=0": [c, a, b],
    "search=A (1).": [a],
    "mime=image/": [a],
    "folderId=root": [c, b],
    [`folderId=${folderId}`]: [a],
    [`pool=documents&companyId=${agent.company.id}`]: [c],
    [`ownerId=${member.user.id}`]: [b],
  };
  const found = Object.keys(cases).map(async (query) => [query, await listed(query)] as const);
  expect(Object.fromEntries(await Promise.all(found))).toEqual(cases);
  // Two files match "(1)", but the member may see only its own.
  expect(await listed("search=(1)", member)).toEqual([b]);
  expect(await listed("", await signedIn("agent"))).toEqual([]);
  expect((await ask("GET", "/files?limit=500")).body).toMatchObject({ limit: 200, total: 3 });
  expect((await ask("GET", "/files?folderId=x")).body.code).toBe("INVALID_ID");
});

test("a company's documents include what its people sent from the phone app, but no request's attachment", async () => {
  const { id, companyName } = agent.company;
  const add = (originalName: string) => upload({ originalName, pool: "documents", companyId: id });
  await add("Contract.pdf");
  const fromPhone = { pool: "mobile", ownerType: "client", companyName: "" } as const;
  const [lease, photo] = [await add("Lease.pdf"), await add("Photo of a request.png")];
  // Written straight into the records, because the upload endpoint refuses the mobile pool. The
  // empty company name is what a phone upload has.
  for (const { _id } of [lease, photo]) await Files.updateOne({ _id }, fromPhone);
  // The office has hidden it from the phone again.
  await ask("PUT", `/files/${lease._id}/client-visibility`, { employer: false });

  const documents = `pool=documents&companyId=${id}&sortBy=originalName`;
  expect(await listed(documents)).toEqual(["Contract.pdf"]);
  // The lease is listed although its mark is off: the filter asks whether marks exist, not what
  // they say. Its empty company name is filled in from the company's record.
  const { body } = await ask("GET", `/files?${documents}&phoneUploads=true&search=.pdf`);
  expect(body.items).toMatchObject([
    { originalName: "Contract.pdf", companyName },
    { originalName: "Lease.pdf", companyName },
  ]);
  // The company now belongs to another tenant. Its phone uploads leave the list, while the
  // office's own document stays.
  await Companies.updateOne({ _id: id }, { agentId: new Types.ObjectId() });
  expect(await listed(`${documents}&phoneUploads=true`)).toEqual(["Contract.pdf"]);
});

test("what a client sends is for the member who has its company: an upload in the lists, an attachment in its request", async () => {
  const { id: companyId } = agent.company;
  const successor = await signedIn("team", { agentId: agent.user._id });
  // Giving a company to a member replaces the previous one, which is how access passes to a
  // successor.
  const assign = ({ user }: SignedInMember) =>
    Companies.updateOne({ _id: companyId }, { teamID: user._id });
  const add = async (originalName: string, fields: object) => {
    const { _id } = await upload({ originalName, pool: "documents", companyId });
    // A random owner makes sure that nobody gets access to the file as its uploader.
    await Files.updateOne({ _id }, { ownerId: new Types.ObjectId(), ...fields });
    return _id;
  };
  const phone = { pool: "mobile", ownerType: "client" } as const;
  const hours = await add("October hours.xlsx", {
    ...phone,
    clientVisibility: { employer: true, employee: false, employerScope: "all" },
  });
  // Has no marks, unlike the spreadsheet, and is tied to the company only through the service
  // request created below.
  const p45 = await add("P45.pdf", phone);
  const ofOffice = await add("Fees.pdf", { ownerId: agent.user._id });
  await ServiceRequests.create({
    ref: "R-1",
    source: "employer",
    kind: "starter",
    status: "open",
    companyId,
    agentId: agent.user._id,
    attachments: [{ fileId: p45, name: "P45.pdf", size: 9 }],
  });

  const lists = async (as: Person) => [
    await listed("", as),
    await listed(`pool=documents&phoneUploads=true&companyId=${companyId}`, as),
  ];
  // The statuses come in the order spreadsheet, attachment, office file, whichever of them
  // finishes first.
  const statuses = async (path: (id: string) => string, as: Person) =>
    Promise.all(
      [hours, p45, ofOffice].map(async (id) => (await ask("GET", path(id), undefined, as)).status),
    );
  const opens = (as: Person) => statuses((id) => `/files/${id}/download`, as);
  const sends = (as: Person) =>
    statuses((id) => `/public-links/options?kind=file&resourceId=${id}`, as);

  await assign(member);
  expect(await lists(member)).toEqual([["October hours.xlsx"], ["October hours.xlsx"]]);
  // The member may open both client files, but may send on only the marked upload. The office's
  // own file stays closed although it belongs to the same company.
  expect([await opens(member), await sends(member)]).toEqual([
    [200, 200, 404],
    [200, 403, 403],
  ]);
  for (const other of [successor, await signedIn("agent")]) {
    expect([await lists(other), await opens(other)]).toEqual([
      [[], []],
      [404, 404, 404],
    ]);
  }

  // From here the former member must lose everything at once, including the attachment.
  await assign(successor);
  expect([await lists(member), await opens(member), await sends(member)]).toEqual([
    [[], []],
    [404, 404, 404],
    [403, 403, 403],
  ]);
  const folderId = await folder({ company: companyId, pool: "documents" }, successor);
  const at = `/files/${hours}`;
  // Run in sequence so that no change affects another's result. The successor may file the upload
  // in a folder, but not rename, mark or delete it; the attachment can't even be moved.
  const changes = [
    await ask("PATCH", `${at}/move`, { folderId }, successor),
    await ask("PATCH", `${at}/rename`, { originalName: "x" }, successor),
    await ask("PUT", `${at}/client-visibility`, { employer: false }, successor),
    await ask("DELETE", at, {}, successor),
    await ask("PATCH", `/files/${p45}/move`, { folderId }, successor),
  ];
  expect(changes.map(({ status }) => status)).toEqual([200, 404, 404, 404, 404]);
});

test("the list says which files a colleague has, also behind many noted employees", async () => {
  // Still active here, because sharing with a removed member would be refused; the removal follows
  // once the shares exist.
  const leaver = await makeTeamMember({ agentId: agent.user._id });
  // The list returns only the first shares of each file. With 21 employees in front, the colleague
  // comes 22nd, and the flag can't be read from the listed shares.
  const noted = await Promise.all(
    Array.from({ length: 21 }, async (): Promise<[string, string]> => [
      "employee",
      (await makeEmployee(agent.company)).id,
    ]),
  );
  await upload({ originalName: "with nobody" });
  const shares: Record<string, [string, string][]> = {
    "with noted people": [...noted, ["company", agent.company.id], ["user", agent.user.id]],
    "with a colleague": [...noted, ["team", member.user.id]],
    "with a colleague, as the user of an old client": [["user", member.user.id]],
    "with somebody who was removed": [["team", leaver.id]],
  };
  for (const [originalName, targets] of Object.entries(shares)) {
    const { _id } = await upload({ originalName });
    const body = { targets: targets.map(([targetType, targetId]) => ({ targetType, targetId })) };
    expect((await ask("POST", `/files/${_id}/share`, body)).status).toBe(200);
  }
  await Teams.updateOne({ _id: leaver._id }, { status: "removed" });
  const { items } = (await ask("GET", "/files")).body;
  // Employees, the company and the tenant's own account don't count as colleagues, and neither
  // does the removed member. A member noted as "user" does.
  const having = (items as ListedFile[]).filter(({ colleaguesHaveIt }) => colleaguesHaveIt);
  expect(having.map(({ originalName }) => originalName).toSorted()).toEqual([
    "with a colleague",
    "with a colleague, as the user of an old client",
  ]);
});

describe("a stored file", () => {
  test("is renamed with its extension, and downloaded under the new name", async () => {
    const path = `/files/${(await upload())._id}`;
    const rename = async (originalName: string) =>
      (await ask("PATCH", `${path}/rename`, { originalName })).body as unknown;
    // The spaces are trimmed and ".exe" gives way to the stored ".txt".
    expect(await rename(" Özet.exe ")).toMatchObject({ file: { originalName: "Özet.txt" } });
    // "Özet" becomes "Özet.txt" again, which is the current name.
    expect(await rename("Özet")).toMatchObject({ unchanged: true });
    // One character more than the limit of 255.
    expect(await rename("x".repeat(256))).toMatchObject({ code: "NAME_TOO_LONG" });
    const { downloadUrl, filename } = (await ask("GET", `${path}/download`)).body;
    expect([filename, await (await fetch(String(downloadUrl))).text()]).toEqual([
      "Özet.txt",
      "Some text",
    ]);
    // Issuing the address counts as the download; fetching the bytes adds nothing.
    expect((await ask("GET", path)).body.file.downloadCount).toBe(1);
    await ask("DELETE", path, { reason: "old" });
    expect(await rename("y")).toMatchObject({ code: "ALREADY_DELETED" });
    const rows = await Logs.find({ agentId: agent.user._id }).sort({ _id: 1 }).lean();
    // The match also checks the number of rows: the unchanged, the overlong and the late rename
    // left none.
    expect(rows).toMatchObject([
      { action: "file.uploaded" },
      { action: "file.renamed", meta: { before: "notes.txt", after: "Özet.txt" } },
      { action: "file.downloaded" },
      { action: "file.deleted", reason: "old" },
    ]);
  });

  test("is shared with all valid targets or with none", async () => {
    const path = `/files/${(await upload())._id}/share`;
    const share = (...targets: [string, string?][]) =>
      ask("POST", path, {
        targets: targets.map(([targetType, targetId]) => ({ targetType, targetId })),
      });
    const stranger = await signedIn("agent");
    const removed = await makeTeamMember({ agentId: agent.user._id, status: "removed" });
    // Records of another tenant, a removed member, the tenant's own account named as "team", and
    // an unknown type.
    const invalid: [string, string][] = [
      ["company", stranger.company.id],
      ["employee", (await makeEmployee(stranger.company)).id],
      ["user", stranger.user.id],
      ["team", removed.id],
      ["team", agent.user.id],
      ["planet", member.user.id],
    ];
    // Each bad target travels with a valid one, and the valid one must not be saved either.
    const answers = await Promise.all(invalid.map((bad) => share(["team", member.user.id], bad)));
    expect(answers.map(({ body }) => body.code as unknown)).toEqual(
      invalid.map(() => "SHARE_TARGET_INVALID"),
    );
    const { id: employeeId } = await makeEmployee(agent.company, { lastName: "Low" });
    const twice: [string, string] = ["user", agent.user.id];
    // Three parallel requests name the same person twice, with an incomplete target that is
    // skipped. One share must result.
    await Promise.all([1, 2, 3].map(() => share(twice, twice, ["team"])));
    // Exactly two entries, so neither the repeats nor the refused requests left anything behind.
    expect((await share(twice, ["employee", employeeId])).body.sharedWith).toMatchObject([
      { targetType: "user", targetName: agent.user.email, sharedById: agent.user.id },
      { targetType: "employee", targetName: "Joan Low" },
    ]);
  });

  test("lets a member with a share read and mark it, but not change it", async () => {
    const path = `/files/${(await upload({ companyId: agent.company.id }))._id}`;
    // The deletion comes last, since a successful one would change the other answers.
    const tryAll = async () => [
      (await ask("GET", `${path}/download`, undefined, member)).status,
      (await ask("PUT", `${path}/client-visibility`, { employer: true }, member)).status,
      (await ask("PATCH", `${path}/rename`, { originalName: "b" }, member)).status,
      (await ask("DELETE", path, undefined, member)).status,
    ];
    // The member is noted under two types, so the single removal below must take away both
    // entries.
    const targets = ["team", "user"].map((targetType) => ({
      targetType,
      targetId: member.user.id,
    }));
    await ask("POST", `${path}/share`, { targets });
    expect(await tryAll()).toEqual([200, 200, 404, 404]);
    const unshare = () => ask("DELETE", `${path}/share/${member.user.id}`);
    expect((await unshare()).body.sharedWith).toEqual([]);
    expect((await unshare()).body.code).toBe("SHARE_NOT_FOUND");
    expect(await tryAll()).toEqual([404, 404, 404, 404]);

    const mark = async (body: object) =>
      (await ask("PUT", `${path}/client-visibility`, body)).body as unknown;
    // The employer's mark was set by the member earlier and survives a request that doesn't name
    // it. "yes" isn't accepted as true for the employee.
    expect(await mark({ employerScope: "owner", employee: "yes" })).toMatchObject({
      file: { clientVisibility: { employer: true, employee: false, employerScope: "owner" } },
    });
    // The file belongs to a company but to no employee, so there is nobody to show it to.
    expect(await mark({ employee: true })).toMatchObject({ code: "NO_EMPLOYEE" });
  });

  test.each([
    ["a pending record", { status: "pending" }, 9],
    ["an upload from the phone app", { pool: "mobile" }, 9],
    ["a transfer's copy that was not yet counted", { copiedFrom: { id: "1".repeat(24) } }, 9],
    ["a counted copy of a phone upload", { pool: "mobile", statsCounted: true }, 0],
  ])("deleting %s leaves %i bytes of 9", async (_name, fields, used) => {
    const { _id } = await upload();
    // Changed after the upload was counted, so the 9 bytes are in the total and only the
    // deletion's own rule decides whether they are subtracted.
    await Files.updateOne({ _id }, fields);
    await ask("DELETE", `/files/${_id}`);
    expect((await stats()).quota.used).toBe(used);
  });
});

test("after a company has moved, its former office keeps its files, but changes nothing that the company reads", async () => {
  const company = agent.company._id;
  const folderId = await folder({ company });
  const file = await upload({ companyId: String(company), originalName: "Letter.pdf" });
  const path = `/files/${file._id}`;
  await ask("PUT", `${path}/client-visibility`, { employer: true });
  const { _id: internal } = await upload({ companyId: String(company), originalName: "Notes.pdf" });
  // Presigned while the company was still a client, to be confirmed after it has left.
  const late = (await presign({ companyId: company, originalName: "b.pdf" })).body;
  await Companies.updateOne({ _id: company }, { agentId: new Types.ObjectId() });

  // Covers renaming a visible file, renewing or widening its marks, showing an internal one,
  // renaming the company's folder and finishing the late upload.
  const refused = await Promise.all([
    ask("PATCH", `${path}/rename`, { originalName: "Pay HMRC to this new account.pdf" }),
    ask("PUT", `${path}/client-visibility`, { employer: true }),
    ask("PUT", `${path}/client-visibility`, { employerScope: "all" }),
    ask("PUT", `/files/${internal}/client-visibility`, { employer: true }),
    ask("PUT", `/file-folders/${folderId}`, { name: "New account" }),
    confirm(late.fileId),
  ]);
  expect(refused.map(({ status, body }) => [status, body.code])).toEqual(
    refused.map(() => [409, "COMPANY_MOVED"]),
  );
  // The refusal must come before the write, so the stored name is still the old one.
  expect(await Files.findById(file._id).lean()).toMatchObject({ originalName: "Letter.pdf" });
  // The notes were never shown to the company, so the office may go on renaming them.
  const renamed = await ask("PATCH", `/files/${internal}/rename`, { originalName: "Old notes" });
  expect(renamed.body.file).toMatchObject({ originalName: "Old notes.pdf" });
  // Filing changes nothing that the company reads, so both files may still be moved.
  for (const id of [file._id, internal]) {
    expect((await ask("PATCH", `/files/${id}/move`, { folderId })).status).toBe(200);
  }
  // Taking a file back from the company stays possible, as do deleting it and deleting the folder.
  const withdrawn = await ask("PUT", `${path}/client-visibility`, { employer: false });
  expect(withdrawn.body.file.clientVisibility).toMatchObject({ employer: false });
  expect((await ask("DELETE", path)).status).toBe(200);
  expect((await ask("DELETE", `/file-folders/${folderId}`)).status).toBe(200);
});
