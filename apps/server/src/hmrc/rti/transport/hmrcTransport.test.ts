/*
 * Runs the EPS transport against a local HTTP server that plays HMRC, and checks which state each
 * answer or failure leads to. One server is shared by the tests; before each one it is cleared,
 * and the settings are loaded again with a new transport. A test may then change settings or queue
 * a special answer with hmrc.next, and must do so before the call it is meant for. The central
 * distinction is between submit_error, when HMRC can't have the message, and submit_unknown, when
 * it might.
 */
import { createServer } from "node:net";
import type { AddressInfo } from "node:net";
import type { EpsJson } from "@quorvex/contracts/eps";
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  describe,
  expect,
  type MockInstance,
  test,
  vi,
} from "vitest";
import { buildEPSXML } from "../../eps/epsXml.ts";
import { startTestHmrc, type TestHmrc } from "../../../../test/hmrc.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { type HmrcTransport, hmrcTransport } from "./hmrcTransport.ts";

/** As the stand-in for HMRC grants it. */
const TOKEN_LIFE_MS = 14_400_000;

let hmrc: TestHmrc;
/**
 * Replaced by each withSettings call, so tests read this variable at the time of the call and
 * don't keep a copy.
 */
let transport: HmrcTransport;
let printed: MockInstance;

beforeAll(async () => {
  hmrc = await startTestHmrc();
});
afterAll(() => hmrc.stop());
beforeEach(() => {
  printed = vi.spyOn(console, "error").mockImplementation(() => {});
  hmrc.clear();
  withSettings({});
});
// Runs even if a test fails halfway, so a faked clock can't leak into the next test.
afterEach(() => void vi.useRealTimers());

/**
 * Changes are laid over the test server's own settings, not over those of an earlier call, so
 * withSettings({}) undoes them. The settings are loaded before the transport is made.
 */
function withSettings(changes: Readonly<Record<string, string>>): void {
  loadTestSettings({ ...hmrc.settings, ...changes });
  transport = hmrcTransport("EPS");
}

const EPS: EpsJson = {
  taxYear: "26-27",
  sender: "Employer",
  employerData: {
    taxOfficeNumber: "123",
    taxOfficeReference: "A246",
    accountsOfficeReference: "123PA00012345",
  },
  noPayment: { from: "2026-09-06", to: "2026-10-05" },
};

/**
 * The XML is built inside the callback, so an error while building becomes an answer of the
 * transport instead of an exception in the test.
 */
const submit = (lastLook?: () => Promise<void>) =>
  transport.submit({ build: () => buildEPSXML(EPS), lastLook });

async function acknowledged(): Promise<string> {
  const answer = await submit();
  if (answer.state !== "pending") throw new Error(`it is ${answer.state}`);
  return answer.correlationId;
}

/** A server that answers a request with exactly these bytes, even if they are incomplete. */
async function serverThatSays(answer: string) {
  // Replies to the first chunk without parsing the request, then closes the socket. A client that
  // was promised more bytes sees the connection end early.
  const server = createServer((socket) => {
    socket.once("data", () => socket.end(answer));
  });
  await new Promise<void>((resolve) => {
    // Port 0 lets the system choose a free port, which is known only once the server is listening.
    server.listen(0, "127.0.0.1", resolve);
  });
  const { port } = server.address() as AddressInfo;
  return { url: `http://127.0.0.1:${port}`, stop: () => server.close() };
}

test("a submission is acknowledged, polled to completion and deleted", async () => {
  const sent = await submit();
  const { correlationId } = hmrc.received()[0] ?? {};
  const pollUrl = `${hmrc.url}/poll`;
  expect(sent).toMatchObject({ state: "pending", correlationId, pollUrl, pollInterval: 0 });
  // Only narrows the type for the calls below; the expectation above has already failed for any
  // other state.
  if (sent.state !== "pending") return;
  // Applies to the next poll alone: the first poll is still pending and the second gets the
  // server's usual acceptance, hence polls: 2 at the end.
  hmrc.next({ on: "poll", answer: "acknowledgement" });
  const polled = await transport.poll(sent.correlationId);
  expect(polled).toMatchObject({ state: "pending", transient: false, pollUrl });
  expect(await transport.poll(sent.correlationId)).toMatchObject({ state: "accepted" });
  expect(await transport.delete(sent.correlationId)).toMatchObject({ success: true });
  expect(hmrc.received()).toMatchObject([{ outcome: "accepted", polls: 2, isDeleted: true }]);
});

