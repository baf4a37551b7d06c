import { readdir } from "node:fs/promises";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { RateLimitHits } from "../../../records/core/rateLimitHits.ts";
import { TimesheetImportRows } from "../../../records/workforce/timesheetImportRows.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { type TestUpload, uploadHours } from "../../../../test/hoursFiles.ts";
import { type SignedInOwner, signedIn } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { withParts, workbook } from "../../../../test/workbooks.ts";

const FILE = "Payroll ID,Hours\nE1,8\n";
/** On a busy machine, reading a large file takes longer than the default allows. */
const PATIENT = { TIMESHEET_PARSE_TIMEOUT_MS: "120000" };

let api: TestApi;
let owner: SignedInOwner;

beforeAll(async () => {
  api = await startTestApi(PATIENT);
  owner = await signedIn("agent");
});
afterAll(() => api.stop());

/** A new user each time, because uploads are rate-limited per user. */
async function upload(sent: TestUpload) {
  owner = await signedIn("agent");
  return uploadHours(api, owner, sent);
}

const address = () => `/timesheet-imports/company/${String(owner.company._id)}`;

type Refused = { code?: string };

/** Sends a raw request, as a malicious client would. */
async function post(
  body: FormData | string,
  headers: Record<string, string> = {},
): Promise<Refused> {
  const response = await fetch(api.url + address(), {
    method: "POST",
    headers: { authorization: `Bearer ${owner.token}`, ...headers },
    body,
  });
  return (await response.json()) as Refused;
}

/** The private folders of this process, in which uploads are stored. */
async function storedUploads(): Promise<string[]> {
  const names = await readdir(tmpdir());
  return names.filter((name) => name.startsWith(`quorvex-private-${process.pid}-`));
}

/** What requests hold in this process. The database's driver opens connections and timers whenever it likes. */
async function held(): Promise<number> {
  const ofDriver = ["TCPSocketWrap", "Timeout"];
  const others = process.getActiveResourcesInfo().filter((kind) => !ofDriver.includes(kind));
  return others.length + (await api.connections());
}

test("a form without a file, and a body that isn't a form, are refused", async () => {
  const form = new FormData();
  form.set("payDate", "2026-10-26");
  form.set("other", new Blob(["x"]), "file.csv");
  expect(await post(form)).toMatchObject({ code: "TIMESHEET_NO_FILE" });
  const invalid = { success: false, code: "TIMESHEET_UPLOAD_INVALID", params: {} };
  expect(await post("{}", { "content-type": "application/json" })).toMatchObject(invalid);
  expect(await post("x", { "content-type": "multipart/form-data" })).toMatchObject(invalid);
  const type = { "content-type": "multipart/form-data; boundary=b" };
  const cut = '--b\r\ncontent-disposition: form-data; name="file"; filename="a.csv"\r\n\r\na,b';
  expect(await post(cut, type)).toMatchObject(invalid);
});

test("only the first file is read, whatever comes before and after it", async () => {
  const form = new FormData();
  form.set("notes", new Blob(["no table"]), "notes.txt");
  for (const [name, value] of [
    ["payDate", "2026-10-26"],
    ["freq", "weekly"],
  ] as const) {
    form.set(name, value);
  }
  form.append("file", new Blob([FILE]), "C:\\rota\\Sıla ‮Week.csv");
  form.append("file", new Blob(["x"]), "second.xls");
  expect(await post(form)).toMatchObject({
    data: { import: { file: { name: "Sıla Week.csv" }, period: { freq: "W1" } } },
  });
});

test.each([
  ["is sending a file", -10],
  ["waits for the answer", undefined],
])("a client that disconnects while it %s leaves nothing behind", async (_when, end) => {
  owner = await signedIn("agent");
  const { hostname, port } = new URL(api.url);
  const before = await held();
  const part = (name: string) => `--b\r\ncontent-disposition: form-data; name="${name}"`;
  const form =
    `${part("payDate")}\r\n\r\n2026-10-26\r\n${part("freq")}\r\n\r\nW1\r\n` +
    `${part("file")}; filename="a.csv"\r\n\r\n${FILE}\r\n--b--\r\n`;
  const socket = connect(Number(port), hostname);
  socket.write(
    `POST ${address()} HTTP/1.1\r\nhost: x\r\nauthorization: Bearer ${owner.token}\r\n` +
      `content-type: multipart/form-data; boundary=b\r\ncontent-length: ${form.length}\r\n\r\n` +
      form.slice(0, end),
  );
  await expect.poll(storedUploads, { timeout: 10_000 }).toHaveLength(1);
  const [folder = ""] = await storedUploads();
  await expect.poll(() => readdir(join(tmpdir(), folder))).toContain("upload");
  socket.destroy();
  await expect.poll(storedUploads, { timeout: 60_000 }).toEqual([]);
  await expect.poll(held).toBeLessThanOrEqual(before);
  expect(await TimesheetImports.countDocuments({ companyId: owner.company._id })).toBe(0);
});

