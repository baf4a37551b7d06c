/*
 * Drives the client, the store and the stored session against one test API, started once for the
 * file, and against a spied `fetch` where a test needs a set answer. Page globals are installed
 * anew and the auth state is cleared before each test, because the store lives as long as its
 * module. The tests look at what a call rejects with, at the text made from it, and at whether
 * `auth()` and `page.stored` agree. Spies and `BASE_URL` have to be set before the call under
 * test, since `send` reads them as it runs.
 */
import { notesApi } from "@quorvex/contracts/api/notes";
import { Users } from "@quorvex/server/records/accounts/users";
import { startTestApi, type TestApi } from "@quorvex/server/test/api";
import { makeUser, PASSWORD, signedIn } from "@quorvex/server/test/people";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { holdResponse, installPageGlobals, storeSignIn } from "../../../test/pageGlobals.ts";
import { sharedTexts } from "../i18n/translate.ts";
import {
  authControl,
  login,
  logout,
  passwordChangeDone,
  register,
  updateProfile,
} from "../session/authSlice.ts";
import { loadUserFromStorage } from "../session/storedSession.ts";
import { clearAuthState } from "../state/asyncAction.ts";
import { createNote } from "../state/slices/notes.ts";
import { store } from "../state/store.ts";
import { allEmployeePages } from "./allEmployeePages.ts";
import { call, clientOutdated, COMPANY_TRANSFERRING_EVENT } from "./client.ts";
import { API_CONFIG, CLIENT_REV } from "./config.ts";
import { isRetriableError, toFailure } from "./failure.ts";
import { serverErrorText } from "./serverErrorText.ts";
import { authAPI } from "./services/account.ts";
import { companiesAPI } from "./services/companies.ts";
import { employeesAPI } from "./services/employees.ts";
import { timesheetImportsAPI } from "./services/hours.ts";
import { chatAPI } from "./services/office.ts";
import { notesAPI } from "./services/workspace.ts";

let api: TestApi;
let page: ReturnType<typeof installPageGlobals>;

/**
 * Both handlers go to one `then`, so the error of `expect.unreachable` fails the test instead of
 * passing through `toFailure` as if it were the refusal.
 */
const failureOf = (request: Promise<unknown>) =>
  request.then(() => expect.unreachable(), toFailure);
const auth = () => store.getState().auth;

/**
 * Goes through the store's own `login`, so that the store holds the session as well as the
 * storage. `unwrap` makes a refused sign-in fail here and not in a later assertion.
 */
async function signIn() {
  const user = await makeUser();
  await store.dispatch(login({ email: user.email ?? "", password: PASSWORD })).unwrap();
  return user;
}

/**
 * The one `Response` is made up front and its body can be read only once, so this serves a single
 * request. Call it again for the next answer.
 */
function answerWith(body: unknown, status: number) {
  return vi.spyOn(globalThis, "fetch").mockResolvedValue(Response.json(body, { status }));
}

beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
// The address is handed over before each test, as some tests point `BASE_URL` at a dead port.
beforeEach(() => {
  page = installPageGlobals(api.url);
  store.dispatch(clearAuthState());
});

