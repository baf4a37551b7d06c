/** The slices against the real API. */
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { seedModules } from "@quorvex/server/accounts/modules/moduleCatalogue";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { type LiveApi, startLiveApi } from "@quorvex/server/test/live";
import { startTestStore, type TestStore } from "@quorvex/server/test/objectStore";
import { makeEmployee } from "@quorvex/server/test/payRuns";
import { makeCompany, signedIn, type SignedInOwner } from "@quorvex/server/test/people";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { holdResponse, installPageGlobals, storeSignIn } from "../../../test/pageGlobals.ts";
import { filesAPI } from "../api/services/files.ts";
import { payrollAPI } from "../api/services/payroll.ts";
import { logout } from "../session/authSlice.ts";
import { reloadTaxRates } from "../taxConfig/taxConfig.ts";
import { clearAuthState } from "./asyncAction.ts";
import { documentsQuery, notesLoader } from "./loaders.ts";
import * as benefits from "./slices/benefits.ts";
import * as companies from "./slices/companies.ts";
import * as documents from "./slices/documents.ts";
import * as employees from "./slices/employeeActions.ts";
import * as events from "./slices/events.ts";
import * as fileFolders from "./slices/fileFolders.ts";
import * as files from "./slices/files.ts";
import * as folders from "./slices/folders.ts";
import * as logs from "./slices/logs.ts";
import * as modules from "./slices/modules.ts";
import * as notes from "./slices/notes.ts";
import * as payroll from "./slices/payroll.ts";
import * as pension from "./slices/pension.ts";
import * as contributions from "./slices/pensionContributions.ts";
import * as support from "./slices/support.ts";
import * as tasks from "./slices/tasks.ts";
import * as teams from "./slices/teams.ts";
import { store } from "./store.ts";

/**
 * The application's own store, one for the whole file, so what a test leaves behind has to be
 * cleared before the next.
 */
const { dispatch } = store;
const state = () => store.getState();
/**
 * Taken before any test dispatches. Reducers make new state objects instead of changing old ones,
 * so this stays the empty state that the sign-out test compares with.
 */
const INITIAL = state();

let api: LiveApi;
let objects: TestStore;
let page: ReturnType<typeof installPageGlobals>;
let owner: SignedInOwner;
let companyId: string;

// The object store starts first because its settings are handed to the API. The raised rate limits
// leave room for the many requests of a whole run.
beforeAll(async () => {
  objects = await startTestStore();
  api = await startLiveApi({ ...objects.settings, GENERAL_RATE_MAX: "9999", API_RATE_MAX: "9999" });
  await seedModules();
});
// The reverse order of the start: the API stops while the object store it uses is still up.
afterAll(async () => {
  await api.stop();
  await objects.stop();
});
// Each test gets an empty state and an owner with a company of their own, so rows from earlier
// tests don't turn up in its lists. The sign-in is stored last, once the page globals and the
// owner exist.
beforeEach(async () => {
  page = installPageGlobals(api.url);
  dispatch(clearAuthState());
  owner = await signedIn("agent");
  companyId = owner.company.id;
  storeSignIn(owner);
});

