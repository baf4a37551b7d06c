/*
 * Exercises the folder routes, and the file routes that touch folders, over a test API backed by a
 * test object store. Both servers are shared by the whole run, while an agent and a team member of
 * that agent are signed in before each test. Requests go out as the agent unless a test passes
 * another person. Results are mostly read from the answers, with the database consulted for audit
 * rows and file counts.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { putFile, startTestStore, type TestStore, uploadFile } from "../../../test/objectStore.ts";
import { signedIn, type SignedInMember, type SignedInOwner } from "../../../test/people.ts";
import { Logs } from "../../records/core/logs.ts";
import { FileFolders } from "../../records/documents/fileFolders.ts";

let api: TestApi;
let store: TestStore;
let agent: SignedInOwner;
let member: SignedInMember;
beforeAll(async () => {
  // The store has to be up first, since the API is started with its settings.
  store = await startTestStore();
  api = await startTestApi(store.settings);
});
afterAll(() => Promise.all([api.stop(), store.stop()]));
beforeEach(async () => {
  agent = await signedIn("agent");
  member = await signedIn("team", { agentId: agent.user._id });
});

type Person = { token: string };
/**
 * The default token is looked up at each call, so it belongs to the agent signed in for the
 * current test.
 */
const ask = (method: string, path: string, body?: object, { token }: Person = agent) =>
  api.call(method, path, { token, body });
const level = async (query: string, as?: Person) =>
  (await ask("GET", `/file-folders?${query}`, undefined, as)).body.data as unknown;
/**
 * Reads the stored counter directly, so the test sees what moving a file wrote and not what a
 * route reports.
 */
const countOf = async (id: string) => (await FileFolders.findById(id).lean())?.fileCount;

/**
 * Doesn't check the status. A refused creation carries no folder, so it shows up here as a failure
 * to read _id.
 */
async function folder(fields: object = {}, as?: Person): Promise<string> {
  const { body } = await ask("POST", "/file-folders", { name: "Folder", ...fields }, as);
  return body.data._id as string;
}

test("folders are listed by level, and a sub-folder takes its parent's company", async () => {
  const company = agent.company.id;
  const top = await folder({ name: "Q1", company });
  await folder({ name: "2025", company });
  // Sends the member's company on purpose: the folder must still land in the parent's company, or
  // the next lookups under that company would miss it.
  const inner = await folder({ name: "Inner", parentId: top, company: member.company.id });
  // "2025" was created after "Q1" but comes first, which proves the sorting by name.
  expect(await level(`company=${company}`)).toMatchObject({
    folders: [
      { name: "2025", subfolderCount: 0, color: "blue" },
      { name: "Q1", subfolderCount: 1 },
    ],
    count: 2,
  });
  expect(await level(`company=${company}&parentId=${top}`)).toMatchObject({ count: 1 });
  const deepest = `company=${company}&parentId=${inner}`;
  // The breadcrumb ends with the opened folder itself, even though that folder has no children.
  expect(await level(deepest)).toMatchObject({ breadcrumb: [{ name: "Q1" }, { name: "Inner" }] });
  const empty = { folders: [], breadcrumb: [], count: 0 };
  // The member isn't assigned to this company and the other agent belongs to another tenant. The
  // exact comparison also makes sure that no breadcrumb gives the folder names away.
  expect(await level(deepest, member)).toEqual(empty);
  expect(await level(deepest, await signedIn("agent"))).toEqual(empty);
  expect(await level(`company=${company}&pool=other`)).toEqual(empty);
});

test.each([
  [{ name: " " }, 400, { message: "Folder name required" }],
  [{ color: "teal" }, 400, { message: expect.stringContaining("allowed: blue, emerald") }],
  [{ name: "x".repeat(101) }, 400, { code: "VALIDATION_FAILED", fields: ["name"] }],
  [{ pool: "support" }, 400, { code: "VALIDATION_FAILED", fields: ["pool"] }],
  [{ parentId: "1".repeat(24) }, 404, { message: "Parent folder not found" }],
  [{ parentId: "x" }, 400, { code: "INVALID_ID" }],
])("creating a folder with %j is refused", async (fields, status, body) => {
  // The valid name "A" comes first and each case overrides or adds one field, so only that field
  // can cause the refusal. Twenty-four ones form a valid id without a folder, hence 404, while "x"
  // is no id at all, hence 400.
  const answer = await ask("POST", "/file-folders", { name: "A", ...fields });
  expect(answer).toMatchObject({ status, body });
});

test("folders change only by a valid new value, and only for who may change them", async () => {
  const path = `/file-folders/${await folder()}`;
  expect((await ask("PUT", path, { name: "Mine" }, member)).status).toBe(404);
  // Neither value is valid, so nothing is saved or logged. The next request repeats the old name
  // and changes only the color.
  await ask("PUT", path, { name: " ", color: "teal" });
  await ask("PUT", path, { name: "Folder", color: "rose" });
  const rows = await Logs.find({ agentId: agent.user._id, action: "file.folder.updated" }).lean();
  // Matching an array also compares its length, so this proves that exactly one of the three
  // requests left a log row.
  expect(rows).toMatchObject([{ meta: { changedFields: ["color"] } }]);
});

test("folders are deleted with their whole tree, and their files go to the root", async () => {
  const top = await folder({}, member);
  // The agent creates the two lower folders inside the member's one. The member's right to the top
  // folder is enough to delete all three.
  const bottom = await folder({ parentId: await folder({ parentId: top }) });
  await uploadFile(api, agent.token, { folderId: top });
  await putFile(api, agent.token, { folderId: bottom });
  const { body } = await ask("DELETE", `/file-folders/${top}`, undefined, member);
  // Both files are freed, the confirmed one and the one still pending, but the list below shows
  // only the confirmed one.
  expect(body.data).toEqual({ deletedId: top, deletedFolderCount: 3, filesFreed: 2 });
  expect((await ask("GET", "/files?folderId=root")).body.items).toHaveLength(1);
});

test("folders take only uploaded files, of their own company, from who may change them", async () => {
  const companyId = member.company.id;
  const { _id } = await uploadFile(api, member.token, { companyId });
  const move = async (id: string, folderId: string | null, as?: Person) =>
    (await ask("PATCH", `/files/${id}/move`, { folderId }, as)).body as unknown;
  const [own, foreign] = [
    await folder({ company: companyId }),
    await folder({ company: agent.company.id }),
  ];
  const message = "Target folder not found";
  const noTarget = { message, code: "FOLDER_GONE" };
  // The file belongs to the member's company and this folder to the agent's, so the folder counts
  // as gone, for a move as well as for a new upload.
  expect(await move(_id, foreign)).toMatchObject(noTarget);
  const upload = { pool: "pool", originalName: "a", size: 1, companyId, folderId: foreign };
  expect((await ask("POST", "/files/presign-upload", upload)).body).toMatchObject(noTarget);
  // The words are the same as for a missing folder. Only the code tells that the folder exists but
  // belongs to somebody else.
  expect(await move(_id, own, member)).toMatchObject({ message, code: "FOLDER_NOT_YOURS" });
  const pending = await putFile(api, agent.token, { companyId });
  expect(await move(pending, own)).toMatchObject({ message: "File not found" });
  await move(_id, own);
  // Moves the file to the folder it is already in. The answer is still a success, and the count
  // below has to stay 1, not become 2.
  expect(await move(_id, own)).toMatchObject({ data: { fileId: _id, folderId: own } });
  expect(await countOf(own)).toBe(1);
  await move(_id, null);
  expect(await countOf(own)).toBe(0);
});