describe("requests", () => {
  test("carry the token, the revision and the version; a removal sends its reason only if it has one", async () => {
    const owner = await signedIn("agent");
    storeSignIn(owner);
    // Three calls follow, and a body can be read only once, so each call gets a new `Response`.
    const fetch = vi
      .spyOn(globalThis, "fetch")
      .mockImplementation(() => Promise.resolve(Response.json({})));
    // The slash and the question mark must be escaped, or the id would become two path segments
    // and a query. The empty reason leaves the body as `{}`.
    await notesAPI.delete("a/b?c", "");
    await notesAPI.delete("n1", "duplicate");
    // `queryString` skips an undefined value; otherwise the server would get the word "undefined"
    // as the page.
    await notesAPI.list({ search: "a&b", page: undefined });
    expect(
      fetch.mock.calls.map(([url, init]) => [(url as string).replace(api.url, ""), init?.body]),
    ).toEqual([
      ["/notes/a%2Fb%3Fc", "{}"],
      ["/notes/n1", '{"reason":"duplicate"}'],
      ["/notes?search=a%26b", undefined],
    ]);
    expect(fetch.mock.calls[0]?.[1]?.headers).toMatchObject({
      Authorization: `Bearer ${owner.token}`,
      "X-Client-Rev": String(CLIENT_REV),
      "X-Client-Version": expect.stringMatching(/^\d+\.\d+\.\d+$/u),
    });
  });

  // Percent-encoding leaves dots alone, and URL parsing then resolves `.` and `..` into another
  // path. An empty id would leave its segment blank. `urlOf` turns such an id into a 404 before
  // `fetch` is reached.
  test.each([".", "..", ""])("the id %j is never sent", async (id) => {
    const fetch = vi.spyOn(globalThis, "fetch");
    expect(await failureOf(call(notesApi.get, { params: { id } }))).toMatchObject({
      statusCode: 404,
    });
    expect(fetch).not.toHaveBeenCalled();
  });

  test("a download is a named file, its refusal is JSON, and it can be uploaded again", async () => {
    const owner = await signedIn("agent");
    storeSignIn(owner);
    const template = (await timesheetImportsAPI.templates()).data.find(
      ({ hasSample }) => hasSample,
    );
    const file = await timesheetImportsAPI.sample(template?.key ?? "");
    expect(file.name).toMatch(/\.csv$/u);
    // The same route answers with JSON here: `readResponse` makes a `File` only of a successful
    // response.
    expect(await failureOf(timesheetImportsAPI.sample("none"))).toMatchObject({
      statusCode: 404,
      success: false,
    });

    // A `File` among the fields makes `encodeBody` build a multipart form, with the file after the
    // date and the frequency.
    const { data } = await timesheetImportsAPI.upload(owner.company.id, {
      file,
      payDate: "2026-10-30",
      freq: "M1",
    });
    expect(data.rows).toBeGreaterThan(0);
  });

  test("only a request without an answer, or a gateway's error, may be retried", async () => {
    storeSignIn(await signedIn("agent"));
    const refused = await failureOf(companiesAPI.getById("not-an-id"));
    // The signal is aborted before the call, so `send` reports `ABORTED`. That has status 0 like a
    // lost answer but must not count as one, since the caller wanted it to stop.
    const aborted = await failureOf(companiesAPI.getAll({}, { signal: AbortSignal.abort() }));
    // Nothing should listen on this port, so `fetch` itself rejects and the code is
    // `NETWORK_ERROR`. This comes after the request that needs the test API.
    API_CONFIG.BASE_URL = "http://127.0.0.1:1";
    const unanswered = await failureOf(companiesAPI.getAll());
    expect([null, refused, aborted, unanswered, { statusCode: 502 }].map(isRetriableError)).toEqual(
      [false, false, false, true, true],
    );
  });

  test("a 200 that isn't JSON, such as a hotel's sign-in page, is no success", async () => {
    // The status defaults to 200. The body is neither a file type nor JSON, so `readResponse`
    // throws with status 0, and `send` adds `lookFirst` because the write has no `clientId`.
    vi.spyOn(globalThis, "fetch").mockResolvedValue(
      new Response("<html>", { headers: { "Content-Type": "text/html" } }),
    );
    expect(await failureOf(notesAPI.create({ title: "Lost" }))).toMatchObject({
      code: "NETWORK_ERROR",
      unconfirmed: "lookFirst",
    });
  });

  // `CHECK` belongs to `lookFirst` and `AGAIN` to `repeatable`. `serverErrorText` returns either
  // before it looks at a fallback, so `NOT_SAVED` never stands in front of them.
  const CHECK = "No answer, so this may have worked. Check before you do it again.";
  const AGAIN = "No answer, so this may have worked. Try again: it counts only once.";
  const UNREACHABLE = "The server can't be reached. Check your connection.";
  const NOT_SAVED = "The note couldn't be created.";
  const newNote = () => store.dispatch(createNote({ title: "Call HMRC" })).unwrap();
  // The third column picks the answer: "lost" and "offline" make `fetch` throw, a number is a
  // status with an HTML body, and an object is JSON with status 502. A 504 without a code leaves
  // the write open, but a 503 doesn't, nor does a 502 that has a code.
  test.each([
    ["a lost answer", newNote, "lost", CHECK],
    ["a gateway's timeout", newNote, 504, CHECK],
    ["a change that can be repeated", () => notesAPI.update("n1", { title: "" }), "lost", AGAIN],
    [
      "a send that the server knows",
      () => chatAPI.send("c1", { text: "Hi", clientId: "1" }),
      "lost",
      AGAIN,
    ],
    [
      "a busy server",
      newNote,
      503,
      `${NOT_SAVED} The service is unavailable at the moment. Try again shortly.`,
    ],
    [
      "a call that changes nothing",
      () => employeesAPI.previewImport({ companyId: "c1", rows: [] }),
      "lost",
      UNREACHABLE,
    ],
    ["a computer without any network", newNote, "offline", `${NOT_SAVED} ${UNREACHABLE}`],
    [
      "a refusal by the user's mail server",
      newNote,
      { code: "EMAIL_SEND_FAILED", message: "Gönderilemedi / The e-mail could not be sent" },
      "The e-mail could not be sent",
    ],
  ])("%s is not taken for a failure, nor the other way round", async (_what, run, answer, text) => {
    // The store action words its fallback in the user's language, which has to match the English
    // texts used below.
    page.stored.set("language", "en");
    // `send` reads `onLine` before it calls `fetch`: offline, nothing has left the computer, so
    // the write isn't marked as unconfirmed.
    vi.stubGlobal("navigator", { onLine: answer !== "offline" });
    vi.spyOn(globalThis, "fetch").mockImplementation(async () => {
      if (typeof answer === "string") throw new TypeError("Failed to fetch");
      return typeof answer === "number"
        ? new Response("<html>", { status: answer })
        : Response.json(answer, { status: 502 });
    });
    expect(serverErrorText(await failureOf(run()), sharedTexts.en)).toBe(text);
  });

  test("a note whose answer was lost is corrected by the next save, not doubled", async () => {
    storeSignIn(await signedIn("agent"));
    // Both saves carry the same `clientId`, by which the server can tell that they are one note.
    const save = (title: string) =>
      store.dispatch(createNote({ title, clientId: "one-form" })).unwrap();
    // Taken before the spy is set, or the mock would call itself.
    const realFetch = globalThis.fetch;
    // The first request does reach the server and only its answer is thrown away. The second save
    // goes through the original `fetch`.
    vi.spyOn(globalThis, "fetch").mockImplementationOnce(async (url, init) => {
      await realFetch(url, init);
      throw new TypeError("Failed to fetch");
    });
    expect(serverErrorText(await failureOf(save("Call HMCR")), sharedTexts.en)).toBe(AGAIN);
    await save("Call HMRC");
    expect((await notesAPI.list()).data.map(({ title }) => title)).toEqual(["Call HMRC"]);
  });

  test("423 raises the transfer banner and 426 asks for an update, at sign-in too", async () => {
    const onTransferring = vi.fn();
    // The client sends the event while it handles the refusal, so the listener must be there
    // first.
    page.window.addEventListener(COMPANY_TRANSFERRING_EVENT, onTransferring);
    answerWith({ code: "COMPANY_TRANSFERRING" }, 423);
    await failureOf(companiesAPI.setStatus("c1", "inactive"));
    expect(onTransferring).toHaveBeenCalledOnce();

    answerWith({ code: "CLIENT_OUTDATED" }, 426);
    await store.dispatch(login({ email: "a@example.com", password: "x" }));
    expect(clientOutdated.get()).toBe(true);
    expect(serverErrorText(auth().error, sharedTexts.en)).toMatch(/out of date/u);
  });

  test("allEmployeePages returns each employee of overlapping pages once", async () => {
    // The pages hold five entries with b twice, so the merged answer counts four and not the five
    // that each page reports.
    const pages = [["a", "b"], ["b", "c"], ["d"]];
    const answer = await allEmployeePages(
      ({ page: number }) =>
        Promise.resolve({
          data: (pages[number - 1] ?? []).map((_id) => ({ _id })),
          pagination: {
            currentPage: number,
            totalPages: 3,
            totalEmployees: 5,
            hasNext: number < 3,
            hasPrev: number > 1,
          },
        }),
      2,
    );
    expect(answer.data.map(({ _id }) => _id)).toEqual(["a", "b", "c", "d"]);
    expect(answer.pagination).toMatchObject({ totalPages: 1, totalEmployees: 4, hasNext: false });
  });
});