describe("after the one POST", () => {
  const rejection = { number: "7801", text: "Wrong" };
  // The client gives up after 2,000 ms, well before the answer that is delayed by 4,000 ms.
  const missed = { HMRC_SUBMIT_TIMEOUT_MS: "2000" };

  // Once the POST is on its way, a lost or unusable answer must not be reported as submit_error,
  // since sending again could file the same submission twice. A status of 500 or 307 without an
  // acknowledgement falls outside 200 to 299, so submitState returns submit_unknown.
  test.each([
    ["HMRC accepts at once", { answer: "response" }, {}, "accepted"],
    ["HMRC rejects at once", { answer: "error", errors: [rejection] }, {}, "rejected"],
    ["the connection breaks before HMRC has read it", { drop: "before" }, {}, "submit_unknown"],
    ["the connection breaks when HMRC has it", { drop: "after" }, {}, "submit_unknown"],
    ["HMRC fails", { status: 500 }, {}, "submit_unknown"],
    ["HMRC sends it elsewhere", { status: 307 }, {}, "submit_unknown"],
    ["HMRC says nothing in time", { delayMs: 4_000 }, missed, "submit_unknown"],
  ] as const)("%s", async (_what, told, settings, state) => {
    withSettings(settings);
    hmrc.next(told as never);
    expect(await submit()).toMatchObject({ state });
  });

  test("an acknowledgement counts even when the rest of the answer is lost", async () => {
    // Stops in the middle of a tag, after the qualifier and the correlation ID, and the content
    // length of 9999 promises far more. The poll address is missing from it, so the configured one
    // is expected in the result.
    const body = `<g:GovTalkMessage xmlns:g="urn:g"><g:Qualifier>acknowledgement</g:Qualifier><g:CorrelationID>AB1</g:CorrelationID><g:Resp`;
    const cut = await serverThatSays(`HTTP/1.1 200 OK\r\ncontent-length: 9999\r\n\r\n${body}`);
    withSettings({ HMRC_TEST_API_URL: cut.url });
    expect(await submit()).toMatchObject({
      state: "pending",
      correlationId: "AB1",
      pollUrl: `${hmrc.url}/poll`,
    });
    cut.stop();
  });
});

describe("nothing is sent", () => {
  // Each case fails before the message can leave: while the settings are read, while the token is
  // requested or while connecting. That is why the result is certain, and the server must have
  // recorded nothing.
  test.each([
    ["without a password", { HMRC_TEST_PASSWORD: "" }],
    ["without an address", { HMRC_TEST_API_URL: "" }],
    ["when the credentials are refused", { HMRC_TEST_CLIENT_SECRET: "wrong" }],
    ["when nobody listens", { HMRC_TEST_API_URL: "http://127.0.0.1:1/" }],
    ["when there is no such host", { HMRC_TEST_API_URL: "http://nowhere.invalid/" }],
  ])("%s", async (_why, settings) => {
    withSettings(settings);
    expect(await submit()).toMatchObject({ state: "submit_error" });
    expect(hmrc.received()).toEqual([]);
  });

  test("when the server's identity can't be verified", async () => {
    // Only the scheme changes, so the client starts a TLS handshake with a server that speaks
    // plain HTTP, and fails before it sends the message.
    withSettings({ HMRC_TEST_API_URL: hmrc.url.replace("http:", "https:") });
    expect(await submit()).toMatchObject({ state: "submit_error" });
  });

  test("when the message can't be built, or lastLook throws", async () => {
    const build = () => buildEPSXML({ ...EPS, taxYear: "40-41" });
    expect(await transport.submit({ build })).toMatchObject({ state: "submit_error" });
    // lastLook can still stop the submission, and the message of its error becomes the message of
    // the answer.
    const forbidden = () => Promise.reject(new Error("too late"));
    expect(await submit(forbidden)).toEqual({ state: "submit_error", message: "too late" });
    expect(hmrc.received()).toEqual([]);
  });
});