describe("late answers", () => {
  // Runs two reads of company A and one of company B, and lets the second answer for A arrive
  // after B's. The late answer may still serve its caller but must not reach the list.
  test("one company's staff never show under another", async () => {
    const other = await makeCompany({ agentId: owner.user._id });
    await makeEmployee(owner.company, { lastName: "Of A" });
    await makeEmployee(other, { lastName: "Of B" });
    const names = () => state().employees.employees.map(({ lastName }) => lastName);
    await dispatch(employees.getEmployeesByCompany(companyId));

    // The pattern is the first company's id, so the request for the other company goes through
    // while this one waits.
    const held = holdResponse(new RegExp(companyId, "u"));
    const late = dispatch(employees.getEmployeesByCompany(companyId));
    // A second read of the same company keeps the rows on screen; only another company empties
    // them, as the next step shows.
    expect(names()).toEqual(["Of A"]);
    const newer = dispatch(employees.getEmployeesByCompany(other.id));
    // Checked before the answer is awaited: the old rows have to go when the request starts, not
    // when it ends.
    expect(names()).toEqual([]);
    await newer;
    held.release();
    // The overtaken read still resolves with its own rows for the code that dispatched it.
    expect(await late.unwrap()).toMatchObject([{ lastName: "Of A" }]);
    // The list and the flag both belong to the newer read, so the late answer neither brings back
    // "Of A" nor leaves `loading` on.
    expect([names(), state().employees.loading]).toEqual([["Of B"], false]);
  });

  // Fills several slices, then signs out while one write and one read are answered but not yet
  // delivered.
  test("sign-out empties every slice, and neither a read nor a write refills one", async () => {
    await Promise.all([
      dispatch(modules.fetchMyModules()),
      dispatch(files.fetchStats()),
      dispatch(companies.fetchCompanies()),
    ]);
    // The hold has to be in place before the dispatch, or the request would slip past it. Waiting
    // for `answered` makes sure that the answer exists before the sign-out.
    const heldWrite = holdResponse(/notes/u);
    const write = dispatch(notes.createNote({ title: "Private" }));
    await heldWrite.answered;
    const heldRead = holdResponse(/companies/u);
    const read = dispatch(companies.fetchCompanies());
    await heldRead.answered;

    await dispatch(logout());
    heldWrite.release();
    heldRead.release();
    // `unwrap` throws on a rejected action, so this also proves that both requests succeeded and
    // that their answers really were there to be ignored.
    await Promise.all([write.unwrap(), read.unwrap()]);
    // Progress can still be reported for an upload that was running at sign-out. It must not make
    // a new row.
    dispatch(files.uploadProgress({ id: "of the last person", progress: 50 }));
    // Compares the entire state, so a leftover in any slice fails the test, not only in those
    // filled above.
    expect(state()).toEqual(INITIAL);
  });
});

describe("companies and employees", () => {
  test("a new company goes last, an edit keeps the list's own fields, and a failure keeps the list", async () => {
    // Gives the company one employee, so that the list has an `employeeSize` of 1 for the edit to
    // preserve.
    await makeEmployee(owner.company);
    await dispatch(companies.fetchCompanies());
    await dispatch(
      companies.createCompany({ companyName: "New Ltd", companyType: "private_limited" }),
    ).unwrap();
    await dispatch(
      companies.updateCompany({ id: companyId, data: { companyName: "Renamed Ltd" } }),
    ).unwrap();
    // Replaced only now, after the real requests. The body is empty, so the expected code
    // `RATE_LIMITED` has to come from status 429 alone.
    vi.spyOn(globalThis, "fetch").mockResolvedValue(Response.json({}, { status: 429 }));
    await dispatch(companies.fetchCompanies());
    expect(state().companies).toMatchObject({
      companies: [{ companyName: "Renamed Ltd", employeeSize: 1 }, { companyName: "New Ltd" }],
      loading: false,
      errorStatusCode: 429,
      errorCode: "RATE_LIMITED",
    });
  });

  // One row more than a thousand: a read that stopped at 1,000 would lose the last employee.
  test("employee 1,001 is listed", async () => {
    const rows = Array.from({ length: 1001 }, (_, n) => ({
      companyId,
      firstName: "Joan",
      lastName: `B${n}`,
      dateOfBirth: new Date(0),
    }));
    // Written straight to the collection, which spares the test 1,001 requests.
    await Employees.insertMany(rows);
    await dispatch(employees.getEmployeesByCompany(companyId)).unwrap();
    expect(state().employees.employees).toHaveLength(1001);
  });

  // Storing another sign-in changes who the next requests come from. The member's deletion only
  // files a request; the owner's rejection uses it up, so the approval after it finds none. The
  // owner's own deletion then needs no request.
  test("a member's removal is a request, which the owner decides once", async () => {
    const member = await signedIn("team", { agentId: owner.user._id });
    const { id } = await makeEmployee(member.company);
    storeSignIn(member);
    expect(
      await dispatch(employees.deleteEmployee({ id, reason: "Added twice" })).unwrap(),
    ).toMatchObject({ id, requested: true });
    storeSignIn(owner);
    await dispatch(employees.rejectEmployeeDeleteRequest({ id })).unwrap();
    await expect(
      dispatch(employees.approveEmployeeDeleteRequest({ id })).unwrap(),
    ).rejects.toMatchObject({ code: "NO_DELETE_REQUEST" });
    expect(
      await dispatch(employees.deleteEmployee({ id, reason: "Added twice" })).unwrap(),
    ).toMatchObject({ requested: false });
  });

  // Each of these writes answers with only part of an employee, and the parts have to add up in
  // the open one.
  test("the open employee takes the answers about it, and no other's", async () => {
    const [{ id }, other] = await Promise.all([
      makeEmployee(owner.company),
      makeEmployee(owner.company),
    ]);
    await dispatch(employees.getEmployeeById(id)).unwrap();
    const workplacePension = {
      status: "opt-in",
      employerRate: 4,
      employeeRate: 0,
      reliefMethod: "net_pay",
    } as const;
    await dispatch(employees.updatePensionSettings({ id, data: { workplacePension } })).unwrap();
    await dispatch(employees.updateAutoPensionPaid({ id, autoPensionPaid: false })).unwrap();
    // The other employee gets the opposite value. If this answer were applied to the open one,
    // `autoPensionPaid` would end as true.
    await dispatch(
      employees.updateAutoPensionPaid({ id: other.id, autoPensionPaid: true }),
    ).unwrap();
    await dispatch(
      employees.updateStatutorySickPay({ id, data: { qualifyingDays: [2, 3, 4], absences: [] } }),
    ).unwrap();
    // Expected to turn the sick pay's `status` off and to leave the qualifying days from the step
    // before.
    await dispatch(employees.killProgress({ id, type: "SSP" })).unwrap();
    expect(state().employees.employee).toMatchObject({
      workplacePension: "opt-in",
      employerRate: 4,
      employeeRate: 0,
      autoPensionPaid: false,
      statutorySickPay: { status: false, qualifyingDays: [2, 3, 4] },
    });
  });

  test("the benefit list follows its writes", async () => {
    const { id: employeeId } = await makeEmployee(owner.company);
    // Read while the employee has no benefits, so the later `totalRecords` of 1 can only come from
    // the creation's effect on the list.
    await dispatch(benefits.getBenefitsByEmployee({ employeeId })).unwrap();
    const benefitData = {
      category: "gym_membership",
      endDate: "2027-03-31",
      amount: 50,
      effectiveDate: "2026-10-01",
    } as const;
    const benefitId = (await dispatch(benefits.createBenefit({ employeeId, benefitData })).unwrap())
      .data._id;
    // Opens the benefit with its employee's name. The update below must change the amount in both
    // places and keep that name.
    await dispatch(benefits.getBenefitById(benefitId));
    await dispatch(benefits.updateBenefit({ benefitId, updateData: { amount: 60 } })).unwrap();
    expect(state().benefits).toMatchObject({
      employeeBenefits: { benefits: [{ amount: 60 }], pagination: { totalRecords: 1 } },
      selectedBenefit: { amount: 60, employee: { firstName: "Joan" } },
    });
    await dispatch(benefits.deleteBenefit(benefitId)).unwrap();
    expect(state().benefits).toMatchObject({
      employeeBenefits: { benefits: [] },
      selectedBenefit: null,
    });
  });
});