test.each<[string, Partial<TestUpload>, number, string]>([
  ["payday", { payDate: "2026-02-30" }, 422, "TIMESHEET_PAYDATE_INVALID"],
  ["frequency", { freq: "IO" }, 422, "TIMESHEET_FREQ_INVALID"],
  ["kind of file", { name: "hours.pdf" }, 415, "TIMESHEET_TYPE"],
])("a wrong %s is refused", async (_what, changes, status, code) => {
  expect(await upload({ file: FILE, ...changes })).toMatchObject({ status, body: { code } });
  expect(await storedUploads()).toEqual([]);
});

describe("a file that is too much for the reader ends in a refusal:", () => {
  const restore = () => loadTestSettings(PATIENT);

  test("too many bytes", async () => {
    loadTestSettings({ TIMESHEET_MAX_BYTES: "100000" });
    const sizes = [100_000, 100_001, 8_000_000];
    const files = sizes.map((size) => FILE + " ".repeat(size - FILE.length));
    const answers = [];
    for (const file of files) answers.push(await upload({ file }));
    restore();
    expect(answers.map(({ status }) => status)).toEqual([201, 413, 413]);
    expect(answers[2]?.body).toEqual({
      success: false,
      code: "TIMESHEET_TOO_LARGE",
      message: "Dosya çok büyük (en çok 30 MB) / The file is too large (30 MB at most)",
      params: { max: 100_000 },
    });
  });

  // Each file starts a thread, which takes seconds on a busy machine.
  test("out of memory, then a timeout, and later files are read normally", async () => {
    const book = workbook({
      S: Array.from({ length: 40_000 }, (_, row) =>
        Array.from({ length: 12 }, (__, at) => row * at),
      ),
    });
    loadTestSettings({ TIMESHEET_WORKER_HEAP_MB: "24", ...PATIENT });
    const starved = await upload({ file: book, name: "a.xlsx" });
    loadTestSettings({ TIMESHEET_PARSE_TIMEOUT_MS: "5" });
    const late = await upload({ file: book, name: "a.xlsx" });
    restore();
    expect(starved.body).toMatchObject({ code: "TIMESHEET_LIMIT", params: { what: "memory" } });
    expect(late.body).toMatchObject({ code: "TIMESHEET_PARSE_TIMEOUT", params: { seconds: 0 } });
    // More than are read at once: the others wait for their turn.
    const together = await Promise.all([1, 2, 3, 4].map(() => upload({ file: FILE })));
    expect(together.map(({ status }) => status)).toEqual([201, 201, 201, 201]);
  });

  test("one long text in every cell", async () => {
    const strings = `<sst xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><si><t>${"x".repeat(1_000)}</t></si></sst>`;
    const row = `<row>${'<c t="s"><v>0</v></c>'.repeat(100)}</row>`;
    const sheet = `<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData>${row.repeat(3_000)}</sheetData></worksheet>`;
    const bomb = withParts(workbook({ S: [["a"]] }), {
      "xl/sharedStrings.xml": Buffer.from(strings),
      "xl/worksheets/sheet1.xml": Buffer.from(sheet),
    });
    const { body } = await upload({ file: bomb, name: "a.xlsx" });
    expect(body).toMatchObject({ code: "TIMESHEET_LIMIT", params: { what: "unpacked" } });
  });
});

test("an import whose rows can't be stored fails, and replaces no other import", async () => {
  const first = await upload({ file: FILE });
  const insertion = vi.spyOn(TimesheetImportRows.collection, "insertMany");
  insertion.mockRejectedValueOnce(new Error("the disk is full"));
  const second = await uploadHours(api, owner, { file: FILE });
  expect(second).toMatchObject({ status: 500, body: { code: "SERVER_ERROR" } });
  const imports = await TimesheetImports.find({ companyId: owner.company._id }).sort({ _id: 1 });
  expect(imports.map(({ status }) => status)).toEqual(["parsed", "failed"]);
  const ids = await TimesheetImportRows.distinct("importId");
  expect(ids.map(String)).toContain(first.body.data.import._id);
  expect(ids.map(String)).not.toContain(String(imports[1]?._id));
});

test("a user may upload a hundred files in a quarter of an hour", async () => {
  owner = await signedIn("agent");
  const form = () => {
    const empty = new FormData();
    empty.set("freq", "W1");
    return empty;
  };
  const answers = await Promise.all(Array.from({ length: 101 }, () => post(form())));
  const refused = answers.filter(({ code }) => code !== "TIMESHEET_NO_FILE");
  const code = "TIMESHEET_TOO_MANY_FILES";
  const resumesAt = expect.stringMatching(/^\d{4}-\d{2}-\d{2}T/u);
  expect(refused).toMatchObject([{ success: false, code, retryAfter: 900, resumesAt }]);
});

test("a user may upload five hundred files a day, and a refused one doesn't count", async () => {
  owner = await signedIn("agent");
  const _id = `hours-user-day:${owner.user.id}`;
  await RateLimitHits.create({ _id, hits: 499, resetAt: new Date(Date.now() + 3_600_000) });
  const outcome = async (file: string) => (await uploadHours(api, owner, { file })).status;
  expect([await outcome(""), await outcome(FILE), await outcome(FILE)]).toEqual([422, 201, 429]);
});
