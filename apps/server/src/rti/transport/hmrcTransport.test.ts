import { once } from "node:events";
import { createServer, type Server } from "node:http";
import { createServer as createTcpServer } from "node:net";
import type { AddressInfo } from "node:net";
import type { EpsJson } from "@quorvex/contracts/eps";
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { buildEPSXML } from "../../eps/epsXml.ts";
import { type TestHmrc, startTestHmrc } from "../../testing/hmrc.ts";
import { useTestSettings } from "../../testing/settings.ts";
import { type HmrcTransport, hmrcTransport } from "./hmrcTransport.ts";

let hmrc: TestHmrc;
let transport: HmrcTransport;
const log = vi.spyOn(console, "error").mockImplementation(() => {});
vi.spyOn(console, "log").mockImplementation(() => {});

beforeAll(async () => {
  hmrc = await startTestHmrc();
});
afterAll(() => hmrc.stop());
beforeEach(() => {
  hmrc.clear();
  log.mockClear();
  useTestSettings(hmrc.settings);
  transport = hmrcTransport("EPS");
});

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

const submit = (lastLook?: () => void) =>
  transport.submit({ build: () => buildEPSXML(EPS), auditContext: {}, lastLook });

test("a submission is acknowledged, followed to its end and deleted", async () => {
  const sent = await submit();
  expect(sent).toMatchObject({ state: "pending", pollUrl: `${hmrc.url}/poll`, pollInterval: 0 });
  if (sent.state !== "pending") return;
  hmrc.next({ on: "poll", answer: "acknowledgement" });
  expect(await transport.poll(sent.correlationId)).toMatchObject({ state: "pending" });
  expect(await transport.poll(sent.correlationId)).toMatchObject({ state: "accepted" });
  expect(await transport.delete(sent.correlationId)).toMatchObject({ success: true });
  expect(hmrc.received()).toMatchObject([{ outcome: "accepted", polls: 2, isDeleted: true }]);
});