describe("pay runs and pensions", () => {
  const paymentDate = "2026-10-26";

  /** One month's pay, computed as the wizard does it: from the server's rows and the fetched rates. */
  async function computedRow() {
    const pensionFields = {
      workplacePension: "opt-in",
      employeeRate: 5,
      employerRate: 3,
      pensionReliefMethod: "net_pay",
    } as const;
    const { id: employeeId } = await makeEmployee(owner.company, {
      taxCode: "1257L",
      nicCategory: "A",
      hoursBand: "D",
      gender: "female",
      ...pensionFields,
    });
    // The rows the wizard starts from. The company has only this one employee, so the first row is
    // theirs.
    const [facts] = await dispatch(employees.getPayrollCreateEmployees(companyId)).unwrap();
    // The store freezes what it keeps, object by object. For a large company that would take seconds.
    expect(Object.isFrozen(facts)).toBe(false);
    // Serves both the calculation and the row that is sent, so the salary and the figures can't
    // drift apart.
    const entry = {
      employeeId,
      salaryDetails: { salaryType: "fixed", fixedSalary: 3000 },
    } as const;
    const result = calculatePayment(facts!, { ...entry, paymentDate }, await reloadTaxRates());
    // Shows the calculation's own errors here instead of letting the run fail later for a less
    // obvious reason.
    if (!result.ok) throw new Error(JSON.stringify(result.errors));
    return { ...entry, ...result.figures };
  }

  test("a run that is a penny out is refused with the whole body; the right one is stored", async () => {
    const row = await computedRow();
    // Copies the right row and changes one figure by 0.01, so nothing else can be the cause of the
    // refusal.
    const wrong = {
      ...row,
      calculatedValues: {
        ...row.calculatedValues,
        netSalary: row.calculatedValues.netSalary + 0.01,
      },
    };
    // Not unwrapped, because the rejection is expected and is read from the state.
    await dispatch(payroll.createMultiPayroll({ companyId, paymentDate, employees: [wrong] }));
    expect(state().payroll).toMatchObject({
      currentBatch: null,
      error: {
        statusCode: 422,
        code: "CALC_MISMATCH",
        details: { errors: [{ field: "netSalary" }] },
      },
    });

    // The same run with the unchanged row. The checks below also expect `error` to be null again,
    // so a success clears the earlier refusal.
    const { data } = await dispatch(
      payroll.createMultiPayroll({ companyId, paymentDate, employees: [row] }),
    ).unwrap();
    const batchId = data.batch._id;
    await dispatch(payroll.fetchPayrollBatches({ companyId }));
    await dispatch(payroll.fetchPayrollBatchDetail({ companyId, batchId }));
    await dispatch(payroll.fetchCompanyPayrolls(companyId));
    // Matching on `length` checks that each list holds exactly one payroll without spelling the
    // payroll out.
    expect(state().payroll).toMatchObject({
      error: null,
      currentBatch: { _id: batchId },
      batches: [{ _id: batchId }],
      batchDetails: { [batchId]: { payrolls: { length: 1 } } },
      companyPayrolls: [{ payrolls: { length: 1 } }],
    });

    // Made again on another day, the new run has to say which one it replaces.
    await payrollAPI.makeAgain(companyId, batchId);
    // `madeAgainFrom` links the new run to the one it replaces. Once it is stored, the company has
    // no kept runs left.
    const again = { companyId, paymentDate: "2026-10-27", madeAgainFrom: batchId };
    await dispatch(payroll.createMultiPayroll({ ...again, employees: [row] })).unwrap();
    expect((await payrollAPI.getKeptRuns(companyId)).data.runs).toEqual([]);
  });

  test("after two part payments the summary equals the server's; a batch takes its year beside the payment", async () => {
    const row = await computedRow();
    await dispatch(
      payroll.createMultiPayroll({ companyId, paymentDate, employees: [row] }),
    ).unwrap();
    // Reads the summary into the state and also returns it. The test uses it once before the
    // payments and once to fetch the server's totals.
    const readSummary = () =>
      dispatch(
        pension.getEmployeeSummary({ employeeId: row.employeeId, options: { taxYear: 2026 } }),
      ).unwrap();
    const contributionId = (await readSummary()).data.contributions[0]?.id ?? "";
    // One after the other, since the second patch starts from the row the first one left. Neither
    // 10.1 nor 20.2 has an exact binary form, so plain addition could differ from the server's
    // totals.
    for (const paidAmount of [10.1, 20.2])
      await dispatch(pension.markAsPaid({ contributionId, paymentData: { paidAmount } })).unwrap();
    // Kept in a constant before `readSummary` runs again, because that read replaces the patched
    // summary with the server's.
    const patched = state().pension.employeeSummary?.summary;
    expect(patched).toEqual((await readSummary()).data.summary);

    // `taxYear` stands beside `paymentData`, so `payBatch` has to merge them: it sends `taxYear:
    // 2026` and the contribution ids in one body.
    await dispatch(
      contributions.batchPayment({
        companyId,
        taxYear: 2026,
        paymentData: { contributionIds: [contributionId] },
      }),
    ).unwrap();
    // Needed because the batch leaves `pending` untouched; the empty list is therefore the
    // server's word that the contribution is paid.
    await dispatch(contributions.fetchPendingPayments({ companyId, taxYear: 2026 })).unwrap();
    expect(state().pensionContributions).toMatchObject({ pending: [], pendingCount: 0 });

    // Each request has its own error in this slice, so the failed dashboard leaves that of the
    // summary null.
    await dispatch(pension.getCompanyDashboard({ companyId: "bad" }));
    expect(state().pension.error).toMatchObject({ dashboard: { statusCode: 404 }, summary: null });
  });
});