describe("a poll", () => {
  const wrong = { number: "7801", text: "Wrong" };
  const sender = { number: "1046", type: "fatal", text: "Authentication failure" };
  const engine = { number: "1000", type: "recoverable", text: "System failure" };

  // An error is transient only if all its entries are recoverable. With wrong and engine together,
  // wrong has no type, so the poll is rejected; engine alone leaves it pending and transient. HTTP
  // failures and broken connections say nothing about the submission either.
  test.each([
    ["is rejected by an error of the message", { errors: [wrong, engine] }, "rejected", false],
    ["is rejected when HMRC doesn't know the sender", { errors: [sender] }, "rejected", false],
    ["waits when only HMRC's engine failed", { errors: [engine] }, "pending", true],
    ["waits when HMRC fails", { status: 500 }, "pending", true],
    ["waits when the connection breaks", { drop: "after" }, "pending", true],
  ] as const)("%s", async (_what, told, state, transient) => {
    const correlationId = await acknowledged();
    // Rows with errors need the "error" answer to carry them; the others bring their own status or
    // drop.
    const answer = "errors" in told ? ({ answer: "error" } as const) : {};
    hmrc.next({ on: "poll", ...answer, ...told } as never);
    expect(await transport.poll(correlationId)).toMatchObject({ state, transient });
  });

  test("uses the URL that HMRC returned, if it is trusted", async () => {
    const correlationId = await acknowledged();
    // Another port, plain HTTP on a government host and text that isn't a URL are all passed over
    // in favour of the configured address, which the answer then reports.
    for (const pollUrl of ["http://127.0.0.1:1/", "http://x.tax.service.gov.uk/", "nonsense"]) {
      const answer = await transport.poll(correlationId, { pollUrl });
      expect(answer).toMatchObject({ state: "accepted", pollUrl: `${hmrc.url}/poll` });
    }
    // The government domain is only the beginning of this host name, which really ends in
    // "invalid". Such a name never resolves, so "accepted" shows that the configured address was
    // polled instead.
    const pollUrl = "https://x.tax.service.gov.uk.invalid/";
    expect(await transport.poll(correlationId, { pollUrl })).toMatchObject({ state: "accepted" });
  });
});

test("a token is reused until shortly before it expires, and no secret is logged", async () => {
  const logged = vi.spyOn(console, "log");
  // requestToken logs one such line before each request, so the number of lines is the number of
  // tokens asked for.
  const tokens = () => logged.mock.calls.filter(([line]) => /token/u.test(line));
  // Only Date is faked, because the network calls still need real timers.
  vi.useFakeTimers({ toFake: ["Date"] });
  await submit();
  vi.setSystemTime(Date.now() + TOKEN_LIFE_MS / 2);
  await submit();
  expect(tokens()).toHaveLength(1);
  // The clock now stands at 14,399,000 ms, one second before expiry. The token was due for renewal
  // at 14,400,000 - 60,000 = 14,340,000 ms, so a second one is requested; at 7,200,000 ms the
  // first was still in use.
  vi.setSystemTime(Date.now() + TOKEN_LIFE_MS / 2 - 1_000);
  await submit();
  expect(tokens()).toHaveLength(2);
  // A distinctive password and two failing calls give the error log a chance to reveal something,
  // which the pattern below would find.
  withSettings({ HMRC_TEST_SENDER_ID: "WRONG", HMRC_TEST_PASSWORD: "hunter2" });
  hmrc.next({ status: 500 });
  await submit();
  await transport.poll("X");
  expect(printed.mock.calls.flat().join("\n")).not.toMatch(/hunter2|stand-in|Bearer/u);
});
