/*
 * Sends profile updates to a running test API as an agent, an employer and a team member, and
 * checks the answers and, where it matters, the stored record. One API serves all the tests, and
 * each test signs in its own people.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { readField } from "../../platform/secretBox.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { signedIn } from "../../../test/people.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

const save = ({ token }: { token: string }, body: object) =>
  api.call("PUT", "/auth/profile", { token, body });

test("an agent changes its details, in HMRC's form, and nothing else", async () => {
  const agent = await signedIn("agent");
  // The last four fields aren't editable and have to be dropped without failing the request. The
  // others check the clean-up: spaces around a value go, and "ec1a  1bb" becomes "EC1A 1BB".
  const { status, body } = await save(agent, {
    firstName: " Ann ",
    payeAgentIdCode: " AG-12 ",
    companyPostcode: "ec1a  1bb",
    email: "thief@example.com",
    type: "employer",
    status: "inactive",
    tokenVersion: 7,
  });
  expect({ status, message: body.message }).toEqual({ status: 200, message: "Profil güncellendi" });
  expect(body.data).toMatchObject({
    firstName: "Ann",
    payeAgentIdCode: "AG-12",
    companyPostcode: "EC1A 1BB",
    email: agent.user.email,
    type: "agent",
    status: "active",
  });
  for (const [field, value, code] of [
    ["payeAgentIdCode", "AG_123", "AGENT_ID_INVALID"],
    ["payeAgentIdCode", "A".repeat(36), "AGENT_ID_INVALID"],
    ["companyPostcode", "EC1A 1BBX", "AGENT_POSTCODE_INVALID"],
  ]) {
    const refused = await save(agent, { [field ?? ""]: value });
    expect(refused).toMatchObject({ status: 400, body: { code, field, cat: "data" } });
  }
  // The refused saves must have left the value of the first save in place.
  expect((await Users.findById(agent.user._id))?.payeAgentIdCode).toBe("AG-12");
});

test("an employer's address is no agent's address, and a member has no profile", async () => {
  const employer = await signedIn("employer", { companyPostcode: "N1 1AA" });
  // The gender goes along to show that only the address is dropped and the rest of the request is
  // still saved.
  const { body } = await save(employer, { companyPostcode: "EC1A 1BB", gender: "other" });
  expect(body.data).toMatchObject({ companyPostcode: "N1 1AA", gender: "other" });
  // The update looks for the caller among Users only, so a member's id isn't found.
  expect((await save(await signedIn("team"), { firstName: "Tom" })).status).toBe(404);
});

test("the gateway password is sealed, kept by an empty field and removed on request", async () => {
  const agent = await signedIn("agent");
  const { _id } = agent.user;
  // The field has to be selected by name. Without that, the last check would find undefined even
  // if the password were still stored.
  const stored = async () =>
    (await Users.findById(_id).select("+agentGatewayPassword"))?.agentGatewayPassword;
  await save(agent, { agentGatewayPassword: " gateway secret " });
  expect(await stored()).toMatch(/^v1:/u);
  // Opening takes the same collection, field and id that the password was sealed with.
  const opened = readField("users", "agentGatewayPassword", _id, await stored());
  expect(opened).toBe("gateway secret");
  const kept = await save(agent, { agentGatewayPassword: "" });
  expect(kept.body.data.agentGatewayPasswordSet).toBe(true);
  expect(kept.body.data).not.toHaveProperty("agentGatewayPassword");
  const cleared = await save(agent, { agentGatewayPasswordClear: true });
  expect(cleared.body.data.agentGatewayPasswordSet).toBe(false);
  expect(await stored()).toBeUndefined();
});