describe("the workspace", () => {
  // 100 is still accepted and 101 is not. A number that is too high, a fraction and a word all
  // fall back to 12.
  test.each([
    ["100", 100],
    ["101", 12],
    ["2.5", 12],
    ["many", 12],
  ])(
    "the notes loader waits for its module, and takes the stored page size %s as %i",
    async (stored, limit) => {
      page.stored.set("notes.pageSize", stored);
      // Created past the slice, so the note can reach the state only through the loader.
      await api.call("POST", "/notes", { token: owner.token, body: { title: "One" } });
      // With the notes module still off, this call must leave the notes empty. It does bring in
      // the module list, from which the id is taken next.
      await notesLoader();
      expect(state().notes.items).toEqual([]);

      const moduleId =
        state().modules.myModules.find(({ module }) => module.key === "note")?.module._id ?? "";
      // Turning the module on is the only change between the two calls, so it alone accounts for
      // the note that now appears.
      await dispatch(modules.toggleModulePreference({ moduleId, isActive: true })).unwrap();
      await notesLoader();
      expect(state().notes).toMatchObject({ items: [{ title: "One" }], pagination: { limit } });
    },
  );

  // The same stored "all" means different things: an agent sees the whole tenant, while a team
  // member stays with personal documents. A value such as "u1" is passed on as the owner's id.
  test.each([
    ["agent", null, { scope: "personal" }],
    ["agent", "all", { scope: "tenant-all" }],
    ["employer", "u1", { ownerId: "u1" }],
    ["team", "all", { scope: "personal" }],
  ] as const)("the documents of %s with the stored view %s", (type, view, query) => {
    expect(documentsQuery(type, view)).toEqual(query);
  });

  test("answers about tasks and events are upserted, and keep the company's name", async () => {
    const task = await dispatch(tasks.createTask({ title: "Run payroll" })).unwrap();
    // Empties the task list, so the answer to the status change has no row to replace and must be
    // inserted.
    dispatch(clearAuthState());
    await dispatch(tasks.changeTaskStatus({ id: task._id, status: "inProgress" })).unwrap();
    expect(state().tasks.items).toMatchObject([{ status: "inProgress" }]);

    const form = {
      title: "Payday",
      startDate: "2026-10-30T09:00:00Z",
      template: "company",
      company: companyId,
    } as const;
    // The form names the company by id only. The name expected at the end has to survive the
    // answers to both note writes.
    const { _id: eventId } = await dispatch(events.createEvent(form)).unwrap();
    const {
      notes: [note],
    } = await dispatch(events.addEventNote({ eventId, note: "Early" })).unwrap();
    await dispatch(events.deleteEventNote({ eventId, noteId: note?._id ?? "" })).unwrap();
    expect(state().events.items).toMatchObject([
      { notes: [], company: { companyName: owner.company.companyName } },
    ]);
    await dispatch(events.deleteEvent({ id: eventId, reason: "Moved" })).unwrap();
    expect(state().events.items).toEqual([]);
  });

  test("a quiet ticket refresh shows no loading, and another ticket's answer leaves the open one", async () => {
    const open = (subject: string) =>
      dispatch(support.createTicket({ subject, description: "Please help me" })).unwrap();
    // The array's elements are awaited in turn, so the second ticket is created last and is the
    // open one.
    const [first, second] = [await open("First ticket"), await open("Second ticket")];
    // Not awaited yet: `loading` has to be looked at while the request is still under way.
    const refresh = dispatch(support.fetchTickets({ quiet: true }));
    expect(state().support.loading).toBe(false);
    await refresh;
    // Tries both kinds of answer about the first ticket, a status change and a read. Neither may
    // take the place of the second, though the row in the list has to change.
    await dispatch(support.updateTicketStatus({ id: first._id, status: "closed" })).unwrap();
    await dispatch(support.fetchTicket(first._id)).unwrap();
    expect(state().support.currentTicket?._id).toBe(second._id);
    expect(state().support.items).toContainEqual(
      expect.objectContaining({ _id: first._id, status: "closed" }),
    );
  });

  // The three reads start together, and each company's answer must land in its own slot. The empty
  // id is the third, yet only two slots are expected.
  test("timelines load side by side, and a missing id sends nothing and makes no slot", async () => {
    const other = await makeCompany({ agentId: owner.user._id });
    const ids = [companyId, other.id, ""];
    await Promise.all(ids.map((id) => dispatch(logs.fetchCompanyLogs({ companyId: id }))));
    expect(Object.values(state().logs.byCompany)).toMatchObject([
      { company: { _id: companyId } },
      { company: { _id: other.id } },
    ]);
    // The message is the one `removeTeam` throws itself, which shows that the call ended before
    // the server was asked.
    await expect(dispatch(teams.removeTeam("")).unwrap()).rejects.toMatchObject({
      message: "memberId zorunludur",
    });
  });
});