describe("the session", () => {
  test("sign-in, a profile change and sign-out keep the store and storage in step", async () => {
    await signIn();
    expect(auth()).toMatchObject({
      isAuthenticated: true,
      isLoading: false,
      token: page.stored.get("token"),
    });
    await store.dispatch(updateProfile({ firstName: "Grace" })).unwrap();
    expect([auth().user?.firstName, loadUserFromStorage()?.user.firstName]).toEqual([
      "Grace",
      "Grace",
    ]);

    expect(await store.dispatch(logout()).unwrap()).toEqual({ success: true });
    expect([auth().user, page.stored.size]).toEqual([null, 0]);
    // The address may change after the action has settled, so it is polled.
    await expect.poll(() => page.window.location.hash).toBe("#/login");
  });

  test("sign-out succeeds without a connection", async () => {
    storeSignIn(await signedIn("agent"));
    API_CONFIG.BASE_URL = "http://127.0.0.1:1";
    expect(await store.dispatch(logout()).unwrap()).toEqual({ success: true, localLogout: true });
    expect(page.stored.size).toBe(0);
  });

  test("a refused sign-in comes with HTTP 200 and a key, which the user never sees", async () => {
    // With HTTP 200 `send` doesn't throw, so the sign-in code has to recognise the refusal in the
    // body itself.
    await store.dispatch(login({ email: "nobody@example.com", password: "wrong" }));
    expect(auth()).toMatchObject({
      isAuthenticated: false,
      isLoading: false,
      error: { code: "LOGIN_FAILED" },
    });
    expect(serverErrorText(auth().error, sharedTexts.en)).toBe(
      "The email address or password is incorrect.",
    );
  });

  test.each([
    [429, "RATE_LIMITED", "Çok fazla istek gönderildi. Birkaç dakika sonra tekrar deneyin."],
    [500, "UNKNOWN_ERROR", "Giriş yapılamadı. Sunucuda bir sorun oluştu. Lütfen tekrar deneyin."],
  ])("a sign-in answered %i", async (status, code, text) => {
    // The body has a text key but no code, so the expected codes are set on the client's side. The
    // key must not show up in the text.
    answerWith({ message: "auth.server_error" }, status);
    await store.dispatch(login({ email: "a@example.com", password: "x" }));
    expect([auth().error?.code, serverErrorText(auth().error, sharedTexts.tr)]).toEqual([
      code,
      text,
    ]);
  });

  test("a registration waits for its address to be confirmed", async () => {
    const form = { email: "new@example.com", password: PASSWORD, firstName: "A", lastName: "B" };
    await store.dispatch(register({ ...form, type: "employer", companyName: "B Ltd" })).unwrap();
    expect(auth()).toMatchObject({ pendingVerification: form.email, isAuthenticated: false });
    expect(page.stored.size).toBe(0);
  });

  test("a revoked token ends the session on any call", async () => {
    const owner = await signedIn("agent");
    // The token was issued for the earlier version, so the server now refuses it.
    await Users.updateOne({ _id: owner.user._id }, { $inc: { tokenVersion: 1 } });
    storeSignIn(owner);
    // This call bypasses the store. The session ends because `announce` finds that the refused
    // token is still the stored one and emits `tokenRefused`.
    expect(await failureOf(companiesAPI.getAll())).toMatchObject({ code: "TOKEN_REVOKED" });
    expect(loadUserFromStorage()).toBeNull();
    await expect.poll(() => page.window.location.hash).toBe("#/login");
  });

  // A session ends only on a 401 whose code is in `SESSION_END_CODES`. The first two rows have the
  // status but another code, the last two another status.
  test.each([
    [401, "TOKEN_NOT_ACTIVE"],
    [401, "TRANSFER_FORBIDDEN"],
    [403, "PASSWORD_CHANGE_REQUIRED"],
    [503, "AUTH_STATE_UNAVAILABLE"],
  ])("%i %s keeps the session", async (status, code) => {
    storeSignIn(await signedIn("agent"));
    answerWith({ code }, status);
    await store.dispatch(authControl());
    expect([auth().error?.code, loadUserFromStorage()?.isAuthenticated]).toEqual([code, true]);
  });

  test("after a password change, the old token's late refusal doesn't end the new session", async () => {
    await signIn();
    // From here the server refuses the old token, while the client still stores it until
    // `passwordChangeDone`.
    const { token } = await authAPI.changePassword({
      currentPassword: PASSWORD,
      newPassword: "nine green ledgers",
    });
    const held = holdResponse(/companies/u);
    const withOldToken = failureOf(companiesAPI.getAll());
    // The order matters: the old token is sent and refused, then the new one is stored, and only
    // then does the refusal reach the client. `announce` compares the two tokens and stays silent,
    // yet the caller still gets its error.
    await held.answered;
    store.dispatch(passwordChangeDone({ token }));
    held.release();
    expect(await withOldToken).toMatchObject({ code: "TOKEN_REVOKED" });
    expect(auth().token).toBe(token);
    await expect(companiesAPI.getAll()).resolves.toMatchObject({ success: true });
  });

  // An `exp` of 1 is one second after the start of 1970. The user stored beside a bad token has to
  // go too, hence the size of 0.
  test.each([
    ["expired", `x.${btoa('{"exp":1}')}.x`],
    ["without an expiry", `x.${btoa("{}")}.x`],
    ["not JSON", "x.y.z"],
    ["one segment", "x"],
  ])("a stored token that is %s is removed", (_what, token) => {
    storeSignIn({ token, user: { id: "u1", type: "agent" } });
    expect([loadUserFromStorage(), page.stored.size]).toEqual([null, 0]);
  });
});
