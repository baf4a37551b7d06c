import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { type HmrcStandIn, startHmrcStandIn } from "./standIn.ts";

let hmrc: HmrcStandIn;
let token: string;
beforeAll(async () => {
  // The date is fixed because a business rule compares it with the day the scheme ceased: the 20th
  // is in the past and the 27th in the future.
  hmrc = await startHmrcStandIn({ today: "2026-10-26" });
  const form = { client_id: "stand-in", client_secret: "stand-in" };
  const answer = await fetch(`${hmrc.url}/oauth/token`, {
    method: "POST",
    body: new URLSearchParams(form),
  });
  ({ access_token: token } = (await answer.json()) as { access_token: string });
});
afterAll(() => hmrc.stop());
// The tests rely on this: one expects exactly one received submission, another expects none.
beforeEach(() => hmrc.clear());

/**
 * The end of this namespace tells the server which schema and rules to apply, here those of
 * EmployerPaymentSummary for 26-27.
 */
const NAMESPACE = "http://www.govtalk.gov.uk/taxation/PAYE/RTI/EmployerPaymentSummary/26-27/1";
/** Worked out with xmllint and openssl: for a scheme that ceased on the 20th, and one that will on the 27th. */
const MARK = "VdTc+pHpj6CbRSK2gDAeXSHJSSE=";
/**
 * Without a correct mark for the later date, the message would be refused with 2021 before the
 * business rules run.
 */
const MARK_OF_27TH = "gJZ8MifkP3SaQ2g7//sPer6qRH4=";

const details = (qualifier: string, correlationId = "", password = "stand-in") =>
  `<Header><MessageDetails><Class>HMRC-PAYE-RTI-EPS-TIL</Class><Qualifier>${qualifier}</Qualifier><Function>submit</Function><CorrelationID>${correlationId}</CorrelationID></MessageDetails><SenderDetails><IDAuthentication><SenderID>STANDIN</SenderID><Authentication><Value>${password}</Value></Authentication></IDAuthentication></SenderDetails></Header>`;

/**
 * The mark covers only the Body. Changing `ceased` therefore needs another mark, but changing the
 * password doesn't. The Body is built without whitespace between elements, because adding any
 * would change its digest.
 */
function eps({ mark = MARK, ceased = "2026-10-20", password = "stand-in" } = {}): string {
  const keys = `<Keys><Key Type="TaxOfficeNumber">123</Key><Key Type="TaxOfficeReference">A246</Key></Keys>`;
  const header = `<IRheader>${keys}<PeriodEnd>2027-04-05</PeriodEnd><DefaultCurrency>GBP</DefaultCurrency><IRmark Type="generic">${mark}</IRmark><Sender>Employer</Sender></IRheader>`;
  const final = `<FinalSubmission><BecauseSchemeCeased>yes</BecauseSchemeCeased><DateSchemeCeased>${ceased}</DateSchemeCeased></FinalSubmission>`;
  const summary = `<EmployerPaymentSummary><EmpRefs><OfficeNo>123</OfficeNo><PayeRef>A246</PayeRef><AORef>123PA00012345</AORef></EmpRefs><RelatedTaxYear>26-27</RelatedTaxYear>${final}</EmployerPaymentSummary>`;
  return `<GovTalkMessage xmlns="http://www.govtalk.gov.uk/CM/envelope"><EnvelopeVersion>2.0</EnvelopeVersion>${details("request", "", password)}<GovTalkDetails>${keys}</GovTalkDetails><Body xmlns="http://www.govtalk.gov.uk/CM/envelope"><IRenvelope xmlns="${NAMESPACE}">${header}${summary}</IRenvelope></Body></GovTalkMessage>`;
}

async function post(path: string, body: string, bearer = token): Promise<string> {
  const headers = { authorization: `Bearer ${bearer}` };
  const answer = await fetch(hmrc.url + path, { method: "POST", headers, body });
  // Status and text are joined so that one assertion can look at either.
  return `${answer.status} ${await answer.text()}`;
}

/**
 * Also asserts that the submission is acknowledged first, so a message refused at once fails here
 * and not at the poll.
 */
async function outcomeOf(message: string): Promise<string> {
  const answer = await post("/submission", message);
  expect(answer).toContain("<Qualifier>acknowledgement");
  const [, id = ""] = /<CorrelationID>(\w+)</u.exec(answer) ?? [];
  return post("/poll", `<GovTalkMessage>${details("poll", id)}</GovTalkMessage>`);
}

describe("submissions are validated as HMRC does", () => {
  test("a valid message is accepted", async () => {
    expect(await outcomeOf(eps())).toContain(`The associated IRmark was: ${MARK}`);
    expect(hmrc.received()).toMatchObject([{ employer: "123/A246", outcome: "accepted" }]);
    // The stored copy has its password masked.
    expect(hmrc.received()[0]?.xml).toContain("<Value>****</Value>");
  });

  // The first case keeps the mark of the 20th for a Body that says the 21st. The second shortens
  // the office number, which also breaks its mark, so 4065 is one of two errors. The third passes
  // both checks and fails only because the 27th is after the simulated date.
  test.each([
    ["a changed Body", eps({ ceased: "2026-10-21" }), "2021"],
    ["what the schema doesn't know", eps().replace("<OfficeNo>123", "<OfficeNo>12"), "4065"],
    ["what breaks a business rule", eps({ ceased: "2026-10-27", mark: MARK_OF_27TH }), "7876"],
  ])("%s is refused", async (_what, message, number) => {
    expect(await outcomeOf(message)).toContain(`<Number>${number}</Number>`);
  });

  // A wrong token is refused with an HTTP status, a wrong password with an error message of the
  // gateway. Neither submission is recorded.
  test("a valid token and password are required", async () => {
    expect(await post("/submission", eps(), "wrong")).toContain("401");
    expect(await post("/submission", eps({ password: "wrong" }))).toContain("<Number>1046");
    expect(hmrc.received()).toEqual([]);
  });
});

test("responses can be scripted, and submissions listed, over HTTP", async () => {
  const errors = [{ number: "7801", text: "Wrong" }];
  // Without `on`, the instruction applies to the next submission, whose polls then return these
  // errors.
  await post("/next", JSON.stringify({ errors }));
  await post("/next", JSON.stringify({ on: "poll", status: 503 }));
  // The scripted 503 is used up by the poll in outcomeOf, so the second poll below gets the real
  // outcome.
  expect(await outcomeOf(eps())).toMatch(/^503/u);
  const [{ correlationId, errors: told }] = (await (
    await fetch(`${hmrc.url}/received`)
  ).json()) as [{ correlationId: string; errors: unknown }];
  expect(told).toEqual(errors);
  const poll = `<GovTalkMessage>${details("poll", correlationId)}</GovTalkMessage>`;
  expect(await post("/poll", poll)).toContain("<Number>7801</Number>");
  expect(await (await fetch(hmrc.url)).text()).toContain("7801: Wrong");
});