describe("documents and files", () => {
  test("a document that is moved to a folder keeps its company's name", async () => {
    const { _id: id } = await dispatch(
      documents.createDocument({ title: "Letter", html: "<p>Hi</p>", company: companyId }),
    ).unwrap();
    // The new folder's id is the one thing the move should change. `moved` is then expected both
    // in the list and in the open document.
    const { _id: folderId } = await dispatch(folders.createFolder({ name: "Letters" })).unwrap();
    await dispatch(documents.moveDocumentToFolder({ id, folderId })).unwrap();
    const moved = { folderId, company: { companyName: owner.company.companyName } };
    expect(state().documents).toMatchObject({ items: [moved], current: moved });
    await dispatch(documents.deleteDocument(id)).unwrap();
    expect(state().documents).toMatchObject({ items: [], current: null });
  });

  test("an upload goes through its steps, and a refused one leaves a failed row and no file", async () => {
    // A set keeps the first appearance of each status in order, so many progress updates count
    // once. "none" is noted while the upload has no row yet.
    const steps = new Set<string>();
    const stopWatching = store.subscribe(() =>
      steps.add(state().files.uploads["good"]?.status ?? "none"),
    );
    // Node has no XMLHttpRequest.
    vi.spyOn(filesAPI, "uploadToR2").mockImplementation(async (url, body, { mime = "" } = {}) => {
      await fetch(url, { method: "PUT", body, headers: { "Content-Type": mime } });
    });
    // Five bytes and no media type. The size shows up again in the storage figure, and the missing
    // type is stored as `application/octet-stream`.
    const file = new File(["hello"], "no type");
    const stored = await dispatch(
      files.uploadFile({ pool: "pool", file, tempId: "good" }),
    ).unwrap();
    stopWatching();
    // A company's id is not a folder, so this upload is refused. It isn't unwrapped, since the
    // failure belongs in the upload's row and not in the slice's `error`.
    await dispatch(files.uploadFile({ pool: "pool", file, folderId: companyId, tempId: "bad" }));
    expect([...steps]).toEqual([
      "none",
      "waiting",
      "presigning",
      "uploading",
      "confirming",
      "done",
    ]);
    expect(state().files).toMatchObject({
      items: [{ _id: stored._id, mime: "application/octet-stream" }],
      total: 1,
      error: null,
      uploads: {
        good: { name: "no type", size: 5, progress: 100 },
        bad: { status: "failed", error: expect.any(String) },
      },
    });
    // Polled because the figures are refreshed without the upload waiting for them.
    await expect.poll(() => files.storageFigure(state().files.stats)?.usedBytes).toBe(5);

    // An upload that is still running has to survive the clearing, while "good" (done) and "bad"
    // (failed) both go.
    dispatch(files.uploadProgress({ id: "running", name: "big.pdf", status: "uploading" }));
    dispatch(files.clearCompletedUploads());
    expect(Object.keys(state().files.uploads)).toEqual(["running"]);
  });

  // A quota of 0 bytes has no percentage, as it would mean dividing by zero. 5 used of 4 would be
  // 125 percent and is capped at 100.
  test.each([
    [{ bytes: 0, used: 5 }, undefined],
    [{ bytes: 4, used: 5 }, 100],
  ])("the storage figure of %j is %s percent", (quota, percent) => {
    expect(files.storageFigure({ quota: { ...quota, tier: "free" } })?.percent).toBe(percent);
  });

  test("a reversed move restores the folder counts, and deleting the open folder goes to the root", async () => {
    const { _id: id } = await dispatch(fileFolders.createFileFolder({ name: "Scans" })).unwrap();
    // Moves one file from the root to the folder in the counts alone: 0 becomes 1. The call with
    // the two ids swapped must bring it back to 0.
    dispatch(fileFolders.optimisticAdjustFileCount({ previousFolderId: null, newFolderId: id }));
    expect(state().fileFolders.items[0]?.fileCount).toBe(1);
    dispatch(fileFolders.optimisticAdjustFileCount({ previousFolderId: id, newFolderId: null }));
    expect(state().fileFolders.items[0]?.fileCount).toBe(0);

    // Reading a folder's contents also makes it the current one, which sets up the deletion of an
    // open folder.
    await dispatch(fileFolders.fetchFileFolders({ parentId: id })).unwrap();
    expect(state().fileFolders.currentFolderId).toBe(id);
    await dispatch(fileFolders.deleteFileFolder(id)).unwrap();
    expect(state().fileFolders.currentFolderId).toBe("root");
  });
});
